/*
 * Runs the store handlers against a made-up internet and counts the visits as well as comparing
 * the answers. Each test goes on with one set of handlers, so remembered types, the remembered
 * refusal of joined requests and any failure still switched on carry over to the steps after it.
 * Moving a step therefore changes the expected counts.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { salePageUrl } from '../../../common/steam-store.ts';
import { PLAYER } from '../../../platform/standin/catalog.ts';
import { json } from '../../../platform/standin/internet/answers.ts';
import { storeItems } from '../../../platform/standin/internet/services/steam-api.ts';
import { good, steamFor } from '../testing.ts';
import { failure } from '../web-api.ts';

const me = { viaSession: false, key: 'key', profile: '', steamid: PLAYER.steamId };

test('a wishlist is named by one request for store items, else app by app', async t => {
  const { fetchWishlist, internet, visitsTo, log } = await steamFor(t);
  // The store's facts carry this stamp in their addresses.
  internet.remembered(storeItems).changedAt = 1_760_000_000;
  const ask = async (changes = {}) => fetchWishlist({ ...me, ...changes });
  // The sign-in has no wishlist to give, as the end of this test shows, so the key and the Steam
  // id answer instead.
  const wishlist = good(await ask({ viaSession: true }));
  assert.equal(wishlist.appids.filter(({ name, header, capsule }) => name && header && capsule).length, 7);
  // The one visit to app details is the joined request, which is refused; one request for store
  // items then covers all seven apps.
  assert.deepEqual([visitsTo('appdetails').length, visitsTo('GetItems').length, log], [1, 1, []]);

  internet.fail('GetItems', 500);
  assert.deepEqual(await ask(), wishlist);
  internet.fail('appdetails', 429);
  const before = visitsTo('appdetails').length;
  assert.equal(good(await ask()).failed.length, 7);
  // Joined requests are already known to be refused, so the first app is asked alone. Its three
  // attempts end in a 429, and the other six are not tried.
  assert.equal(visitsTo('appdetails').length - before, 3);
  // Without a key there is nothing to fall back on, so the sign-in's own error is passed on.
  assert.deepEqual(await ask({ viaSession: true, key: '' }), failure('Not logged in to Steam.'));
  assert.deepEqual(log, [
    '[steam] official art lookup failed for 7 appid(s) via appdetails',
    '[steam] wishlist via sign-in failed: Not logged in to Steam.',
  ]);
});

test('app types are remembered, and so is "no entry", but never a failure', async t => {
  const { fetchSteamAppTypes, internet, visitsTo } = await steamFor(t);
  internet.fail('appids=7&', 500);
  assert.deepEqual(await fetchSteamAppTypes([9_100_010, ' 5 ', '5', 'x', 7]), {
    types: { 9100010: 'game' },
    noEntry: ['5'],
  });
  // Its type came with the store items, so it needed no request of its own.
  assert.equal(visitsTo('appids=9100010&').length, 0);
  // Three attempts in the first pass and three more in the second, which asks again for what is
  // still unsettled.
  assert.equal(visitsTo('appids=7&').length, 6);

  internet.heal();
  // The last request for store items asked for 7 alone. Serving an answer at that very address
  // works only if the next scan again asks for 7 and nothing else.
  internet.serve(
    visitsTo('GetItems').at(-1)?.url.href ?? '',
    json({ response: { store_items: [{ id: 7, name: 'Paint', type: 6 }] } }),
  );
  internet.visits.length = 0;
  assert.deepEqual(await fetchSteamAppTypes([9_100_010, 5, 7]), {
    types: { 9100010: 'game', 7: 'software' },
    noEntry: ['5'],
  });
  // The game and the "no entry" come from memory, and the item for 7 settles the rest in a single
  // visit.
  assert.equal(internet.visits.length, 1);
});

test('prices, the sale and the front page', async t => {
  const { fetchDeals, fetchStoreSearch, fetchFeatured, fetchStoreSpecials, steamArt, internet } = await steamFor(t);
  const { prices } = good(await fetchDeals({ appids: [' 9100150 ', 'x', 5] }));
  // "x" is no app id and 5 has no price, so neither gets a key.
  assert.deepEqual(Object.keys(prices), ['9100150']);
  assert.equal(prices[9_100_150]?.finalFormatted, '$23.99');
  internet.fail('appdetails', 429);
  assert.equal((await fetchDeals({ appids: [9_100_150] })).ok, false);
  internet.heal();
  assert.deepEqual(Object.keys(good(await steamArt({ appids: [9_100_040, 5] })).art), ['9100040']);

  const { daily, spotlights } = good(await fetchFeatured());
  assert.ok(daily?.discount && daily.final);
  // Where the store knows the app, its name replaces the occasion, which moves to `promo`. The
  // last spotlight got no name that way, so its `promo` stays undefined.
  assert.deepEqual(spotlights.map(({ promo, appid, discount }) => [promo, Boolean(appid && discount)]).slice(3), [
    ['Midweek Deal', true],
    [undefined, false],
  ]);
  assert.equal(good(await fetchStoreSpecials()).items.length, 10);

  const { total } = good(await fetchStoreSearch());
  assert.ok(total > 10);
  internet.fail(salePageUrl(50), 500);
  assert.equal(good(await fetchStoreSearch()).total, total);
  // Unlike the status 500 above, a dropped connection throws, and the pages already read are lost
  // with it.
  internet.fail(salePageUrl(50), 'dropped');
  assert.equal((await fetchStoreSearch()).ok, false);
  internet.fail('featuredcategories', 503);
  assert.deepEqual(await fetchFeatured(), failure('Featured deals unavailable right now.'));
});
