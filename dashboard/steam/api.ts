// What the rest of the page may ask of the Steam account: its status, sign-in, friends.
import type { SteamStatus } from '../../bridge/steam.ts';
import { feature } from '../core/feature.ts';
import type { LibraryGame } from '../core/stores/model.ts';

export const steam = feature<{
  /** The last status the page learned; null before the first. */
  status(): SteamStatus | null;
  /** Waits for the first one, where there is a host to tell it. */
  firstStatus(): Promise<SteamStatus | null>;
  /** The signed-in account; "" for none. */
  sessionSteamId(): string;
  /** The user of the Steam client on this PC; "" when it knows none. */
  steamLocalId(): Promise<string>;
  /** The signed-in account, else the Steam client's; "" when neither is known. */
  steamIdentity(): Promise<string>;
  /** Also gives up the sign-in that waits at the host. */
  cancelSteamLogin(): void;
  closeFriends(): void;
  /** Why the friends list could not load; "" when its last load succeeded. */
  friendsLoadError(): string;
  friendMenuOpen(): boolean;
  closeFriendMenu(refocus?: boolean): void;
  renderDetailFriends(game: LibraryGame): void;
}>('steam');

/** A stored sign-in that could not be checked comes back with the network: nobody has to sign in anew. */
export const awaitsNetwork = (status: SteamStatus | null) =>
  status?.state === 'session-expired' && status.restoreFailure?.class === 'network';
