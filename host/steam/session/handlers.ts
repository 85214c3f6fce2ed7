// The members of the bridge that hand straight through to the session.
import type { HostHandlers } from '../../../bridge/desktop.ts';
import type { SteamSession } from './session.ts';

export const createSessionHandlers = (session: SteamSession) =>
  ({
    async steamLoginStatus({ retry }) {
      if (retry) session.retryRestore();
      return { ok: true, status: await session.getStatus() };
    },
    steamLoginCredentials: ({ accountName = '', password = '' }) =>
      session.startCredentialsLogin(accountName, password),
    steamLoginQrStart: () => session.startQrLogin(),
    steamLoginGuard: ({ code = '' }) => session.submitGuardCode(code),
    steamLoginCancel: () => session.cancelLogin(),
    steamLogout: () => session.logout(),
    steamSessionLibrary: () => session.getOwnLibraryViaSession(),
    steamFriendsThatPlay: ({ appid = '', key = '' }) => session.getFriendsThatPlay(appid, key),
    steamFriendRequestAction: ({ steamid = '', action = '' }) => session.friendRequestAction(steamid, action),
    steamFriendProfile({ steamid = '', key = '' }) {
      session.noteApiKey(key);
      return session.getFriendProfile(steamid, key);
    },
    steamFriendRequests({ key = '' }) {
      session.noteApiKey(key);
      return session.getFriendRequests(key);
    },
  }) satisfies Partial<HostHandlers>;
