// What the requests with the user's Steam Web API key share.
import { SERVICES } from '../../common/services.ts';
import type { Environment } from '../../platform/platform.ts';

/** Names all three ways to tell the key routes whose account they ask about. */
export const STEAM_NO_IDENTITY_ERROR =
  'The API key needs a Steam identity and none could be found. Sign in to Steam in the app, or open the Steam client on this PC once so the app can learn your SteamID from it, or add the name from your Steam profile web address (or your SteamID) in the profile field.';

/** Where the friends route finds the Web API. */
export const steamApiBase = (env: Environment): string => env.ZOLVARIN_STEAM_API_BASE || SERVICES.steamApi;
