// What the rest of the page may ask of the Steam account: its status, sign-in, friends.
import type { SteamStatus } from '../../bridge/steam.ts';
import { feature } from '../core/feature.ts';
import type { LibraryGame } from '../core/stores/model.ts';

export const steam = feature<{
  /** The last status the page learned; null before the first. */
  status(): SteamStatus | null;
  /** Waits for the first one, where there is a host to tell it. */
  firstStatus(): Promise<SteamStatus | null>;
  /** Also gives up the sign-in that waits at the host. */
  cancelSteamLogin(): void;
  closeFriends(): void;
  /** Why the friends list could not load; "" when its last load succeeded. */
  friendsLoadError(): string;
  friendMenuOpen(): boolean;
  closeFriendMenu(refocus?: boolean): void;
  renderDetailFriends(game: LibraryGame): void;
}>('steam');
