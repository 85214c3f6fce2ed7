// The signed-in user's friends with their presence, from whichever source knows them; the last good list when Steam fails.
import type { Answer } from '../../../bridge/contract.ts';
import type { FriendsResult, SteamFriend } from '../../../bridge/steam.ts';
import { trimmed } from '../../../common/records.ts';
import { runPool } from '../../pool.ts';
import { isRefusal, isShutOut, isTokenRefusal, restoreHttpStatus } from '../session/failures.ts';
import { fetchOwnPersona, noteApiKey } from '../session/persona.ts';
import {
  expireSession,
  isCurrent,
  type LastGoodFriends,
  type Session,
  signedIn,
  type WebSession,
} from '../session/state.ts';
import { amendStore } from '../session/store.ts';
import { communityFetchText } from '../session/web.ts';
import { failure, NOT_LOGGED_IN_ERROR } from '../web-api.ts';
import { fetchDatesByKey, fetchFriendDates } from './dates.ts';
import { fetchFavoriteIds, fetchFriendsList } from './list.ts';
import { extractRichPresence, miniprofilePath, parseFriendsPage, parseMiniprofilePersona } from './personas.ts';
import { type FriendDates, type PlayerSummary, type Summaries, sortFriends, summaryToFriend } from './records.ts';
import { fetchSummaries, fetchSummariesViaToken } from './summaries.ts';

/**
 * Also the number of requests that can still be under way when Steam begins to refuse.
 */
const MINIPROFILE_WORKERS = 6;
/**
 * Both the most friends asked about and the size of the pool, so these requests all run at once.
 */
const MOST_RICH_PRESENCES = 8;

type Loaded = LastGoodFriends['result'];

/**
 * A record without a name counts the same as no record, so that the next source is asked about
 * that friend too.
 */
const namelessIn = (summaries: Summaries, ids: string[]) => ids.filter(id => !summaries.get(id)?.personaname);

/** Empty when it cannot be had. */
async function miniprofileOf(session: Session, web: WebSession, steamid: string) {
  try {
    return await communityFetchText(session, web, miniprofilePath(steamid));
  } catch {
    return '';
  }
}

/** Names and pictures of the last good list. Who was online then says nothing about now. */
function lastKnown({ lastGoodFriends }: Session): Summaries {
  // Friends stored without a name are left out, so they still count as nameless and are asked
  // about again.
  const named = lastGoodFriends?.result.friends.filter(({ name }) => name) ?? [];
  return new Map(named.map(({ steamid, name, avatar }) => [steamid, { personaname: name, avatarmedium: avatar }]));
}

/** The one friends page first; then a request for each friend whom nobody has named yet, until Steam has had enough. */
async function fetchSessionPersonas(session: Session, web: WebSession, ids: string[], known: Summaries) {
  let personas: Summaries = new Map();
  // Shared by the page request and all workers: one refusal stops the requests that have not begun
  // yet.
  let mayAsk = ids.length > 0;
  const ask = (path: string) =>
    communityFetchText(session, web, path).catch(error => {
      // Other errors, such as a timeout, cost just this one answer, and the asking goes on.
      if (isRefusal(error) || isShutOut(restoreHttpStatus(error))) mayAsk = false;
      return '';
    });
  if (mayAsk) personas = parseFriendsPage(await ask('/my/friends'));
  // The inner call drops those whom the page has named, the outer one those known from the last
  // good list. The latter stay out of the result, by which the caller sees that their presence is
  // unknown.
  await runPool(namelessIn(known, namelessIn(personas, ids)), MINIPROFILE_WORKERS, async id => {
    const persona = mayAsk && parseMiniprofilePersona(await ask(miniprofilePath(id)), id);
    if (persona) personas.set(id, persona);
  });
  return personas;
}

/**
 * Writes into the friends it is given and returns nothing, so it has to be awaited before the
 * result is built. The first eight in a game are taken in the order of the list from Steam, as
 * sorting comes later.
 */
async function enrichRichPresence(session: Session, web: WebSession, friends: SteamFriend[]) {
  const playing = friends.filter(({ game }) => game).slice(0, MOST_RICH_PRESENCES);
  await runPool(playing, MOST_RICH_PRESENCES, async friend => {
    friend.richPresence = extractRichPresence(await miniprofileOf(session, web, friend.steamid));
  });
}

/**
 * While favorites is undefined, steamFavorite is so too, which keeps "not told" apart from false.
 * An unknown date becomes 0.
 */
const friendsOf = (
  ids: string[],
  dates: FriendDates,
  favorites: Set<string> | undefined,
  summaryOf: (id: string) => PlayerSummary | undefined,
) =>
  ids.map(steamid =>
    summaryToFriend(summaryOf(steamid), {
      steamid,
      friendSince: dates.get(steamid) ?? 0,
      steamFavorite: favorites?.has(steamid),
    }),
  );

/**
 * Presence counts as limited when more than half are unnamed: of 10 friends, 5 give 10 > 10 and no
 * limit, 6 give 12 > 10 and a limit. An empty list is not limited.
 */
const resultOf = (friends: SteamFriend[], source: string, unnamed: string[]): Loaded => ({
  ok: true,
  friends: sortFriends(friends),
  source,
  presenceLimited: 2 * unnamed.length > friends.length,
});

