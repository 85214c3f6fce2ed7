// Friend requests: reading them, and accepting or declining one. Both take a sign-in.
import type { Answer, Failure } from '../../../bridge/contract.ts';
import { readJson } from '../../../common/bodies.ts';
import { trimmed, valueAt } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { cookiesForHost } from '../session/cookies.ts';
import { isRefusal } from '../session/failures.ts';
import { wasLedToLogin } from '../session/pages.ts';
import { expireSession, type Session, signedIn } from '../session/state.ts';
import { communityFetchText, ensureCookies, type PageMeta, sendWithCookies } from '../session/web.ts';
import { failure } from '../web-api.ts';
import { presenceOf } from './records.ts';
import { parsePendingRequests } from './requests-page.ts';
import { fetchSummaries } from './summaries.ts';

/** The site's older address for each answer, and its word in the friends form. The word "ignore" would block the person. */
const ACTIONS = new Map([
  ['accept', { path: '/actions/FriendAccept', word: 'accept' }],
  ['decline', { path: '/actions/FriendIgnore', word: 'ignore_invite' }],
]);

/**
 * Marks failures to read the list; those of answering a request go without the mark.
 */
const unavailable = (error: string, kind?: string): Failure => ({ ...failure(error, kind), unavailable: true });

export async function getFriendRequests(session: Session, apiKey: string) {
  const web = signedIn(session);
  if (!web) return unavailable('Log in to Steam in the hub to see friend requests.');
  const meta: PageMeta = {};
  let page: string;
  try {
    page = await communityFetchText(session, web, '/my/friends/pending?l=english', meta);
  } catch (error) {
    // Only a refusal retires the session. Other errors, such as a lost connection, leave the user
    // signed in.
    if (!isRefusal(error)) return unavailable('Friend requests could not be loaded from Steam right now.');
    expireSession(session, web, 'requests');
    return unavailable('Your Steam session has expired. Log in again on the Steam tab.', 'session-expired');
  }
  // `meta` is read only after the fetch that it was handed to. Null means unreadable and ends in a
  // failure, but an empty array is truthy, so a page without invitations goes on to a successful
  // empty list.
  const pending = wasLedToLogin(meta) ? null : parsePendingRequests(page);
  if (!pending) return unavailable('Steam did not return the requests page. It may have changed; nothing was guessed.');

  const ids = pending.map(({ steamid }) => steamid);
  // Without a key the map comes back empty, and a failed lookup is ignored too. The requests are
  // still returned, with the names from the page and no pictures.
  const { summaries } = await fetchSummaries(session, ids, trimmed(apiKey));
  const requests = pending.map(({ steamid, name }) => {
    // An unknown player becomes a record of empty texts, so the name falls back from the Web API's
    // to the page's and then to the id.
    const known = presenceOf(summaries.get(steamid) ?? {});
    return { steamid, name: known.name || name || steamid, avatar: known.avatar };
  });
  return { ok: true as const, requests };
}

async function verdictOf(response: Response): Promise<Answer> {
  if (!response.ok) return failure(`Steam returned ${response.status} for that answer.`);
  // An HTTP success is not enough: the body must carry `success` as true or 1. A body that is not
  // JSON becomes null and counts as unconfirmed.
  const success = valueAt(await readJson(response).catch(() => null), 'success');
  return success === true || success === 1 ? { ok: true } : failure('Steam did not confirm that answer.');
}

/** Never retires the session, whatever Steam answers. */
export async function friendRequestAction(session: Session, friend: string, action: string): Promise<Answer> {
  const [steamid, web, how] = [trimmed(friend), signedIn(session), ACTIONS.get(action)];
  if (!steamid) return failure('No request given.');
  if (!web) return failure('Log in to Steam in the hub to answer friend requests.');
  if (!how) return failure('Unknown request action.');
  try {
    const cookies = await ensureCookies(session, web);
    // The session id from the cookies is repeated in both forms. The older address gets it under
    // two spellings.
    const sessionid = cookiesForHost(cookies, new URL(SERVICES.steamCommunity).hostname).get('sessionid') ?? '';
    const post = (path: string, form: Record<string, string>) =>
      sendWithCookies(session, cookies, SERVICES.steamCommunity + path, form);

    // The older address goes first, and the friends form is tried only if this one is not
    // confirmed.
    const first = await verdictOf(await post(how.path, { sessionID: sessionid, sessionid, steamid, ajax: '1' }));
    if (first.ok) return first;
    // The ids change roles here: `steamid` is now the signed-in user, and the friend moves to
    // `steamids[]`.
    const form = { sessionid, steamid: web.steamId, ajax: '1', action: how.word, 'steamids[]': steamid };
    const second = await post(`/profiles/${web.steamId}/friends/action`, form);
    // A 404 says only that this address does not exist, so the first failure is the more useful
    // one to report. Any other status lets the second verdict stand.
    return second.status === 404 ? first : await verdictOf(second);
  } catch {
    return failure('That answer could not be sent to Steam.');
  }
}
