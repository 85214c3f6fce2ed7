// Since when the user's friends are friends. The community site's list does not say it, the Web API's does.
import { readJson } from '../../../common/bodies.ts';
import { recordsIn, valueAt } from '../../../common/records.ts';
import type { Session, WebSession } from '../session/state.ts';
import { getWithoutCookies, tokenRequests } from '../session/web.ts';
import { PATHS, webApiUrl } from '../web-api.ts';
import type { FriendDates } from './records.ts';

const TIMEOUT_MS = 20_000;

/** Empty after a refusal; undefined while Steam is in trouble, which proves nothing. */
async function datesIn(response: Response | null): Promise<FriendDates | undefined> {
  if (!response || response.status === 429 || response.status >= 500) return undefined;
  const body = response.ok && (await readJson(response));
  const entries = recordsIn(valueAt(body, 'friendslist', 'friends') ?? valueAt(body, 'friends'));
  const friends = entries.filter(({ steamid, relationship }) => steamid && relationship === 'friend');
  return new Map(friends.map(({ steamid, friend_since }) => [String(steamid), Number(friend_since) || 0]));
}

const queryOf = ({ steamId }: WebSession) => ({ steamid: steamId, relationship: 'friend', format: 'json' });

/** Works only when the user's friends list is public. */
export const fetchDatesByKey = async (session: Session, web: WebSession, key: string) =>
  datesIn(await getWithoutCookies(session, webApiUrl(PATHS.friendList, { key, ...queryOf(web) }), TIMEOUT_MS));

/** That Steam gives a web sign-in this list is not certain. */
const fetchDatesByToken = async (session: Session, web: WebSession) =>
  datesIn(await tokenRequests(session, web)('/ISteamUserOAuth/GetFriendList/v1/', queryOf(web), TIMEOUT_MS));

/** Asked until Steam has answered, once for each sign-in and key. */
export async function fetchFriendDates(session: Session, web: WebSession, key: string): Promise<FriendDates> {
  if (web.friendDates?.key === key) return web.friendDates.dates;
  const unanswered = () => undefined;
  const byKey = key ? await fetchDatesByKey(session, web, key).catch(unanswered) : new Map();
  const dates = byKey?.size ? byKey : await fetchDatesByToken(session, web).catch(unanswered);
  if (byKey && dates) web.friendDates = { key, dates };
  return dates ?? new Map();
}
