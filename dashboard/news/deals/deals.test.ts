/*
 * Runs the Deals modules together over one small saved cache: what is restored from storage goes
 * through filtering, the banner, the watch list and the merging of a load's answers. The cache,
 * the watch list and GAMES are module state shared by the tests, so each test begins with
 * restore(), which undoes what the one before it changed. Within a test the order counts as well,
 * since later checks build on earlier toggles and assignments.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { GAMES } from '../../core/stores/library.ts';
import { gameOf } from '../../core/testing.ts';
import { DEALS_CACHE_KEY, dealsCache, isDealsCacheFresh, restoreDealsCache } from './cache.ts';
import { mergeDeals, statusLineFor, withPrices } from './merge.ts';
import { type DealsFilter, type DealsSort, dealPrice, fmtMoney, isWatchedOnSale, shownDeals } from './rows.ts';
import { featuredSlides } from './slides.ts';
import type { DealsAnswers, PriceAnswers } from './sources.ts';
import { DEALS_WATCH_KEY, dealsWatch, restoreDealsWatch, toggleWatched } from './watch.ts';

const offer = (appid: string, name: string, discount: number, final: number) => ({
  appid,
  name,
  discount,
  final,
  initial: 2000,
  currency: 'USD',
  header: '',
});

/**
 * No `at` is saved, so the restored cache starts at 0 and is not fresh. Game 4 has no saved price
 * and a name that is no text.
 */
const SAVED = {
  wishlist: [
    { appid: '1', name: 'Owned' },
    { appid: '2', name: 'Sale', header: 'h' },
    { appid: '3', name: 'Full' },
    { appid: '4', name: 7 },
    null,
  ],
  prices: {
    1: { discount: 90, final: 1 },
    2: { discount: 25, final: 750, finalFormatted: '7,50€' },
    3: { final: 500 },
  },
  specials: [offer('5', 'B', 50, 1000), offer('6', 'A', 50, 0), offer('7', 'C', 10, 1800), offer('8', 'D', 0, 2000)],
};

// Game 1 is owned. The custom game's steamAppid 5 does not keep offer 5 out of the lists below.
GAMES.push(gameOf(1), gameOf(0, { key: 'custom-a', appid: null, steamAppid: 5 }));

function restore(entries: Record<string, unknown> = {}) {
  const storage = storageOf({ [DEALS_CACHE_KEY]: SAVED, ...entries });
  useStorage(storage);
  restoreDealsCache();
  restoreDealsWatch();
  return storage;
}

test('filters and orders', () => {
  restore({ [DEALS_WATCH_KEY]: ['1', '3', '4', '7'] });
  // Each string holds the wishlist's app ids, then the store's. In '2 | 765' offer 7 leads with
  // 10%, while 6 and 5 tie at 50% and go by name, A before B. Offer 8 has no discount and game 1
  // is owned, so neither shows. Game 4, without a price, comes last by rising price and first by
  // falling price.
  const cases: [DealsFilter, DealsSort, string][] = [
    ['all', 'discount-asc', '2 | 765'],
    ['store', 'discount', ' | 657'],
    ['wishlist', 'name', '2 | '],
    ['wishlist-all', 'price-asc', '32 | '],
    ['watched', 'price-asc', '34 | 7'],
    ['watched', 'price-desc', '43 | 7'],
  ];
  for (const [filter, sort, appids] of cases) {
    const lists = Object.values(shownDeals(filter, sort)).map(rows => rows.map(row => row.appid).join(''));
    assert.equal(lists.join(' | '), appids, `${filter} ${sort}`);
  }
  // A price of 0 is "Free" but a missing one is empty, and a currency code that cannot be
  // formatted falls back to dollars.
  assert.deepEqual(
    [fmtMoney(null), fmtMoney(0), fmtMoney(1999, 'EUR'), fmtMoney(1999, '??')],
    ['', 'Free', '€19.99', '$19.99'],
  );
});

test('the old watch list moves over, and only a watched sale of a game not owned lights the shop button', () => {
  const storage = restore({ 'zolvarin-deals-watch-v1': ['custom-a', '1', 'gone', '1'] });
  // Only '1' survives, and once: 'custom-a' has no appid, 'gone' matches no game, and the second
  // '1' is a duplicate.
  assert.deepEqual([...dealsWatch], ['1']);
  toggleWatched('3');
  // Game 1 is 90% off but owned, and 3 has no discount. Game 2, at 25%, is the first to count.
  assert.equal(isWatchedOnSale(), false);
  toggleWatched('2');
  assert.equal(isWatchedOnSale(), true);
  assert.deepEqual(contentsOf(storage)[DEALS_WATCH_KEY], ['1', '3', '2']);
});

