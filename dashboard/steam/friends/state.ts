// What the parts of the Friends window share. Closing the window clears none of the list's state.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { byId } from '../../core/ui/dom.ts';

export type FriendsFilter = 'all' | 'online' | 'ingame';

export const state = {
  /** As last applied, in the host's order: those in a game first. */
  friendsData: [] as SteamFriend[],
  /** How the host read that list; "" for the Web API key. */
  friendsSource: '',
  /** The last list that told who plays what. */
  friendsLastSeen: [] as SteamFriend[],
  friendsLoadError: '',
  friendsFilter: 'all' as FriendsFilter,
  /** Game night: rows are ticked instead of opened. */
  gnMode: false,
  gnSelected: new Set<string>(),
};

/** Pins show only in a list that was read through the sign-in. */
export const arePinsActive = () => state.friendsSource === 'web-session';

export const friendsModal = () => byId('friends-modal');
export const isFriendsOpen = () => friendsModal().classList.contains('open');
