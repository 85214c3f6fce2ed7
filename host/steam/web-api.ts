// What the requests with the user's Steam Web API key share. The key arrives with every call and is never kept here.
import type { Answer, Failure } from '../../bridge/contract.ts';
import type { SteamIdentity } from '../../bridge/steam.ts';
import { readJson } from '../../common/bodies.ts';
import type { WriteDiag } from '../../common/diag.ts';
import { isDigits, trimmed, valueAt } from '../../common/records.ts';
import { SERVICES } from '../../common/services.ts';
import { isSteamId } from '../../common/steam-ids.ts';
import { diagReason, messageOf } from '../../common/words.ts';
import type { Environment, Fetch } from '../../platform/platform.ts';
import { YT_SEARCH_UA } from '../web.ts';

/** Names all three ways to tell the key routes whose account they ask about. */
export const STEAM_NO_IDENTITY_ERROR =
  'The API key needs a Steam identity and none could be found. Sign in to Steam in the app, or open the Steam client on this PC once so the app can learn your SteamID from it, or add the name from your Steam profile web address (or your SteamID) in the profile field.';
export const NO_KEY_ERROR = 'No Steam API key saved.';
export const KEY_REFUSED_ERROR =
  'Steam refused the request, which usually means the saved API key is invalid or revoked. Check the key in Settings, on the Steam tab.';
export const NOT_LOGGED_IN_ERROR = 'Not logged in to Steam.';
/** The Web API's limit for one request of player summaries. */
export const SUMMARIES_CHUNK = 100;

export const PATHS = {
  friendList: '/ISteamUser/GetFriendList/v1/',
  summaries: '/ISteamUser/GetPlayerSummaries/v2/',
  ownedGames: '/IPlayerService/GetOwnedGames/v1/',
  wishlist: '/IWishlistService/GetWishlist/v1/',
};

/** Unless it is asked for them, `ownedGames` leaves out free games, and new or small ones with few buyers. */
export const ALL_GAMES = { include_played_free_games: 'true', skip_unvetted_apps: 'false' };

/** Where the friends route finds the Web API. */
export const steamApiBase = (env: Environment): string => env.ZOLVARIN_STEAM_API_BASE || SERVICES.steamApi;

export const failure = (error: string, errorKind?: string): Failure => ({
  ok: false,
  error,
  ...(errorKind && { errorKind }),
});
export const steamReturned = (status: number) => `Steam returned ${status}.`;

/** The Web API says either to a key that it does not take. */
export const isRefusingStatus = (status: number) => status === 401 || status === 403;
export const keyRouteError = (status: number) => (isRefusingStatus(status) ? KEY_REFUSED_ERROR : steamReturned(status));

/** The app ids of a list from outside, as texts. */
export const appidsIn = (list: unknown): string[] => (Array.isArray(list) ? list.map(trimmed).filter(isDigits) : []);

/** A list stands in the query as its items with plain commas. */
export type Query = Record<string, string | string[]>;

export function webApiUrl(path: string, query: Query, base = SERVICES.steamApi): string {
  const pairs = Object.entries(query).map(([name, value]) => `${name}=${[value].flat().map(encodeURIComponent)}`);
  return `${base}${path}?${pairs.join('&')}`;
}

/** The page's values, trimmed; `steamid` is empty unless it is a SteamID64. */
export function identityOf({ key, profile, steamid }: Partial<SteamIdentity>): SteamIdentity {
  return { key: trimmed(key), profile: trimmed(profile), steamid: isSteamId(trimmed(steamid)) ? trimmed(steamid) : '' };
}

export function createWebApi(fetch: Fetch, mainDiag: WriteDiag) {
  const get = (url: string, timeoutMs: number) => fetch(url, { headers: { 'User-Agent': YT_SEARCH_UA }, timeoutMs });

  /** The identity's own SteamID64, else the one that its profile name stands for. */
  async function resolveSteamId({ key, profile, steamid }: SteamIdentity, apiBase?: string): Promise<string> {
    if (steamid || isSteamId(profile)) return steamid || profile;
    const url = webApiUrl('/ISteamUser/ResolveVanityURL/v1/', { key, vanityurl: profile }, apiBase);
    const response = await get(url, 20_000);
    if (!response.ok) throw new Error(keyRouteError(response.status));
    const found = valueAt(await readJson(response), 'response', 'steamid');
    if (found) return String(found);
    throw new Error(
      `Steam could not find that profile. The profile field needs your SteamID, or the custom URL name from your profile address (the name in ${new URL(SERVICES.steamCommunity).host}/id/<name>), not your display name.`,
    );
  }

  /** Whatever `work` throws is logged after `line` and answered in its own words. */
  async function logged<Fields>(tag: string, line: string, work: () => Promise<Answer<Fields>>) {
    try {
      return await work();
    } catch (error) {
      mainDiag(tag, `${line}: ${diagReason(error)}`);
      return failure(messageOf(error));
    }
  }

  /** Whose account a key route asks about; `what` names the route in the log. */
  async function identify(identity: SteamIdentity, tag: string, what: string, apiBase?: string) {
    if (!identity.steamid && !identity.profile) return failure(STEAM_NO_IDENTITY_ERROR);
    return logged<{ steamid: string }>(tag, `${what} identity resolve failed`, async () => ({
      ok: true,
      steamid: await resolveSteamId(identity, apiBase),
    }));
  }

  return { get, mainDiag, resolveSteamId, logged, identify };
}

export type WebApi = ReturnType<typeof createWebApi>;
