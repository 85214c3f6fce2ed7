// A friend's Steam level and games, for the friend card and for game night. It takes a key, not a sign-in.
import { LIBRARY_LIMIT, readText } from '../../../common/bodies.ts';
import { parsedJson, recordsIn, trimmed, valueAt } from '../../../common/records.ts';
import type { Session } from '../session/state.ts';
import { getWithoutCookies } from '../session/web.ts';
import { failure, PATHS, webApiUrl } from '../web-api.ts';

export async function getFriendProfile(session: Session, friend: string, apiKey: string) {
  const [steamid, key] = [trimmed(friend), trimmed(apiKey)];
  if (!steamid) return failure('No friend given.');
  if (!key) return failure('A Steam Web API key is needed to load friend profiles. Add yours in Settings, Steam.');

  /** Of what the friend keeps private, Steam says nothing. */
  async function ask(path: string, field: string, timeoutMs: number) {
    const response = await getWithoutCookies(session, webApiUrl(path, { key, steamid, format: 'json' }), timeoutMs);
    return response.ok ? valueAt(parsedJson(await readText(response, LIBRARY_LIMIT)), 'response', field) : undefined;
  }

  try {
    const level = await ask('/IPlayerService/GetSteamLevel/v1/', 'player_level', 15_000);
    const games = await ask(PATHS.ownedGames, 'games', 20_000);
    return {
      ok: true as const,
      steamid,
      level: typeof level === 'number' ? level : null,
      gamesVisible: Array.isArray(games),
      ownedAppids: recordsIn(games).flatMap(({ appid }) => (Number(appid) > 0 ? Number(appid) : [])),
    };
  } catch {
    return failure('Could not load this friend profile from Steam.');
  }
}
