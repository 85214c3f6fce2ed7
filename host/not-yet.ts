// Members of the bridge whose feature is still to come. A feature that lands takes its rows out of here.
import type { HostHandlers } from '../bridge/desktop.ts';
import type { SteamAppTypes } from './games/scanning.ts';

const error = 'This is not available yet.';
const later = () => ({ ok: false as const, error });

export const NOT_YET = {
  checkForUpdate: () => ({ available: false, version: null, error, needsToken: false }),
  downloadUpdate: later,
  uninstallApp: later,
  getReleaseNotes: () => ({ ...later(), version: '' }),

  fetchSteamLibrary: later,
  fetchAchievements: later,
  fetchFriends: later,
  steamLoginStatus: later,
  steamLoginCredentials: later,
  steamLoginQrStart: later,
  steamLoginGuard: later,
  steamLoginCancel: later,
  steamLogout: later,
  steamFriendsThatPlay: later,
  steamFriendProfile: later,
  steamFriendRequests: () => ({ ...later(), unavailable: true }),
  steamFriendRequestAction: later,
  steamSessionLibrary: later,

  fetchDeals: later,
  steamArt: later,
  fetchWishlist: later,
  fetchStoreSpecials: later,
  fetchStoreSearch: later,
  fetchFeatured: later,
} satisfies Partial<HostHandlers>;

/** The app scan takes this as a lookup that failed, and keeps what it cannot tell. */
export const fetchSteamAppTypes = async (): Promise<SteamAppTypes> => ({ types: {}, noEntry: [] });
