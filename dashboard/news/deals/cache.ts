// The deals as last loaded, kept over a restart.
import type { StoreOffer, StorePrice, StoreSpotlight, WishlistItem } from '../../../bridge/steam.ts';
import { isRecord, valueAt } from '../../../common/records.ts';
import { isRecent } from '../../../common/units.ts';
import { diagErrText, playbackDiag } from '../../core/diag.ts';
import { isNumber, isText, takeList, takeMap } from '../../core/stores/shapes.ts';
import { markAsCache, readJson, writeJson } from '../../core/stores/storage.ts';

export const DEALS_CACHE_KEY = 'zolvarin-deals-cache-v3';
markAsCache(DEALS_CACHE_KEY);

const DEALS_CACHE_MS = 6 * 3_600_000;

export interface DealsCache {
  /** When it was loaded; 0 when the next opening of the view must load again. */
  at: number;
  wishlist: WishlistItem[];
  specials: StoreOffer[];
  /** Of the wishlist's games, by app id. */
  prices: Record<string, StorePrice>;
  featured: { daily: StoreOffer | null; spotlights: StoreSpotlight[] } | null;
}

export const dealsCache: DealsCache = { at: 0, wishlist: [], specials: [], prices: {}, featured: null };

export const isDealsCacheFresh = () => isRecent(dealsCache.at, DEALS_CACHE_MS);

export const holdsDeals = ({ wishlist, specials }: DealsCache) => wishlist.length + specials.length > 0;

export const saveDealsCache = () =>
  writeJson(DEALS_CACHE_KEY, dealsCache, error =>
    playbackDiag('deals', `deals cache save failed (${diagErrText(error)})`),
  );

/** The records of a stored list, each with a name and a picture that are texts. */
const namedIn = <Item>(stored: unknown) =>
  takeList<{ name?: string; header?: string }>(stored, { name: isText, header: isText }, []).map(
    item => ({ name: '', header: '', ...item }) as Item,
  );

export function restoreDealsCache() {
  const stored = readJson(DEALS_CACHE_KEY);
  const [at, featured] = [valueAt(stored, 'at'), valueAt(stored, 'featured')];
  dealsCache.at = isNumber(at) ? at : 0;
  dealsCache.wishlist = namedIn(valueAt(stored, 'wishlist'));
  dealsCache.specials = namedIn(valueAt(stored, 'specials'));
  dealsCache.prices = takeMap(valueAt(stored, 'prices'), (price): price is StorePrice => isRecord(price));
  dealsCache.featured = isRecord(featured)
    ? { daily: namedIn<StoreOffer>([featured.daily])[0] ?? null, spotlights: namedIn(featured.spotlights) }
    : null;
}

/** Differs when a price does. Names and pictures alone earn no rebuild of the rows. */
export function dealsSignature({ wishlist, specials, prices, featured }: DealsCache): string {
  const amounts = (price?: { discount: number; final: number | null }) =>
    `${price?.discount || 0}:${price?.final ?? ''}`;
  const daily = featured?.daily;
  return [
    ...wishlist.map(({ appid }) => `w${appid}:${amounts(prices[appid])}`),
    ...specials.map(offer => `s${offer.appid}:${amounts(offer)}`),
    daily ? `d${daily.appid}:${daily.discount || 0}` : 'd',
  ].join('|');
}
