/*
 * Pins down how app details are requested: what is retried and after which waits, when a joined
 * request gives way to single ones, when a list is given up, and how far apart requests start.
 * Time comes from a clock that records its sleeps, so the waits can be compared exactly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { internetFor, skippingClock } from '../testing.ts';
import { createAppdetails } from './appdetails.ts';

/**
 * Keeps the pace's own sleeps out of `clock.sleeps`, which then holds the retry waits alone.
 */
const noPace = async () => {};

test('a request is retried as its failure deserves', async () => {
  const status = (code: number, after = '') => new Response('', { status: code, headers: { 'Retry-After': after } });
  // Two waits mean three attempts. A 429 follows Retry-After up to 10 seconds, so 120 becomes
  // 10,000 ms. A date is not read as seconds and falls back to the built-in 2000 and 5000, not to
  // the 1000 and 1500 given here. A 404 and a JSON `null` are final at once.
  const cases: [answer: () => Response, reason: string, waits: number[]][] = [
    [() => status(429, '3'), 'http 429', [3000, 3000]],
    [() => status(429, '120'), 'http 429', [10_000, 10_000]],
    [() => status(429, 'Wed, 21 Oct 2026 07:28:00 GMT'), 'http 429', [2000, 5000]],
    [() => status(503), 'http 503', [1000, 1500]],
    [() => status(404), 'http 404', []],
    [() => new Response('<html>'), 'bad response body', [1000, 1500]],
    [() => new Response('null'), '', []],
    [() => assert.fail('no route'), 'network: no route', [1000, 1500]],
  ];
  for (const [answer, reason, waits] of cases) {
    const clock = skippingClock();
    const store = createAppdetails({ fetch: async () => answer(), clock, pace: noPace, retryWaitsMs: [1000, 1500] });
    assert.deepEqual(await store.fetchAppdetailsRich(['10']), { data: null, reason, failed: ['10'] });
    assert.deepEqual(clock.sleeps, waits, reason);
  }
});

test('after the store refused several ids they go one by one, but for prices', async t => {
  const { fetch, visits } = await internetFor(t);
  const { fetchAppdetailsRich } = createAppdetails({ fetch, clock: skippingClock() });
  // The store keys its answer for 9100040 by another id.
  const { data: facts } = await fetchAppdetailsRich(['9100010', '9100040', '5'], 'cc=us&l=en');
  // The 5 comes first because objects list integer-like keys in ascending order, whatever the
  // order of asking.
  assert.deepEqual(
    Object.entries(facts ?? {}).map(([id, entry]) => [id, entry?.data?.name ?? entry?.success]),
    [
      ['5', false],
      ['9100010', 'Saltquill Reach'],
      ['9100040', 'Tin Halberd'],
    ],
  );
  // The refusal is remembered, so these two go singly without another joined attempt; the price
  // query after them still goes out joined.
  await fetchAppdetailsRich(['1', '2'], 'cc=us&l=en');
  await fetchAppdetailsRich(['1', '2'], 'filters=price_overview');
  assert.deepEqual(
    visits.map(({ url }) => url.searchParams.get('appids')),
    ['9100010,9100040,5', '9100010', '9100040', '5', '1', '2', '1,2'],
  );
});

test('a limit that outlasts the retries ends the list, and what came before is kept', async t => {
  const { fetch, visits } = await internetFor(t);
  const { fetchAppdetailsRich } = createAppdetails({ fetch, clock: skippingClock() });
  const ids = Array.from({ length: 230 }, (_, index) => String(index + 1));
  const { data, reason, failed } = await fetchAppdetailsRich(ids, 'cc=us&l=en');
  assert.equal(reason, 'http 429');
  assert.equal(Object.keys(data ?? {}).length, 199);
  assert.deepEqual(failed, ids.slice(199));
  // One refused joined request, 199 answered single ones, and three attempts for the 200th id make
  // 203. The remaining 30 ids are never sent.
  assert.equal(visits.length, 203);
});

test("the pace is 350 ms, also after the PC's clock was set back", async () => {
  const clock = skippingClock();
  const store = createAppdetails({ fetch: async () => Response.json({}), clock });
  // The second start comes 100 ms after the first and waits the missing 250. The third is 350 ms
  // later and waits for nothing. After the clock jumps back an hour the sum would be 3,600,350 ms,
  // which is cut to 350.
  for (const passedMs of [0, 100, 350, -3_600_000]) {
    clock.time += passedMs;
    await store.fetchAppdetailsRich(['10']);
  }
  assert.deepEqual(clock.sleeps, [250, 350]);
});
