// A friend's Steam level and games, for the friend card and for game night: by the user's key, else by the sign-in.
import { LIBRARY_LIMIT, readText } from '../../../common/bodies.ts';
import { isRecord, parsedJson, recordsIn, trimmed, valueAt } from '../../../common/records.ts';
import { type Session, signedIn } from '../session/state.ts';
import { getWithoutCookies, tokenRequests } from '../session/web.ts';
import { ALL_GAMES, failure, isRefusingStatus, KEY_REFUSED_ERROR, PATHS, type Query, webApiUrl } from '../web-api.ts';

const NEEDS_KEY_ERROR = 'A Steam Web API key is needed to load friend profiles. Add yours in Settings, Steam.';
const SIGN_IN_REFUSED_ERROR =
  'Steam did not accept your sign-in for game lists. Add a Steam Web API key in Settings, on the Steam tab.';
const NOT_LOADED_ERROR = 'Could not load this friend profile from Steam.';

/**
 * The level is optional and the games decide success: a refused or unreadable level answer gives
 * null and the games are still asked for. A request that throws ends the whole call in the catch
 * below.
 */
export async function getFriendProfile(session: Session, friend: string, apiKey: string) {
  const [steamid, key] = [trimmed(friend), trimmed(apiKey)];
  if (!steamid) return failure('No friend given.');
  const web = signedIn(session);
  if (!key && !web) return failure(NEEDS_KEY_ERROR);

  // Undefined without a sign-in, which is why `ask` calls it with `?.`.
  const getWithToken = web && tokenRequests(session, web);

  /** The sign-in asks where there is no key, or none that Steam takes. */
  async function ask(path: string, timeoutMs: number, more: Query = {}) {
    const query = { steamid, ...more, format: 'json' };
    let response = key ? await getWithoutCookies(session, webApiUrl(path, { key, ...query }), timeoutMs) : null;
    if (!response || isRefusingStatus(response.status)) {
      // When the token route is absent or yields nothing, the key's refusal is kept, so its status
      // still reaches the caller.
      response = (await getWithToken?.(path, query, timeoutMs)) ?? response;
    }
    const body = response?.ok ? parsedJson(await readText(response, LIBRARY_LIMIT)) : null;
    // No response at all is reported as 401, as if Steam had refused.
    return { status: response?.status ?? 401, answer: valueAt(body, 'response') };
  }

  try {
    const level = valueAt((await ask('/IPlayerService/GetSteamLevel/v1/', 15_000)).answer, 'player_level');
    const { status, answer } = await ask(PATHS.ownedGames, 20_000, ALL_GAMES);
    // The key is blamed whenever one was given, even if the sign-in was tried after it and refused
    // too.
    if (isRefusingStatus(status)) return failure(key ? KEY_REFUSED_ERROR : SIGN_IN_REFUSED_ERROR);
    if (!isRecord(answer)) return failure(NOT_LOADED_ERROR);
    // Of what the friend keeps private, Steam says nothing.
    const { games } = answer;
    // `gamesVisible` tells a missing list from an empty one, since `ownedAppids` is empty in both
    // cases. Entries whose app id is not a positive number are dropped.
    return {
      ok: true as const,
      steamid,
      level: typeof level === 'number' ? level : null,
      gamesVisible: Array.isArray(games),
      ownedAppids: recordsIn(games).flatMap(({ appid }) => (Number(appid) > 0 ? Number(appid) : [])),
    };
  } catch {
    return failure(NOT_LOADED_ERROR);
  }
}
