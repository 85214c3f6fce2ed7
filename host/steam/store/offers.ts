// What the store sells and for how much: prices, the sale, the front page.
import type { Answer } from '../../../bridge/contract.ts';
import type { HostHandlers } from '../../../bridge/desktop.ts';
import type { StoreOffer, StorePrice, StoreSpotlight } from '../../../bridge/steam.ts';
import { readJson } from '../../../common/bodies.ts';
import { valueAt } from '../../../common/records.ts';
import {
  featuredCategoriesUrl,
  featuredFromCategories,
  parseStoreSearchHtml,
  SALE_PAGE_STARTS,
  salePageUrl,
  specialsFromCategories,
} from '../../../common/steam-store.ts';
import { appidsIn, failure, type WebApi } from '../web-api.ts';
import { APPDETAILS_PRICES, APPDETAILS_US_ENGLISH, type AppFacts } from './appdetails.ts';
import { type FactsLookup, factsOf } from './long-lists.ts';

/**
 * The loop stops at this number, but its last page can overshoot it, so the list is also cut
 * afterwards.
 */
const MOST_SALE_ITEMS = 200;

type PriceOverview = NonNullable<AppFacts['price_overview']>;

/**
 * Shared by deals and spotlights, so both fill gaps alike: no currency reads as USD, no discount
 * as 0.
 */
const amountsOf = ({ currency, initial, final, discount_percent }: PriceOverview) => ({
  currency: currency || 'USD',
  initial,
  final,
  discount: discount_percent || 0,
});

/** The front page names a spotlight after its occasion; people want the game and its price. */
const withFacts = (spotlight: StoreSpotlight, { name, price_overview }: AppFacts = {}): StoreSpotlight => ({
  ...spotlight,
  ...(name && { name, promo: spotlight.name }),
  ...(price_overview && amountsOf(price_overview)),
});

export function createOfferHandlers({ get, logged, mainDiag }: WebApi, lookUpFacts: FactsLookup) {
  // `failed` holds the ids whose lookup got no answer. An id that was answered without a price, or
  // that the store does not know, is in neither `prices` nor `failed`.
  async function pricesOf(ids: string[]): Promise<Answer<{ prices: Record<string, StorePrice>; failed: string[] }>> {
    const { entries, failed } = await lookUpFacts(ids, APPDETAILS_PRICES);
    // Some missing ids still make a useful answer; only a complete miss is a failure. Without the
    // length check an empty list would count as one, since 0 equals 0.
    if (ids.length > 0 && failed.length === ids.length) return failure('Steam prices unavailable right now.');
    const prices: Record<string, StorePrice> = {};
    for (const id of ids) {
      const price = factsOf(entries, id)?.price_overview;
      if (!price) continue;
      const texts = { initialFormatted: price.initial_formatted || '', finalFormatted: price.final_formatted || '' };
      prices[id] = { ...amountsOf(price), ...texts };
    }
    return { ok: true, prices, failed };
  }

  // Reads the sale page by page, in order, until a page is refused, brings nothing new or fills
  // the limit. A refused status keeps the earlier pages, whereas a thrown error leaves the loop
  // and loses them.
  async function saleItems(): Promise<Answer<{ total: number; items: StoreOffer[] }>> {
    const found = new Map<string, StoreOffer>();
    for (const start of SALE_PAGE_STARTS) {
      const response = await get(salePageUrl(start), 30_000);
      if (!response.ok) break;
      // Without the fallback, a missing field would be parsed as the text "undefined".
      const rows = String(valueAt(await readJson(response), 'results_html') ?? '');
      // Apps from earlier pages are dropped, so a page of repeats leaves `added` empty and ends
      // the loop.
      const added = parseStoreSearchHtml(rows, { rowPictures: true }).filter(({ appid }) => !found.has(appid));
      for (const offer of added) found.set(offer.appid, offer);
      if (!added.length || found.size >= MOST_SALE_ITEMS) break;
    }
    const items = [...found.values()].slice(0, MOST_SALE_ITEMS);
    // `total` counts what is returned after the cut, not what the store has on sale.
    return { ok: true, total: items.length, items };
  }

  // Both front page handlers read the same address and differ in `read`. A refused status is
  // logged here and answered with `error`; whatever is thrown, also inside `read`, is left to
  // `logged`.
  const fromCategories = <Fields>(what: string, error: string, read: (data: unknown) => Promise<Answer<Fields>>) =>
    logged<Fields>('steam', `${what} fetch failed`, async () => {
      const response = await get(featuredCategoriesUrl(), 20_000);
      if (response.ok) return read(await readJson(response));
      mainDiag('steam', `${what} fetch failed: http ${response.status} from featuredcategories`);
      return failure(error);
    });

  return {
    fetchDeals: ({ appids }) => logged('steam', 'deals price fetch failed', () => pricesOf(appidsIn(appids))),
    fetchStoreSearch: () => logged('steam', 'store search failed', saleItems),
    fetchStoreSpecials: () =>
      fromCategories('specials', 'Store specials unavailable right now.', async data => specialsFromCategories(data)),
    fetchFeatured: () =>
      fromCategories('featured', 'Featured deals unavailable right now.', async data => {
        const { daily, spotlights } = featuredFromCategories(data);
        // A spotlight without an app adds no id here, and it passes through `withFacts` unchanged.
        const ids = spotlights.flatMap(({ appid }) => appid ?? []);
        // `failed` is not read: a spotlight whose lookup failed keeps the name and amounts from
        // the front page.
        const { entries } = await lookUpFacts(ids, APPDETAILS_US_ENGLISH);
        const named = spotlights.map(spotlight => withFacts(spotlight, factsOf(entries, spotlight.appid ?? '')));
        return { ok: true, daily, spotlights: named };
      }),
    // Answers `ok: true` even when no lookup succeeded, so a caller has to read `failed` to tell
    // an app without art from one that got no answer.
    async steamArt({ appids }) {
      const ids = appidsIn(appids);
      const { entries, failed } = await lookUpFacts(ids, APPDETAILS_US_ENGLISH);
      const art = ids.flatMap(id => {
        const { header_image: header, capsule_image: capsule = '', fullgame } = factsOf(entries, id) ?? {};
        // An app without a header is left out altogether. `parent` is the id of the full game as a
        // number, or 0 when there is none, because Number(undefined) is NaN and falls through to
        // 0.
        return header ? [[id, { header, capsule, parent: Number(fullgame?.appid) || 0 }] as const] : [];
      });
      return { ok: true, art: Object.fromEntries(art), ...(ids.length > 0 && { failed }) };
    },
  } satisfies Partial<HostHandlers>;
}
