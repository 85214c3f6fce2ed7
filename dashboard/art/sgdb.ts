// The page's way to SteamGridDB, with the key from the settings.

import { SERVICES } from '../../common/services.ts';
import { askHost, desktop } from '../core/desktop.ts';
import { settings } from '../core/stores/settings.ts';

const LONGEST_WAIT_MS = 12_000;

export interface SgdbAnswer {
  success: boolean;
  data: unknown;
}

async function fetchDirectly(path: string): Promise<SgdbAnswer> {
  const response = await fetch(`${SERVICES.sgdb}/api/v2${path}`, {
    headers: { Authorization: `Bearer ${settings.sgdbKey}` },
    signal: AbortSignal.timeout(LONGEST_WAIT_MS),
  });
  if ([401, 403].includes(response.status)) throw new Error('badkey');
  if (response.status === 404) throw new Error('notfound');
  if (!response.ok) throw new Error(`http${response.status}`);
  return response.json();
}

/** Rejects with "badkey", "notfound" or a text that says why the service could not be asked. */
export async function sgdbFetch(path: string): Promise<SgdbAnswer> {
  if (!settings.sgdbKey || !desktop?.sgdbApi) return fetchDirectly(path);
  const answer = await askHost('sgdbApi', path, settings.sgdbKey);
  if (!answer?.ok) throw new Error(answer?.error || 'http');
  return answer.body as SgdbAnswer;
}
