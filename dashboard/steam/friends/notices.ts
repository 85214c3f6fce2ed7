// What a new list may have to tell: a friend has started a game, or a friendship has its anniversary.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { counted } from '../../../common/words.ts';
import { readText, writeText } from '../../core/stores/storage.ts';
import { byId } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { friendAlertOn, friendDisplayName, isFriendPinned } from './extras.ts';
import { libraryGameByAppid } from './shared-games.ts';
import { state } from './state.ts';

const ANNIVERSARY_DISMISSED_KEY = 'zolvarin-friend-anniv-dismissed-v1';

/** One notice at most: a second would replace the first before it was read. */
export function checkLaunchAlerts() {
  // Must still hold the list before the current one, so this runs before friendsLastSeen is
  // replaced.
  const previous = new Map(state.friendsLastSeen.map(friend => [friend.steamid, friend]));
  // A friend who is new in the list has no earlier game, so a running one counts as a launch.
  // Stopping a game changes the id too, but an empty id finds no library game and raises no
  // notice.
  const launcher = state.friendsData.find(
    friend =>
      friend.gameid !== previous.get(friend.steamid)?.gameid &&
      isFriendPinned(friend) &&
      friendAlertOn(friend) &&
      libraryGameByAppid(friend.gameid),
  );
  if (launcher) toast(`${friendDisplayName(launcher)} just launched ${launcher.game || 'a game'}.`);
}

/**
 * The local day without padding, as in 2026-6-5 for the fifth of June; getMonth counts from 0.
 * Stamps are only compared for equality.
 */
const dayStamp = (day: Date) => `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`;

/** Nothing on all other days. */
function anniversaryOf(friend: SteamFriend, today: Date): string[] {
  // Without a date, or with 0, there is nothing to count from.
  if (!friend.friendSince) return [];
  // friendSince is in seconds, Date wants milliseconds.
  const since = new Date(friend.friendSince * 1000);
  // From 20 June 2021 to 20 June 2026 gives 5 years. The day the friendship began gives 0 and is
  // not an anniversary.
  const years = today.getFullYear() - since.getFullYear();
  const isToday = years > 0 && since.getMonth() === today.getMonth() && since.getDate() === today.getDate();
  return isToday ? [`${friendDisplayName(friend)} (${counted(years, 'year')})`] : [];
}

/**
 * A dismissal holds for its own day only: tomorrow's stamp differs, and the notice may show again.
 * Without hits the text is emptied and the bar hidden, so calling this repeatedly keeps both up to
 * date.
 */
export function checkFriendAnniversaries() {
  const today = new Date();
  const isDismissed = readText(ANNIVERSARY_DISMISSED_KEY) === dayStamp(today);
  const hits = isDismissed ? [] : state.friendsData.flatMap(friend => anniversaryOf(friend, today));
  byId('friends-anniv-text').textContent = hits.length > 0 ? `Friend anniversary today: ${hits.join(', ')}.` : '';
  byId('friends-anniv').classList.toggle('hidden', hits.length === 0);
}

export function dismissAnniversaries() {
  writeText(ANNIVERSARY_DISMISSED_KEY, dayStamp(new Date()));
  byId('friends-anniv').classList.add('hidden');
}
