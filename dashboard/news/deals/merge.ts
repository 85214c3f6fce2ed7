// What the answers of a load make of the saved deals, and what there is to say about them.
import type { WishlistItem } from '../../../bridge/steam.ts';
import { type DealsCache, holdsDeals } from './cache.ts';
import type { DealsAnswers } from './sources.ts';

/** The store often leaves out what it told the last time. */
function withKnownDetails(fresh: WishlistItem[], saved: WishlistItem[]): WishlistItem[] {
  const savedByAppid = new Map(saved.map(item => [String(item.appid), item]));
  return fresh.map(item => {
    const known = savedByAppid.get(String(item.appid));
    const detail = (field: 'name' | 'header' | 'capsule') => item[field] || known?.[field] || '';
    return { appid: item.appid, name: detail('name'), header: detail('header'), capsule: detail('capsule') };
  });
}

/** Whatever could not be read stays as it was saved. Prices are asked anew every time. */
export function mergeDeals(saved: DealsCache, { door, wishlist, sales, featured }: DealsAnswers): DealsCache {
  // With nothing to show and nothing read, the view would stay empty for hours after the network is back.
  const isInVain = !wishlist.ok && !sales.ok && !holdsDeals(saved);
  return {
    at: door && !isInVain ? Date.now() : 0,
    wishlist: wishlist.ok ? withKnownDetails(wishlist.appids, saved.wishlist) : saved.wishlist,
    specials: sales.ok ? sales.items : saved.specials,
    prices: {},
    featured: featured.ok ? { daily: featured.daily ?? null, spotlights: featured.spotlights ?? [] } : saved.featured,
  };
}

export function statusLineFor({ door, wishlist, sales }: DealsAnswers): string {
  if (!door) {
    return 'Sign in to Steam or add your Steam API key in Settings to see wishlist deals, store sale games are below.';
  }
  if (!wishlist.ok && door === 'session') {
    return "Couldn't read the wishlist through your Steam sign-in, store sale games are below.";
  }
  if (!wishlist.ok) return "Couldn't read the wishlist — check the Steam API key and profile in Settings.";
  return sales.ok ? '' : "Store specials didn't load — showing the last saved deals.";
}

export function failureLines({ door, wishlist, sales, featured }: DealsAnswers): string[] {
  const withReason = (line: string, error?: string) => (error ? `${line}: ${error}` : line);
  return [
    door && !wishlist.ok && withReason(`wishlist fetch failed via the ${door} door`, wishlist.error),
    !sales.ok && withReason('store specials fetch failed', sales.error),
    !featured.ok && 'featured fetch failed',
  ].filter((line): line is string => Boolean(line));
}
