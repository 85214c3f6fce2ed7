// The Deals view: its two lists, their filters, and the glow of the shop button.
import { counted } from '../../../common/words.ts';
import { art } from '../../art/api.ts';
import { showView } from '../../core/shell/views.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { buildChunked } from '../../core/ui/chunked.ts';
import { byId } from '../../core/ui/dom.ts';
import { keepingFocus } from '../../core/ui/keep-focus.ts';
import { wireChips } from '../controls.ts';
import { dealsCache } from './cache.ts';
import { dealsBuildHero, startDealsHero } from './hero.ts';
import { buildDealRow } from './row.ts';
import { stopWatchingRows } from './row-art.ts';
import {
  type DealRow,
  type DealsFilter,
  type DealsSort,
  dealsOnSaleCount,
  isWatchedOnSale,
  shownDeals,
} from './rows.ts';

export const dealsView = {
  filter: 'all' as DealsFilter,
  sort: 'discount-asc' as DealsSort,
  /** The last load did not reach the store, and nothing is saved. */
  isStoreUnreachable: false,
};

/**
 * Looks at all rows of both lists, whatever filter is set, so the glow does not depend on what the
 * view shows.
 */
export function updateDealsGlow() {
  byId('btn-shop').classList.toggle('has-deals', isWatchedOnSale());
}

/** Only the "Watched" list changes with a star; building the others anew would lose the user's place in them. */
function watchChanged() {
  updateDealsGlow();
  if (dealsView.filter === 'watched') renderDeals();
}

function renderList(source: DealRow['source'], rows: DealRow[]) {
  // The element ids are put together from `source`, so the page needs a section, a count and a
  // grid for 'wishlist' and for 'store'.
  byId(`deals-${source}-section`).classList.toggle('hidden', rows.length === 0);
  byId(`deals-${source}-count`).textContent = counted(rows.length, 'game');
  const grid = byId(`deals-${source}-grid`);
  // New prices may arrive while the keyboard is on a row, so every row must stand at once.
  const atOnce = grid.contains(document.activeElement) ? rows.length : undefined;
  keepingFocus(grid, () => {
    grid.replaceChildren();
    buildChunked(grid, rows, row => buildDealRow(row, watchChanged), atOnce);
  });
}

/**
 * `pricedWishes` is the length of the wishlist as filtered, and is used only under 'wishlist-all',
 * where that filter keeps the rows with a price. The sale count ignores the filter: 3 wishlist
 * deals and 40 store deals give "43 on sale right now" under 'watched' too. The last resort counts
 * the raw wishlist, with owned and unpriced games in it.
 */
function countLine(pricedWishes: number) {
  if (dealsView.filter === 'wishlist-all') return `${counted(pricedWishes, 'game')} on your wishlist`;
  const onSale = dealsOnSaleCount();
  return onSale > 0 ? `${onSale} on sale right now` : `${counted(dealsCache.wishlist.length, 'game')} on your wishlist`;
}

/**
 * The unreachable store comes first, because the other two texts would blame the wishlist for a
 * failed load.
 */
function emptyText() {
  if (dealsView.isStoreUnreachable) {
    return 'Deals could not be loaded just now. Steam could not be reached. Check your connection, then try Refresh prices.';
  }
  return dealsView.filter === 'wishlist-all'
    ? "No priced games on your wishlist yet. Games that aren't out yet don't show here."
    : 'No deals right now. Add games to your Steam wishlist and they will show up here when they go on sale.';
}

export function renderDeals() {
  const { filter, sort } = dealsView;
  const { wishlist, store } = shownDeals(filter, sort);
  byId('deals-count').textContent = countLine(wishlist.length);
  byId('deals-wishlist-head').textContent = filter === 'wishlist-all' ? 'Your wishlist' : 'On sale from your wishlist';
  // Must come before both `renderList` calls, since each of them throws its old rows away and
  // builds new ones.
  stopWatchingRows();
  renderList('wishlist', wishlist);
  renderList('store', store);
  // Written on each render, even when there are rows; the next line decides whether it is seen.
  byId('deals-empty').textContent = emptyText();
  byId('deals-empty').classList.toggle('hidden', wishlist.length + store.length > 0);
  dealsBuildHero();
  art.ask.resolveSteamArtIfStale();
}

/**
 * Meant to run once: a second call would add the click and change listeners again.
 */
export function startDealsView() {
  startDealsHero();
  byId('shop-deals-btn').addEventListener('click', () => {
    ensureAudio();
    sndFocus();
    showView('deals');
  });
  wireChips('data-deals-filter', filter => {
    // The cast checks nothing. Each `data-deals-filter` value in the page must be a key of
    // `FILTERS`, or `shownDeals` throws when it looks up the filter's two tests.
    dealsView.filter = filter as DealsFilter;
    renderDeals();
  });
  const sortChoice = byId<HTMLSelectElement>('deals-sort');
  sortChoice.addEventListener('change', () => {
    // An empty value falls back to the sort that `dealsView` starts with. Any other value must be
    // a key of `ORDERS`.
    dealsView.sort = (sortChoice.value || 'discount-asc') as DealsSort;
    renderDeals();
  });
}