/**
 * The sources are asked in turn, each about those whom the ones before left nameless: the key, the
 * access token, then the site. Steam thus gets few requests when the first source answers well.
 */
async function describeFriends(session: Session, web: WebSession, ids: string[], key: string): Promise<Loaded> {
  const favorites = await fetchFavoriteIds(session, web);
  const dates = await fetchFriendDates(session, web, key);
  const { summaries: byKey } = await fetchSummaries(session, ids, key);
  if (key) {
    noteApiKey(session, key);
    // Not awaited, so that the user's own persona does not hold up the friends.
    void fetchOwnPersona(session);
  }
  const unnamedByKey = namelessIn(byKey, ids);
  const byToken = await fetchSummariesViaToken(session, web, unnamedByKey);
  const unnamed = namelessIn(byToken, unnamedByKey);
  const known = lastKnown(session);
  const bySite = await fetchSessionPersonas(session, web, unnamed, known);
  const friends = friendsOf(ids, dates, favorites, id => {
    // The first record with a name wins. If none has one, the first record there is keeps its
    // presence and gets the last known name and picture laid over it.
    const records = [bySite, byKey, byToken].map(summaries => summaries.get(id));
    return records.find(record => record?.personaname) ?? { ...records.find(Boolean), ...known.get(id) };
  });
  await enrichRichPresence(session, web, friends);
  // Counts those whom the site did not name now, even if an old name is shown for them, because
  // their presence is missing.
  return resultOf(friends, 'web-session', namelessIn(bySite, unnamed));
}

async function fetchFriendsViaKey(session: Session, web: WebSession, key: string): Promise<Loaded | null> {
  const dates = await fetchDatesByKey(session, web, key);
  // A private list gives an empty map and a Steam in trouble gives undefined. Neither may be
  // stored as a list of no friends.
  if (!dates?.size) return null;
  const ids = [...dates.keys()];
  const favorites = await fetchFavoriteIds(session, web);
  const { summaries } = await fetchSummaries(session, ids, key);
  const friends = friendsOf(ids, dates, favorites, id => summaries.get(id));
  return resultOf(friends, 'web-api-fallback', namelessIn(summaries, ids));
}

async function remember(session: Session, web: WebSession, result: Loaded): Promise<FriendsResult> {
  // The load took time, and the user may have signed out or changed account meanwhile. Without
  // this check the old account's friends would be kept for the new one.
  if (!isCurrent(session, web)) return failure(NOT_LOGGED_IN_ERROR);
  session.lastGoodFriends = { result, at: session.platform.clock.now() };
  await amendStore(session, web, { friendsCache: session.lastGoodFriends });
  return result;
}

/**
 * The order of the checks decides the answer: a refused token ends the session even if an older
 * list is there, that list comes before the key, and the key is tried only when there is none.
 */
async function afterListFailure(session: Session, web: WebSession, key: string, error: Error): Promise<FriendsResult> {
  if (!isCurrent(session, web)) return failure(NOT_LOGGED_IN_ERROR);
  if (isTokenRefusal(error)) {
    expireSession(session, web, 'friends');
    const sentence = 'Your Steam session has expired. Log in again on the Steam tab to see your friends.';
    return failure(sentence, 'session-expired');
  }
  const last = session.lastGoodFriends;
  if (last) return { ...last.result, stale: true, staleAt: last.at };
  const byKey = key && (await fetchFriendsViaKey(session, web, key).catch(() => null));
  return byKey ? remember(session, web, byKey) : failure(error.message || 'Could not load friends.');
}

/**
 * The error handler is the second argument of then, so it covers the list request alone. An error
 * from describeFriends rejects the load and is not taken for a failed list.
 */
const fetchFriendsNow = (session: Session, web: WebSession, key: string) =>
  fetchFriendsList(session, web).then(
    async ids => remember(session, web, await describeFriends(session, web, ids, key)),
    error => afterListFailure(session, web, key, error),
  );

/** Callers who come while a load runs share it. */
export async function getFriends(session: Session, apiKey: string): Promise<FriendsResult> {
  const web = signedIn(session);
  if (!web) return failure(NOT_LOGGED_IN_ERROR);
  // The first caller's key holds for all who share the load. The field is cleared after a failure
  // as well, or every later call would get the same rejection. It sits on the web session, so a
  // new sign-in starts its own load.
  web.friendsInFlight ??= fetchFriendsNow(session, web, trimmed(apiKey)).finally(() => {
    web.friendsInFlight = undefined;
  });
  return web.friendsInFlight;
}

export async function getFriendsThatPlay(
  session: Session,
  appid: number | string,
  apiKey: string,
): Promise<Answer<{ steamIds: string[] }>> {
  // Refuses 0, an empty string and anything that is not a number.
  if (!Number(appid)) return failure('No game given.');
  const answer = await getFriends(session, apiKey);
  if (!answer.ok) return failure(answer.error);
  // Going through Number brings both ids to one form: '09100020' becomes '9100020'.
  const playing = answer.friends.filter(({ gameid }) => gameid === String(Number(appid)));
  return { ok: true, steamIds: playing.map(({ steamid }) => steamid) };
}
