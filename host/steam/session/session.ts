// The host's one Steam web session. Signing in is optional, and it never takes the Steam client's place.
import { getFriends, getFriendsThatPlay } from '../friends/load.ts';
import { getFriendProfile } from '../friends/profile.ts';
import { friendRequestAction, getFriendRequests } from '../friends/requests.ts';
import { getOwnAchievementsViaSession } from '../library/achievements.ts';
import { getOwnLibraryViaSession } from '../library/owned-games.ts';
import { getOwnWishlistViaSession } from '../library/wishes.ts';
import { noteApiKey } from './persona.ts';
import { beginStoredLogin, logout, restoreWhenReachable } from './restore.ts';
import { cancelLogin, startCredentialsLogin, startQrLogin, submitGuardCode } from './sign-in.ts';
import { createSessionState, type Session, type SessionOptions, statusOf } from './state.ts';
import { readStore, type StoreRead } from './store.ts';

export function createSteamSession(options: SessionOptions) {
  const session = createSessionState(options);
  let storeRead: Promise<StoreRead> | undefined;
  const ensureStoreRead = () => (storeRead ??= readStore(session));

  /** Operations wait for the one read of the store, and then begin in the order in which they were asked. */
  const operation =
    <Arguments extends unknown[], Result>(run: (session: Session, ...given: Arguments) => Result | Promise<Result>) =>
    (...given: Arguments) =>
      ensureStoreRead().then(() => run(session, ...given));

  return {
    getStatus: operation(statusOf),
    isLoggedIn: () => session.statusState === 'logged-in',
    beginStoredLogin: () => ensureStoreRead().then(read => beginStoredLogin(session, read)),
    restoreWhenReachable: () => ensureStoreRead().then(read => restoreWhenReachable(session, read)),
    startCredentialsLogin: operation(startCredentialsLogin),
    startQrLogin: operation(startQrLogin),
    submitGuardCode: operation(submitGuardCode),
    cancelLogin: operation(cancelLogin),
    logout: operation(logout),
    noteApiKey: (key: string) => noteApiKey(session, key),
    getFriends: operation(getFriends),
    getFriendsThatPlay: operation(getFriendsThatPlay),
    getFriendProfile: operation(getFriendProfile),
    getFriendRequests: operation(getFriendRequests),
    friendRequestAction: operation(friendRequestAction),
    getOwnLibraryViaSession: operation(getOwnLibraryViaSession),
    getOwnWishlistViaSession: operation(getOwnWishlistViaSession),
    getOwnAchievementsViaSession: operation(getOwnAchievementsViaSession),
  };
}

export type SteamSession = ReturnType<typeof createSteamSession>;
