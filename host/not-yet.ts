// Members of the bridge whose feature is still to come. A feature that lands takes its rows out of here.
import type { HostHandlers } from '../bridge/desktop.ts';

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

  artEnsure: later,
  artGetState: later,
  artPaintError: later,
  artDiag: later,
  artWarm: later,
  artReferenced: later,
  fetchTrailer: later,
  trailerEnsure: later,
  trailerDiag: later,
  pinStoreSync: later,
  pinStoreGetState: later,
  pinStoreSuspect: () => ({ ok: false }),
  pinStoreDiag: later,

  pickExe: later,
  getFileIcon: later,
  lookupAppBrand: later,
  scanGames: later,
  steamInstalledAppids: later,
  scanApps: later,
  detectLaunchers: later,
  steamMatch: later,
  detectAppPaths: later,
} satisfies Partial<HostHandlers>;
