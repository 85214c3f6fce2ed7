// The friends list by the user's key, for as long as nobody is signed in.
import type { FriendsResult, SteamFriend, SteamIdentity } from '../../../bridge/steam.ts';
import { readJson } from '../../../common/bodies.ts';
import { chunksOf } from '../../../common/lists.ts';
import { recordsIn, valueAt } from '../../../common/records.ts';
import { diagReason } from '../../../common/words.ts';
import {
  failure,
  KEY_REFUSED_ERROR,
  NO_KEY_ERROR,
  PATHS,
  SUMMARIES_CHUNK,
  steamReturned,
  type WebApi,
  webApiUrl,
} from '../web-api.ts';
import { playersIn, presenceOf, sortFriends } from './records.ts';

/**
 * These statuses get a sentence and a kind of their own. With another status the lookup in load
 * gives undefined and falls back to a one-item list, so a 500 yields the steamReturned(500)
 * sentence and no kind.
 */
const LIST_REFUSALS: Record<number, [error: string, kind: string]> = {
  401: [
    'Your Steam friends list is private. Set it to Public in your Steam profile privacy settings to see friends here.',
    'friends-private',
  ],
  403: [KEY_REFUSED_ERROR, 'friends-key'],
};

export function createFriendsByKey({ get, identify, logged, mainDiag }: WebApi, apiBase: string) {
  const log = (line: string) => mainDiag('friends', line);

  // The chunks are asked one after another, and a failed one is noted and skipped, so that one bad
  // answer does not cost the friends from the others. The whole call fails only when something
  // went wrong and nobody was loaded. With no ids there is no request and no reason, and the
  // answer is an empty list with ok true.
  async function describe(ids: string[], key: string): Promise<FriendsResult> {
    const friends: SteamFriend[] = [];
    const reasons: string[] = [];
    for (const steamids of chunksOf(ids, SUMMARIES_CHUNK)) {
      const url = webApiUrl(PATHS.summaries, { key, steamids, format: 'json' }, apiBase);
      // The void makes the catch give undefined, so a thrown request passes by the next line and
      // is skipped by the one after. Either way a failed chunk leaves one reason, which lets the
      // log below count chunks by the length of the list.
      const response = await get(url, 30_000).catch(error => void reasons.push(diagReason(error)));
      if (response && !response.ok) reasons.push(`http ${response.status}`);
      if (!response?.ok) continue;
      const players = playersIn(await readJson(response));
      friends.push(...players.map(player => ({ ...presenceOf(player), name: player.personaname || 'Unknown' })));
    }
    // Names just the last reason. With no reasons it would read "undefined", but both uses stand
    // behind a check that there are some.
    const why = `(${reasons.at(-1)} from ISteamUser/GetPlayerSummaries)`;
    if (reasons.length && !friends.length) {
      log(`friends summaries failed for every chunk ${why}; the list itself loaded with ${ids.length} friends`);
      return failure('Steam could not load friend details just now.');
    }
    if (reasons.length) {
      log(`friends summaries failed for ${reasons.length} chunk(s) ${why}; showing the friends that did load`);
    }
    return { ok: true, friends: sortFriends(friends) };
  }

  // Three steps that depend on each other: a key, the SteamID it is to be asked for, then the
  // list. A failure of identify is handed on as it is, before the list is requested.
  async function load(identity: SteamIdentity): Promise<FriendsResult> {
    const { key } = identity;
    if (!key) return failure(NO_KEY_ERROR);
    const who = await identify(identity, 'friends', 'friends', apiBase);
    if (!who.ok) return who;
    const query = { key, steamid: who.steamid, relationship: 'friend', format: 'json' };
    const response = await get(webApiUrl(PATHS.friendList, query, apiBase), 30_000);
    const { ok, status } = response;
    if (!ok) {
      const hint = status === 401 ? ' (the list is private to the Web API door)' : '';
      log(`friends list fetch failed: http ${status} from ISteamUser/GetFriendList${hint}`);
      const [error, kind] = LIST_REFUSALS[status] ?? [steamReturned(status)];
      return failure(error, kind);
    }
    const listed = recordsIn(valueAt(await readJson(response), 'friendslist', 'friends'));
    // An entry without a steamid is dropped here, so describe gets nothing but non-empty strings.
    const ids = listed.flatMap(({ steamid }) => (steamid ? String(steamid) : []));
    return describe(ids, key);
  }

  return (identity: SteamIdentity) => logged('friends', 'friends load failed', () => load(identity));
}
