// What the answers of a load make of the saved deals, and what there is to say about them.
import type { WishlistItem } from '../../../bridge/steam.ts';
import type { DealsCache } from './cache.ts';
import type { DealsAnswers, PriceAnswers } from './sources.ts';

/** The store often leaves out what it told the last time. */
function withKnownDetails(fresh: WishlistItem[], saved: WishlistItem[]): WishlistItem[] {
  const savedByAppid = new Map(saved.map(item => [String(item.appid), item]));
  return fresh.map(item => {
    const known = savedByAppid.get(String(item.appid));
    const detail = (field: 'name' | 'header' | 'capsule') => item[field] || known?.[field] || '';
    return { appid: item.appid, name: detail('name'), header: detail('header'), capsule: detail('capsule') };
  });
}

/** Whatever could not be read stays as it was saved, and the next opening of the view asks again. */
export function mergeDeals(saved: DealsCache, { door, wishlist, sales, featured }: DealsAnswers): DealsCache {
  const wishes = wishlist.ok ? withKnownDetails(wishlist.appids, saved.wishlist) : saved.wishlist;
  const isNameMissing = wishlist.ok && wishes.some(({ appid, name }) => !name && wishlist.failed?.includes(appid));
  return {
    at: door && wishlist.ok && sales.ok && !isNameMissing ? Date.now() : 0,
    wishlist: wishes,
    specials: sales.ok ? sales.items : saved.specials,
    prices: saved.prices,
    featured: featured.ok ? { daily: featured.daily ?? null, spotlights: featured.spotlights ?? [] } : saved.featured,
  };
}

/** The prices of the merged deals. One that could not be read stays as it was saved. */
export function withPrices(deals: DealsCache, { prices, failed }: PriceAnswers): DealsCache {
  const kept = failed.flatMap(appid => (deals.prices[appid] ? [[appid, deals.prices[appid]]] : []));
  return { ...deals, at: failed.length > 0 ? 0 : deals.at, prices: { ...Object.fromEntries(kept), ...prices } };
}

export const NOTHING_LOADED =
  "Couldn't load deals — showing the last saved prices. Check the connection and try Refresh.";

export function statusLineFor({ door, wishlist, sales }: DealsAnswers, { failed }: PriceAnswers): string {
  if (!door) {
    return 'Sign in to Steam or add your Steam API key in Settings to see wishlist deals, store sale games are below.';
  }
  if (!wishlist.ok && !sales.ok) return NOTHING_LOADED;
  if (!wishlist.ok && door === 'session') {
    return "Couldn't read the wishlist through your Steam sign-in, store sale games are below.";
  }
  if (!wishlist.ok) return "Couldn't read the wishlist — check the Steam API key and profile in Settings.";
  if (!sales.ok) return "Store specials didn't load — showing the last saved deals.";
  return failed.length > 0 ? "Some wishlist prices didn't load — showing the last saved ones." : '';
}

export function failureLines({ door, wishlist, sales, featured }: DealsAnswers): string[] {
  const withReason = (line: string, error?: string) => (error ? `${line}: ${error}` : line);
  return [
    door && !wishlist.ok && withReason(`wishlist fetch failed via the ${door} door`, wishlist.error),
    !sales.ok && withReason('store specials fetch failed', sales.error),
    !featured.ok && 'featured fetch failed',
  ].filter((line): line is string => Boolean(line));
}
