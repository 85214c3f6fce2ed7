// The wishlist, through the sign-in or by the user's key, with the store's names and art filled in.
import type { Answer } from '../../../bridge/contract.ts';
import type { HostHandlers } from '../../../bridge/desktop.ts';
import type { SteamIdentity, WishlistItem } from '../../../bridge/steam.ts';
import { readJson } from '../../../common/bodies.ts';
import { recordsIn, valueAt } from '../../../common/records.ts';
import { appidsIn, failure, identityOf, PATHS, STEAM_NO_IDENTITY_ERROR, type WebApi, webApiUrl } from '../web-api.ts';
import { APPDETAILS_US_ENGLISH } from './appdetails.ts';
import { type FactsLookup, factsOf } from './long-lists.ts';

/**
 * Both ways to the wishlist are reduced to these bare ids before names and art are added.
 */
export interface Wishes {
  appids: string[];
}

/**
 * Ids in `failed` are also among `appids`, with empty texts where nothing was found.
 */
type Wishlist = Answer<{ appids: WishlistItem[]; failed: string[] }>;

/** The app ids in the Web API's answer. An empty wishlist comes without `items`. */
export const wishedAppids = (body: unknown) =>
  appidsIn(recordsIn(valueAt(body, 'response', 'items')).map(({ appid }) => appid));

export function createWishlistHandler(
  { get, logged, mainDiag, resolveSteamId }: WebApi,
  lookUpFacts: FactsLookup,
  session: { getOwnWishlistViaSession(): Promise<Answer<Wishes>> },
): HostHandlers['fetchWishlist'] {
  async function enrichWishlistIds({ appids }: Wishes): Promise<Wishlist> {
    // Apps whose store item has a header image need no app details request of their own, which
    // spares a long wishlist most of its waiting.
    const { entries, failed } = await lookUpFacts(appids, APPDETAILS_US_ENGLISH, { itemsWith: 'header_image' });
    if (failed.length) mainDiag('steam', `official art lookup failed for ${failed.length} appid(s) via appdetails`);
    // Keeps every wished app in its order, also without facts. A capsule is passed on only beside
    // a header.
    const items = appids.map(appid => {
      const { name, header_image: header, capsule_image: capsule } = factsOf(entries, appid) ?? {};
      return { appid, name: name || '', header: header || '', capsule: (header && capsule) || '' };
    });
    return { ok: true, failed, appids: items };
  }

  // Key and identity are checked before anything is sent, so each gap gets its own message. An
  // error thrown while the Steam id is resolved is left to the `logged` around this call.
  async function byKey(identity: SteamIdentity): Promise<Wishlist> {
    const { key, profile, steamid } = identity;
    if (!key) return failure('Sign in to Steam or add your Steam API key in Settings first.');
    if (!steamid && !profile) return failure(STEAM_NO_IDENTITY_ERROR);
    const response = await get(webApiUrl(PATHS.wishlist, { key, steamid: await resolveSteamId(identity) }), 20_000);
    if (response.ok) return enrichWishlistIds({ appids: wishedAppids(await readJson(response)) });
    mainDiag('steam', `wishlist fetch failed: http ${response.status} from IWishlistService/GetWishlist`);
    return failure('Could not read the wishlist — check the Steam API key and profile in Settings.');
  }

  return asked =>
    logged('steam', 'wishlist fetch failed', async () => {
      // Null means that the sign-in was not asked, which is different from its having failed.
      const wishes = asked.viaSession ? await session.getOwnWishlistViaSession() : null;
      if (wishes?.ok) return enrichWishlistIds(wishes);
      // A failed sign-in gives way to the key only when the key comes with a profile or a Steam
      // id. With a key alone, the sign-in's error is reported instead of one about the missing
      // identity. When the sign-in was not asked, `byKey` runs in any case and explains what is
      // missing.
      if (!wishes || (asked.key && (asked.profile || asked.steamid))) return byKey(identityOf(asked));
      mainDiag('steam', `wishlist via sign-in failed: ${wishes.error}`);
      return failure(wishes.error);
    });
}
