// Asks for what a load of Deals needs. No request rejects: a failure is an answer.
import type { StoreOffer, StorePrice, WishlistItem } from '../../../bridge/steam.ts';
import { valueAt } from '../../../common/records.ts';
import {
  featuredCategoriesUrl,
  featuredFromCategories,
  parseStoreSearchHtml,
  SALE_PAGE_STARTS,
  salePageUrl,
  specialsFromCategories,
} from '../../../common/steam-store.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import { diagErrText, playbackDiag } from '../../core/diag.ts';
import { settings } from '../../core/stores/settings.ts';
import { steam } from '../../steam/api.ts';
import type { DealsCache } from './cache.ts';

const PAGE_TIMEOUT_MS = 30_000;

type Got<Fields> = ({ ok: true } & Fields) | { ok: false; error?: string };

/** The credentials that the wishlist is read with; "" when there are none. */
type WishlistDoor = 'session' | 'key' | '';

/**
 * Each of the three answers succeeds or fails by itself, so a load can have sales and still lack
 * the wishlist.
 */
export interface DealsAnswers {
  door: WishlistDoor;
  /** `failed` are the apps that the store could not be asked about: they may lack their name. */
  wishlist: Got<{ appids: WishlistItem[]; failed?: string[] }>;
  sales: Got<{ items: StoreOffer[] }>;
  featured: Got<NonNullable<DealsCache['featured']>>;
}

const FAILED = { ok: false } as const;

// ---- through the host

async function salesThroughHost(): Promise<DealsAnswers['sales']> {
  const found = await askHost('fetchStoreSearch');
  // A search that succeeds but finds nothing counts as a miss too, and the specials are asked for.
  // They are not asked for otherwise, which is why the two requests run one after the other.
  return found?.ok && found.items.length > 0 ? found : ((await askHost('fetchStoreSpecials')) ?? FAILED);
}

/**
 * Without a door this fails with no `error`, as nothing was tried. With a door, a missing answer
 * or an unknown user gives the error 'wishlist', so the two cases can be told apart.
 */
async function wishlistThrough(door: WishlistDoor): Promise<DealsAnswers['wishlist']> {
  if (!door) return FAILED;
  const { steamKey: key, steamProfile: profile } = settings;
  const viaSession = door === 'session';
  let steamid = viaSession ? (steam.ask.status()?.steamId ?? '') : '';
  // Only the key needs this: a profile from the settings is enough to name the user, and Steam is
  // asked who it is only when that is blank. A session goes on even with an empty id.
  if (!viaSession && !profile) steamid = (await steam.ask.steamIdentity()) ?? '';
  const isKnown = viaSession || profile || steamid;
  const answer = isKnown ? await askHost('fetchWishlist', { viaSession, key, profile, steamid }) : null;
  return answer ?? { ok: false, error: 'wishlist' };
}

async function throughHost(): Promise<DealsAnswers> {
  // A logged-in session wins over a saved key. The door is fixed before the requests start, so the
  // answer names the credentials that were really used.
  const door = steam.ask.status()?.loggedIn ? 'session' : settings.steamKey ? 'key' : '';
  const [sales, featured, wishlist] = await Promise.all([
    salesThroughHost(),
    askHost('fetchFeatured'),
    wishlistThrough(door),
  ]);
  return { door, sales, featured: featured ?? FAILED, wishlist };
}

// ---- without a host: the store's public pages

/** Null when it cannot be read. */
const readStore = (url: string): Promise<unknown> =>
  fetch(url, { signal: AbortSignal.timeout(PAGE_TIMEOUT_MS) })
    .then(response => (response.ok ? response.json() : null))
    .catch(() => null);

async function fromStore(): Promise<DealsAnswers> {
  // `Promise.all` keeps the order of its input, so the first result is the categories page and the
  // rest are the sale pages. A page that fails is null here and does not stop the others.
  const [categories, ...pages] = await Promise.all(
    [featuredCategoriesUrl(), ...SALE_PAGE_STARTS.map(salePageUrl)].map(readStore),
  );
  // A page without `results_html` adds an empty string, so the pages that did arrive still count.
  const items = parseStoreSearchHtml(pages.map(page => valueAt(page, 'results_html') ?? '').join(''));
  const specials = categories ? specialsFromCategories(categories) : FAILED;
  return {
    door: '',
    wishlist: FAILED,
    sales: items.length > 0 ? { ok: true, items } : specials,
    featured: categories ? featuredFromCategories(categories) : FAILED,
  };
}

export const askForDeals = () => (desktop?.fetchStoreSearch ? throughHost() : fromStore());

export interface PriceAnswers {
  /** By app id. */
  prices: Record<string, StorePrice>;
  /** The apps whose price could not be read. */
  failed: string[];
}

/**
 * `failed` is empty when nothing was asked, but holds every app id of the wishlist when the
 * request went wrong. A caller can thus tell "no prices to fetch" from "prices not known".
 */
export async function askForPrices(wishlist: WishlistItem[]): Promise<PriceAnswers> {
  if (!desktop?.fetchDeals || wishlist.length === 0) return { prices: {}, failed: [] };
  const appids = wishlist.map(({ appid }) => String(appid));
  try {
    const answer = await desktop.fetchDeals({ appids });
    if (answer.ok) return answer;
    playbackDiag('deals', `wishlist price fetch failed: ${answer.error || 'unknown error'}`);
  } catch (error) {
    playbackDiag('deals', `wishlist price fetch threw: ${diagErrText(error)}`);
  }
  // Reached both by an answer that is not `ok` and by a throw; either way no price of this request
  // is kept.
  return { prices: {}, failed: appids };
}
