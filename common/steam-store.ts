// Reads the Steam store's public lists of offers. The host reads them, and so does a page without a host.
import { recordsIn, valueAt } from './records.ts';
import { SERVICES } from './services.ts';

/** Amounts in minor units. */
export interface StoreOffer {
  appid: string;
  name: string;
  discount: number;
  initial: number | null;
  final: number | null;
  currency: string;
  header: string;
}

export interface StoreSpotlight extends Partial<Omit<StoreOffer, 'appid'>> {
  name: string;
  header: string;
  url: string;
  /** Null when the link is not an app's page. */
  appid: string | null;
  /** The store's own name for the spotlight, once `name` is the game's. */
  promo?: string;
}

interface CategoryItem {
  id?: number;
  name?: string;
  url?: string;
  header_image?: string;
  discount_percent?: number;
  original_price?: unknown;
  final_price?: unknown;
  currency?: string;
}

const MOST_SPOTLIGHTS = 5;
const ROWS_PER_PAGE = 50;
export const SALE_PAGE_STARTS = [0, 50, 100, 150];

export const salePageUrl = (start: number) =>
  `${SERVICES.steamStore}/search/results/?query&start=${start}&count=${ROWS_PER_PAGE}&dynamic_data=&sort_by=_ASC&specials=1&infinite=1&cc=us&l=en`;

export const storeAssetUrl = (appid: string | number, file: string) =>
  `${SERVICES.steamAssets}/store_item_assets/steam/apps/${appid}/${file}`;

export const featuredCategoriesUrl = () => `${SERVICES.steamStore}/api/featuredcategories?cc=us&l=en`;

/** The few entities that Steam's pages use. The ampersand goes first, since they are often escaped twice. */
export const decodeSteamEntities = (text: string) =>
  text
    .replace(/&amp;/gi, '&')
    .replace(/&quot;/gi, '"')
    .replace(/&#39;|&apos;/gi, "'")
    .replace(/&lt;/gi, '<')
    .replace(/&gt;/gi, '>');

/** The discounted rows of one page of search results, each app once. `rowPictures` keeps a row's own picture. */
export function parseStoreSearchHtml(html: string, { rowPictures = false } = {}): StoreOffer[] {
  const offers = new Map<string, StoreOffer>();
  for (const row of html.split('data-ds-appid="').slice(1)) {
    const first = (pattern: RegExp) => pattern.exec(row)?.[1] ?? '';
    const appid = first(/^(\d+)"/);
    const discount = Number(first(/data-discount="(\d+)"/));
    if (!appid || !discount || offers.has(appid)) continue;

    const price = first(/data-price-final="(\d+)"/);
    const final = price ? Number(price) : null;
    // Nothing can be worked out from a giveaway's price, but its row names the old one.
    const normally = first(/discount_original_price">\$([\d,.]+)</).replaceAll(',', '');
    const beforeGiveaway = normally ? Math.round(Number(normally) * 100) : final;
    const picture = decodeSteamEntities(first(/<img[^>]*\ssrc="([^"]+)"/));
    offers.set(appid, {
      appid,
      name: decodeSteamEntities(first(/<span class="title">([^<]*)</)),
      discount,
      initial: final !== null && discount < 100 ? Math.round((final * 100) / (100 - discount)) : beforeGiveaway,
      final,
      currency: 'USD',
      header: rowPictures && picture.includes(`/apps/${appid}/`) ? picture : storeAssetUrl(appid, 'header.jpg'),
    });
  }
  return [...offers.values()];
}

const amount = (value: unknown) => (typeof value === 'number' ? value : null);

const offerOf = (item: CategoryItem): StoreOffer => ({
  appid: String(item.id ?? ''),
  name: item.name || '',
  discount: item.discount_percent || 0,
  initial: amount(item.original_price),
  final: amount(item.final_price),
  currency: item.currency || 'USD',
  header: item.header_image || '',
});

const spotlightOf = ({ name, header_image, url }: CategoryItem): StoreSpotlight => ({
  name: name || 'Featured',
  header: header_image || '',
  url: url || '',
  appid: /\/app\/(\d+)/.exec(url || '')?.[1] ?? null,
});

/** The number of spotlights varies from day to day, so only a bucket that does not name its kind is told by its place. */
function kindOf(bucket: unknown, place: number) {
  const byPlace = place < MOST_SPOTLIGHTS ? 'cat_spotlight' : place === MOST_SPOTLIGHTS ? 'cat_dailydeal' : '';
  return valueAt(bucket, 'id') ?? byPlace;
}

export function featuredFromCategories(data: unknown) {
  const numbered = Object.entries(data ?? {}).filter(([key]) => /^\d+$/.test(key));
  const firstItems = (kind: string) =>
    numbered
      .filter(([key, bucket]) => kindOf(bucket, Number(key)) === kind)
      .flatMap(([, bucket]) => recordsIn<CategoryItem>(valueAt(bucket, 'items')).slice(0, 1));
  const [daily] = firstItems('cat_dailydeal');
  return {
    ok: true as const,
    daily: daily ? offerOf(daily) : null,
    spotlights: firstItems('cat_spotlight').slice(0, MOST_SPOTLIGHTS).map(spotlightOf),
  };
}

export const specialsFromCategories = (data: unknown) => ({
  ok: true as const,
  items: recordsIn<CategoryItem>(valueAt(data, 'specials', 'items')).map(offerOf),
});
