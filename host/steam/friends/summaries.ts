// Names and presence from the Web API, by the user's key or by the session's access token. Neither ever rejects.

import { readJson } from '../../../common/bodies.ts';
import { chunksOf } from '../../../common/lists.ts';
import { httpFailure } from '../session/failures.ts';
import type { Session, WebSession } from '../session/state.ts';
import { getWithoutCookies, tokenRequests } from '../session/web.ts';
import { PATHS, SUMMARIES_CHUNK, webApiUrl } from '../web-api.ts';
import { playersIn, type Summaries } from './records.ts';

const TIMEOUT_MS = 30_000;
/** The first is known to refuse an access token; the second takes one. */
const TOKEN_PATHS = [PATHS.summaries, '/ISteamUserOAuth/GetUserSummaries/v1/'];

/** Whether the answer named anyone. */
async function addPlayers(summaries: Summaries, response: Response) {
  const body = await readJson(response).catch(() => null);
  const players = playersIn(body);
  for (const player of players) if (player.steamid) summaries.set(String(player.steamid), player);
  return players.length > 0;
}

/** Asks nothing without a key. `lastFailure` is that of the last request. */
export async function fetchSummaries(session: Session, ids: string[], key: string) {
  const summaries: Summaries = new Map();
  let lastFailure: unknown = null;
  for (const steamids of key ? chunksOf(ids, SUMMARIES_CHUNK) : []) {
    try {
      const url = webApiUrl(PATHS.summaries, { key, steamids, format: 'json' });
      const response = await getWithoutCookies(session, url, TIMEOUT_MS);
      if (!response.ok) throw httpFailure(response.status);
      await addPlayers(summaries, response);
      lastFailure = null;
    } catch (error) {
      lastFailure = error;
    }
  }
  return { summaries, lastFailure };
}

export async function fetchSummariesViaToken(session: Session, web: WebSession, ids: string[]): Promise<Summaries> {
  const summaries: Summaries = new Map();
  const getWithToken = tokenRequests(session, web);
  for (const steamids of chunksOf(ids, SUMMARIES_CHUNK)) {
    // The one that answered last goes first, or every refresh of the list would begin with a refusal.
    for (const path of new Set([web.summariesPath ?? PATHS.summaries, ...TOKEN_PATHS])) {
      const response = await getWithToken(path, { steamids, format: 'json' }, TIMEOUT_MS).catch(() => null);
      if (!response?.ok || !(await addPlayers(summaries, response))) continue;
      web.summariesPath = path;
      break;
    }
  }
  return summaries;
}
