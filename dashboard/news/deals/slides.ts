// What the Deals banner features: the store's own picks, else the biggest discounts.
import type { StoreOffer, StoreSpotlight } from '../../../bridge/steam.ts';
import { storeAssetUrl } from '../../../common/steam-store.ts';
import { dealsCache } from './cache.ts';
import { byDiscountDesc, type DealRow, dealPrice, isOnSale, storeDeals, wishlistDeals } from './rows.ts';

const MOST_SLIDES = 6;
/**
 * Three from each of the two lists make exactly `MOST_SLIDES`. The fallback is not cut afterwards,
 * so a larger number here would pass that limit.
 */
const BEST_OF_EACH_LIST = 3;

export interface DealsHeroSlide {
  appid: string | null;
  name: string;
  /** The wide picture, and the one for when it fails; either may be "". */
  hero: string;
  header: string;
  kicker: string;
  line: string;
  /** What a slide without an app id opens. */
  url: string;
}

type Featured = DealRow | StoreOffer | StoreSpotlight;

const dealHeroUrl = (appid: string | null) => (appid ? storeAssetUrl(appid, 'library_hero.jpg') : '');

/**
 * Without any price all three parts are empty or zero, and so the line is "". With 50, "$9.99" and
 * "$19.99" it reads "-50%  ·  $9.99  (was $19.99)".
 */
function priceLine(deal: Featured) {
  const { discount, final, initial } = dealPrice(deal);
  return `${discount > 0 ? `-${discount}%  ·  ` : ''}${final}${initial && `  (was ${initial})`}`;
}

function slideOf(deal: Featured, kicker: string): DealsHeroSlide {
  const { appid = null, name, header } = deal;
  return { appid, name, hero: dealHeroUrl(appid), header, kicker, line: priceLine(deal), url: '' };
}

/**
 * The order of the fields matters: the later ones replace what `slideOf` gave. With a discount the
 * last spread is of `false`, which adds nothing, so the price line stays.
 */
const spotlightSlide = (spotlight: StoreSpotlight): DealsHeroSlide => ({
  ...slideOf(spotlight, spotlight.promo || "Steam's pick"),
  name: spotlight.name || spotlight.promo || 'Featured',
  url: spotlight.url || '',
  ...(dealPrice(spotlight).discount <= 0 && { line: 'Featured on Steam' }),
});

/**
 * Sorts in place, so `rows` must belong to the caller alone. Both calls below pass an array fresh
 * from `filter` or `map`.
 */
const bestOf = (rows: DealRow[], kicker: string) =>
  rows
    .sort(byDiscountDesc)
    .slice(0, BEST_OF_EACH_LIST)
    .map(row => slideOf(row, kicker));

export function featuredSlides(): DealsHeroSlide[] {
  const { daily, spotlights = [] } = dealsCache.featured ?? {};
  const picks = [...(daily?.appid ? [slideOf(daily, 'Daily Deal')] : []), ...spotlights.map(spotlightSlide)];
  // A single pick is enough to keep the user's own deals out of the banner.
  if (picks.length > 0) return picks.slice(0, MOST_SLIDES);
  return [...bestOf(wishlistDeals().filter(isOnSale), 'Wishlist deal'), ...bestOf(storeDeals(), 'On sale on Steam')];
}

export const dealsBannerPictures = () => featuredSlides().flatMap(({ hero, header }) => [hero, header]);
