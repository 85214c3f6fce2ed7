// Which friends the list shows, and under which headings.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { friendDisplayName, friendGroupOf, isFriendPinned } from './extras.ts';
import type { FriendsFilter } from './state.ts';
import { isAround } from './texts.ts';

const FILTERS: Record<FriendsFilter, (friend: SteamFriend) => boolean> = {
  all: () => true,
  online: isAround,
  ingame: ({ game }) => Boolean(game),
};

/** The search finds a friend by the Steam name and by the nickname. */
export function matchingFriends(friends: SteamFriend[], filter: FriendsFilter, typed: string) {
  const wanted = typed.trim().toLowerCase();
  const isFound = (friend: SteamFriend) =>
    [friend.name ?? '', friendDisplayName(friend)].some(name => name.toLowerCase().includes(wanted));
  return friends.filter(FILTERS[filter]).filter(isFound);
}

/** The list from top to bottom; a text is a heading. */
export function underHeadings(friends: SteamFriend[], pinsActive: boolean): (SteamFriend | string)[] {
  const isOnTop = (friend: SteamFriend) => pinsActive && isFriendPinned(friend);
  const pinned = friends.filter(isOnTop);
  const others = friends.filter(friend => !isOnTop(friend));
  const inGroup = (name: string) => others.filter(friend => friendGroupOf(friend) === name);
  const names = [...new Set(others.map(friendGroupOf))].filter(Boolean).sort((one, other) => one.localeCompare(other));
  const ungrouped = inGroup('');
  return [
    ...(pinned.length > 0 ? ['Pinned', ...pinned] : []),
    ...names.flatMap(name => [name, ...inGroup(name)]),
    ...(names.length > 0 && ungrouped.length > 0 ? ['Friends'] : []),
    ...ungrouped,
  ];
}
