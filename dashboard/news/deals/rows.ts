// Which deals there are, what they cost, and which of them a filter shows in which order.
import type { StorePrice } from '../../../bridge/steam.ts';
import { attempt } from '../../../common/attempt.ts';
import { storeAssetUrl } from '../../../common/steam-store.ts';
import { GAMES } from '../../core/stores/library.ts';
import { dealsCache } from './cache.ts';
import { dealsWatch } from './watch.ts';

/** Amounts in minor units; Steam's own texts for them where it gave any. */
interface Amounts extends Partial<Omit<StorePrice, 'initial' | 'final'>> {
  initial?: number | null;
  final?: number | null;
}

export interface DealRow extends Amounts {
  appid: string;
  name: string;
  source: 'wishlist' | 'store';
  header: string;
}

// ---- prices

/** Making a format costs far more than using one, and rows come by the hundred. */
const moneyFormats = new Map<string, Intl.NumberFormat | undefined>();

export function fmtMoney(minor: number | null | undefined, currency?: string): string {
  if (minor === null || minor === undefined) return '';
  if (minor === 0) return 'Free';
  const code = currency || 'USD';
  if (!moneyFormats.has(code)) {
    moneyFormats.set(
      code,
      attempt(() => new Intl.NumberFormat('en-US', { style: 'currency', currency: code })),
    );
  }
  return moneyFormats.get(code)?.format(minor / 100) ?? `$${(minor / 100).toFixed(2)}`;
}

/** As shown; without a price there is no discount either. A giveaway may not tell what it cost: then it was not free before. */
export function dealPrice(deal: Amounts) {
  const final = deal.finalFormatted || fmtMoney(deal.final, deal.currency);
  const initial = deal.initialFormatted || fmtMoney(deal.initial, deal.currency);
  const discount = final || initial ? deal.discount || 0 : 0;
  return { discount, final, initial: discount > 0 && initial === final ? '' : initial };
}

export const isOnSale = (row: DealRow) => dealPrice(row).discount > 0;

// ---- the two lists

function notOwned<Entry extends { appid: string }>(entries: Entry[]) {
  const ownedAppids = new Set(GAMES.map(game => String(game.appid)));
  return entries.filter(({ appid }) => appid && !ownedAppids.has(String(appid)));
}

export const wishlistDeals = (): DealRow[] =>
  notOwned(dealsCache.wishlist).map(({ appid, name, header }) => ({
    ...dealsCache.prices[appid],
    appid: String(appid),
    name,
    source: 'wishlist',
    header: header || storeAssetUrl(appid, 'header.jpg'),
  }));

export const storeDeals = (): DealRow[] =>
  notOwned(dealsCache.specials)
    .filter(({ discount }) => discount > 0)
    .map(offer => ({ ...offer, appid: String(offer.appid), source: 'store' }));

export const dealsOnSaleCount = () => wishlistDeals().filter(isOnSale).length + storeDeals().length;

const isWatched = ({ appid }: DealRow) => dealsWatch.has(appid);

export const isWatchedOnSale = () => [...wishlistDeals(), ...storeDeals()].some(row => isWatched(row) && isOnSale(row));

// ---- filters and orders

type Keeps = (row: DealRow) => boolean;
type Order = (a: DealRow, b: DealRow) => number;

const all = () => true;
const none = () => false;

const FILTERS = {
  all: { wishlist: isOnSale, store: all },
  wishlist: { wishlist: isOnSale, store: none },
  'wishlist-all': { wishlist: row => dealPrice(row).final !== '', store: none },
  store: { wishlist: none, store: all },
  watched: { wishlist: isWatched, store: isWatched },
} satisfies Record<string, Record<DealRow['source'], Keeps>>;

/** A row without a price counts as dearer than any other. */
const dealFinalNum = (row: DealRow) => row.final ?? Number.MAX_SAFE_INTEGER;
const dealDiscountNum = (row: DealRow) => row.discount ?? 0;
const byName: Order = (a, b) => a.name.localeCompare(b.name);

const ORDERS = {
  'discount-asc': (a, b) => dealDiscountNum(a) - dealDiscountNum(b),
  discount: (a, b) => dealDiscountNum(b) - dealDiscountNum(a),
  'price-asc': (a, b) => dealFinalNum(a) - dealFinalNum(b),
  'price-desc': (a, b) => dealFinalNum(b) - dealFinalNum(a),
  name: byName,
} satisfies Record<string, Order>;

export type DealsFilter = keyof typeof FILTERS;
export type DealsSort = keyof typeof ORDERS;

export const byDiscountDesc = ORDERS.discount;

export function shownDeals(filter: DealsFilter, sort: DealsSort) {
  const sortDealList = (rows: DealRow[]) => rows.sort((a, b) => ORDERS[sort](a, b) || byName(a, b));
  return {
    wishlist: sortDealList(wishlistDeals().filter(FILTERS[filter].wishlist)),
    store: sortDealList(storeDeals().filter(FILTERS[filter].store)),
  };
}
