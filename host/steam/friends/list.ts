// Who the signed-in user's friends are. The community site tells its own user, however private the list is.
import { readJson, readText } from '../../../common/bodies.ts';
import { isRecord, parsedJson, recordsIn, valueAt } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { accountIdToSteamId64 } from '../../../common/steam-ids.ts';
import { classifyRestoreError, isShutOut, refusal } from '../session/failures.ts';
import type { Session, WebSession } from '../session/state.ts';
import { ensureCookies, sendWithCookies, tokenRequests } from '../session/web.ts';

/** The other relationships are invitations and blocks. */
const FRIEND_RELATIONSHIP = 3;
const BACK_OFF_MS = [2000, 5000];
const LIST_LIMIT = 8_000_000;

/** Null when the answer is not the list: a sign-in page or an error. */
function parseFriendsListBody(body: unknown): string[] | null {
  const entries = valueAt(body, 'friendslist', 'friends');
  if (valueAt(body, 'success') !== 1 || !Array.isArray(entries)) return null;
  const friends = recordsIn(entries).filter(entry => entry.efriendrelationship === FRIEND_RELATIONSHIP);
  return friends.flatMap(({ ulfriendid }) => (ulfriendid ? String(ulfriendid) : []));
}

/** One request. Throws only when Steam refuses the refresh token itself. */
async function askOnce(session: Session, web: WebSession, forceMint: boolean) {
  let cookies: string[];
  try {
    cookies = await ensureCookies(session, web, forceMint);
  } catch (error) {
    if (classifyRestoreError(error) === 'network') return { error: error as Error };
    throw refusal((error as Error).message || 'Steam refused the saved sign-in.', 'mint');
  }
  try {
    const response = await sendWithCookies(
      session,
      cookies,
      `${SERVICES.steamCommunity}/textfilter/ajaxgetfriendslist`,
    );
    const body = parsedJson(await readText(response, LIST_LIMIT));
    const list = response.ok && parseFriendsListBody(body);
    if (list) return { list };
    if (response.ok) return { error: new Error('Steam did not return the friends list.'), isRefused: true };
    // Dead cookies are also answered as a 500 with a `success` of 21.
    const success = valueAt(body, 'success');
    return {
      error: new Error(`Steam returned ${response.status} for the friends list.`),
      isRefused: response.status === 401 || (typeof success === 'number' && success !== 1),
      mayWait: !isShutOut(response.status),
    };
  } catch (error) {
    return { error: error as Error };
  }
}

/**
 * Their SteamID64s. A refusal gets one more try with fresh cookies; a passing failure gets two, after a wait.
 * Whom Steam has shut out for a while would only stay so for longer.
 */
export async function fetchFriendsList(session: Session, web: WebSession): Promise<string[]> {
  const waits = [...BACK_OFF_MS];
  let mayRemint = true;
  for (let forceMint = false; ; ) {
    const { list, error, isRefused = false, mayWait = true } = await askOnce(session, web, forceMint);
    if (list) return list;
    forceMint = isRefused;
    if (isRefused) {
      if (!mayRemint) throw refusal(error.message, 'endpoint');
      mayRemint = false;
      continue;
    }
    const waitMs = mayWait ? waits.shift() : undefined;
    if (waitMs === undefined) throw error;
    await session.platform.clock.sleep(waitMs);
  }
}

/** Undefined while Steam has not told, so that nobody takes it for "none". Asked until it has, once for each sign-in. */
export async function fetchFavoriteIds(session: Session, web: WebSession): Promise<Set<string> | undefined> {
  if (web.favoriteIds) return web.favoriteIds;
  const body = await tokenRequests(session, web)('/IFriendsListService/GetFavorites/v1/', { format: 'json' }, 15_000)
    .then(response => response?.ok && readJson(response))
    .catch(() => null);
  const answer = valueAt(body, 'response');
  if (!isRecord(answer)) return undefined;
  const people = recordsIn(answer.favorites).filter(({ clanid, chat_group_id }) => !clanid && !chat_group_id);
  web.favoriteIds = new Set(people.flatMap(({ accountid }) => accountIdToSteamId64(accountid) || []));
  return web.favoriteIds;
}
