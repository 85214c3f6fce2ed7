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
import { createSessionState, type Session, type SessionOptions, signedIn, statusOf } from './state.ts';
import { readStore, type StoreRead } from './store.ts';

/** Steam's sign-in library is large, and the page needs the same processor and disk for its start. */
const RESTORE_AFTER_MS = 2000;

export function createSteamSession(options: SessionOptions) {
  const session = createSessionState(options);
  let storeRead: Promise<StoreRead> | undefined;
  const ensureStoreRead = () => (storeRead ??= readStore(session));

  let restoring: Promise<void> | undefined;
  let restoreNow = () => {};

  function restoreSoon() {
    const pause = new Promise<void>(resolve => {
      restoreNow = resolve;
      void session.platform.clock.sleep(RESTORE_AFTER_MS).then(resolve);
    });
    restoring = ensureStoreRead().then(read => restoreWhenReachable(session, read, pause));
    return restoring;
  }

  const whenRestored = () => ensureStoreRead().then(() => restoring);

  /** For what the user waits for: a stored sign-in comes back at once. */
  function ensureRestored() {
    restoreNow();
    return whenRestored();
  }

  /** Whoever asks for something meanwhile waits for it. */
  function retryRestore() {
    restoring = session.retryRestore?.() ?? restoring;
  }

  /** Operations wait for the one read of the store, and then begin in the order in which they were asked. */
  const operation =
    <Arguments extends unknown[], Result>(
      run: (session: Session, ...given: Arguments) => Result | Promise<Result>,
      ready: () => Promise<unknown> = ensureStoreRead,
    ) =>
    (...given: Arguments) =>
      ready().then(() => run(session, ...given));

  return {
    getStatus: operation(statusOf),
    signedInSteamId: operation(session => signedIn(session)?.steamId, whenRestored),
    isLoggedIn: operation(({ statusState }) => statusState === 'logged-in', ensureRestored),
    beginStoredLogin: () => ensureStoreRead().then(read => beginStoredLogin(session, read)),
    restoreSoon,
    retryRestore,
    startCredentialsLogin: operation(startCredentialsLogin),
    startQrLogin: operation(startQrLogin),
    submitGuardCode: operation(submitGuardCode),
    cancelLogin: operation(cancelLogin),
    logout: operation(logout),
    noteApiKey: (key: string) => noteApiKey(session, key),
    getFriends: operation(getFriends, ensureRestored),
    getFriendsThatPlay: operation(getFriendsThatPlay, ensureRestored),
    getFriendProfile: operation(getFriendProfile, ensureRestored),
    getFriendRequests: operation(getFriendRequests, ensureRestored),
    friendRequestAction: operation(friendRequestAction, ensureRestored),
    getOwnLibraryViaSession: operation(getOwnLibraryViaSession, ensureRestored),
    getOwnWishlistViaSession: operation(getOwnWishlistViaSession, ensureRestored),
    // Home asks for them by itself as soon as it is painted.
    getOwnAchievementsViaSession: operation(getOwnAchievementsViaSession, whenRestored),
  };
}

export type SteamSession = ReturnType<typeof createSteamSession>;
