// The page's way to SteamGridDB, with the key from the settings.
import { SERVICES } from '../../common/services.ts';
import { type SgdbGame, sgdbPickMatch, sgdbRefusal } from '../../common/sgdb.ts';
import { messageOf } from '../../common/words.ts';
import { askHost, desktop } from '../core/desktop.ts';
import { settings } from '../core/stores/settings.ts';

const LONGEST_WAIT_MS = 12_000;

interface SgdbAnswer {
  success: boolean;
  data: unknown;
}

async function fetchDirectly(path: string): Promise<SgdbAnswer> {
  const response = await fetch(`${SERVICES.sgdb}/api/v2${path}`, {
    headers: { Authorization: `Bearer ${settings.sgdbKey}` },
    signal: AbortSignal.timeout(LONGEST_WAIT_MS),
  });
  if (!response.ok) throw new Error(sgdbRefusal(response.status));
  return response.json();
}

/** Rejects with "badkey", "notfound" or a text that says why the service could not be asked. */
export async function sgdbFetch(path: string): Promise<SgdbAnswer> {
  if (!settings.sgdbKey || !desktop?.sgdbApi) return fetchDirectly(path);
  const answer = await askHost('sgdbApi', path, settings.sgdbKey);
  if (!answer?.ok) throw new Error(answer?.error || 'http');
  return answer.body as SgdbAnswer;
}

async function idBySteamApp(appid: number): Promise<number | undefined> {
  try {
    const { data } = await sgdbFetch(`/games/steam/${appid}`);
    return (data as Partial<SgdbGame> | null)?.id;
  } catch (error) {
    // The search by name would be refused as well.
    if (messageOf(error) === 'badkey') throw error;
    return undefined;
  }
}

async function idByName(name: string): Promise<number> {
  const { data } = await sgdbFetch(`/search/autocomplete/${encodeURIComponent(name)}`);
  const id = sgdbPickMatch(Array.isArray(data) ? data : [], name);
  if (id === null) throw new Error('notfound');
  return id;
}

/** A query other than the title means another game, so the Steam app id does not count then. */
export async function sgdbResolveId({ title, appid }: { title: string; appid?: number | null }, query = '') {
  const name = query.trim() || title;
  const isThisGame = name.toLowerCase() === title.toLowerCase();
  return (appid && isThisGame && (await idBySteamApp(appid))) || idByName(name);
}