test('the banner features the store’s picks, else the biggest discounts', () => {
  restore();
  const lines = () => featuredSlides().map(({ kicker, name, line }) => `${kicker}: ${name}: ${line}`);
  // The wishlist deal leads although its 25% is less than the store's 50%, and a saved
  // finalFormatted is shown as it stands.
  assert.deepEqual(lines().slice(0, 2), [
    'Wishlist deal: Sale: -25%  ·  7,50€',
    'On sale on Steam: B: -50%  ·  $10.00  (was $20.00)',
  ]);
  // With an initial price of 0 there is no old price to strike out; it must not read "Free" as
  // well.
  const giveaway = { ...offer('9', 'Gift', 100, 0), initial: 0 };
  assert.deepEqual(dealPrice(giveaway), { discount: 100, final: 'Free', initial: '' });
  const spotlights = Array.from({ length: 7 }, () => ({ name: '', header: '', url: 'https://a', appid: null }));
  // The daily deal shows even when owned and at no discount. Of seven spotlights five are taken,
  // and an empty name becomes "Featured".
  dealsCache.featured = { daily: offer('1', 'Owned', 0, 2000), spotlights };
  assert.deepEqual(lines(), [
    'Daily Deal: Owned: $20.00  (was $20.00)',
    ...Array(5).fill("Steam's pick: Featured: Featured on Steam"),
  ]);
});

test('a load keeps what it could not read, and counts as fresh only when it read everything', () => {
  restore();
  const failed: DealsAnswers = { door: 'key', wishlist: { ok: false }, sales: { ok: false }, featured: { ok: false } };
  // All four prices failed, so the saved ones of 1, 2 and 3 are carried over; 4 had none to keep.
  const noPrices = { prices: {}, failed: ['1', '2', '3', '4'] };
  const offline = withPrices(mergeDeals(dealsCache, failed), noPrices);
  assert.deepEqual(offline, { ...dealsCache, at: 0 });
  assert.match(statusLineFor(failed, noPrices), /Check the connection/);

  // The featured answer is still a failed one here, and that alone does not cost a load its
  // freshness.
  const all: DealsAnswers = { ...failed, wishlist: { ok: true, appids: [] }, sales: { ok: true, items: [] } };
  const unnamed = { appid: '9', name: '', header: '', capsule: '' };
  // App 9 has no saved name to borrow. Listed in `failed`, its name may still come, so the load is
  // not stamped; otherwise it is.
  const wishes = (failed: string[]) => ({ ...all, wishlist: { ok: true as const, appids: [unnamed], failed } });
  const cases: [at: boolean, answers: DealsAnswers, prices: PriceAnswers][] = [
    [true, all, { prices: {}, failed: [] }],
    [false, { ...all, door: '' }, { prices: {}, failed: [] }],
    [false, { ...all, wishlist: { ok: false } }, { prices: {}, failed: [] }],
    [false, { ...all, sales: { ok: false } }, { prices: {}, failed: [] }],
    [false, all, { prices: {}, failed: ['2'] }],
    [false, wishes(['9']), { prices: {}, failed: [] }],
    // The store knows no name for it.
    [true, wishes([]), { prices: {}, failed: [] }],
  ];
  for (const [isStamped, answers, prices] of cases) {
    assert.equal(withPrices(mergeDeals(dealsCache, answers), prices).at > 0, isStamped);
  }
  const some = { prices: { 2: { currency: 'USD', initial: 9, final: 9, discount: 0 } }, failed: ['3'] };
  const priced = withPrices(mergeDeals(dealsCache, all), some as never as PriceAnswers);
  // Price 2 is new and 3 failed, so its saved 500 stays. Price 1 was neither answered nor failed
  // and is dropped.
  assert.deepEqual(priced.prices, { 2: some.prices[2], 3: { final: 500 } });
  assert.match(statusLineFor(all, some as never as PriceAnswers), /^Some wishlist prices/);

  const clock = Date.now();
  // The limit is six hours. A time ahead of the clock counts as stale, or a clock set back would
  // keep old deals fresh.
  for (const [at, isFresh] of [
    [clock - 60_000, true],
    [clock - 7 * 3_600_000, false],
    [clock + 60_000, false],
  ] as const) {
    dealsCache.at = at;
    assert.equal(isDealsCacheFresh(), isFresh);
  }

  const read: DealsAnswers = {
    ...failed,
    wishlist: { ok: true, appids: [{ appid: '2', name: '', header: '', capsule: 'c' }] },
  };
  // Empty fields are filled from the saved entry, while the capsule that did come is taken.
  assert.deepEqual(mergeDeals(dealsCache, read).wishlist, [{ appid: '2', name: 'Sale', header: 'h', capsule: 'c' }]);
  const unread = { ...all, wishlist: failed.wishlist };
  // Prices failed in these three cases too, but the line about the wishlist or the specials goes
  // first.
  assert.match(statusLineFor(unread, noPrices), /check the Steam API key/);
  assert.match(statusLineFor({ ...unread, door: 'session' }, noPrices), /through your Steam sign-in/);
  assert.match(statusLineFor(read, noPrices), /^Store specials didn't load/);
});
