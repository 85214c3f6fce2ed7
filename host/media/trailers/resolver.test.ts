/*
 * Drives the trailer service against the pretend internet and a real store file, through its
 * public operations alone. Each test builds its own rig, makes routes fail or holds them back
 * where needed, and then checks the verdicts, the reads behind them and the addresses asked for.
 * Time passes by `skip`, so the one-minute rules are tested without waiting. Calling `start` again
 * on the same folder plays a restart.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { until } from '../../../tests/until.ts';
import { createAppdetails } from '../../steam/store/appdetails.ts';
import { heldBack } from '../../steam/testing.ts';
import { setUpMedia } from '../testing.ts';
import { createTrailerService } from './service.ts';

const [WITH, WITHOUT] = [9_100_010, 9_100_040];

async function setUp(t: TestContext) {
  const rig = await setUpMedia(t);
  const platform = { ...rig.platform, web: { ...rig.platform.web, fetch: rig.options.fetch } };
  const start = () => createTrailerService(platform, createAppdetails(rig.options));
  return { ...rig, start, trailers: start(), file: join(rig.options.dir, 'trailer-resolver-v1.json') };
}

test('one answer finds a trailer, two prove that there is none, and a restart asks neither again', async t => {
  const { trailers, start, file, internet, asked } = await setUp(t);
  // "x" is no app id and is dropped without an error. The third game counts as the second absent
  // one in the diagnostics below.
  trailers.trailerEnsure({ appids: [WITH, WITHOUT, 9_100_060, 'x'] });
  const found = await trailers.fetchTrailer({ appid: WITH });
  assert.match(
    found.trailer?.hls ?? '',
    /^https:\/\/video\.akamai\.steamstatic\.com\/store_trailers\/9100010\/.*master\.m3u8\?t=\d+$/,
  );
  assert.deepEqual(await trailers.fetchTrailer({ appid: WITHOUT }), {
    ok: true,
    trailer: null,
    settled: true,
    route: 'appdetails',
    reason: '',
    reads: ['getitems:empty', 'appdetails:empty'],
  });
  assert.deepEqual(trailers.trailerDiag().diag.counts, { present: 1, absent: 2, unknown: 0 });
  assert.deepEqual(await trailers.fetchTrailer({}), { ok: false, error: 'No appid given.' });

  // Saves are delayed, so the file can lag behind the answers. The restart below needs it to hold
  // only settled entries.
  await until(() => existsSync(file) && !readFileSync(file, 'utf8').includes('unknown'));
  // Emptied so that `asked()` lists only what the restarted service requests.
  internet.visits.length = 0;
  const next = start();
  assert.deepEqual((await next.fetchTrailer({ appid: WITH })).trailer, found.trailer);
  assert.deepEqual([(await next.fetchTrailer({ appid: WITHOUT })).trailer, asked()], [null, []]);
});

test('a failed lookup stays open; only the question about one game passes the throttle', async t => {
  const { trailers, internet, asked } = await setUp(t);
  internet.fail('', 429);
  const open = await trailers.fetchTrailer({ appid: WITH });
  assert.deepEqual([open.ok, open.error], [false, 'Steam trailer lookup not settled (http 429).']);
  assert.deepEqual(trailers.trailerDiag().diag.unsettled, [`${WITH}: http 429`]);
  internet.heal();
  internet.fail('GetItems', 500);
  // Not forced, and the failure is less than a minute old, so this must send nothing. The lookup
  // of the other game, awaited next, gives a wrongly sent request time to show up in the count.
  trailers.trailerEnsure({ appids: [WITH] });
  await trailers.fetchTrailer({ appid: WITHOUT });
  assert.equal(asked('GetItems').filter(url => url.includes(String(WITH))).length, 1);
  // This question is forced and passes the throttle. The items query fails with 500, so app
  // details must settle it.
  assert.equal((await trailers.fetchTrailer({ appid: WITH })).route, 'appdetails');
});

test("a game's trailer does not wait for the slow app details of others", async t => {
  const { platform, options } = await setUpMedia(t);
  const details = heldBack(createAppdetails(options).fetchAppdetailsRich);
  const web = { ...platform.web, fetch: options.fetch };
  const trailers = createTrailerService({ ...platform, web }, { fetchAppdetailsRich: details.call });
  const without = trailers.fetchTrailer({ appid: WITHOUT });
  // The first game's app details are now held back, so the second can only be answered if its
  // lookup ends at the items query.
  await until(() => details.waiting);
  let found: unknown;
  void trailers.fetchTrailer({ appid: WITH }).then(({ trailer }) => {
    found = trailer;
  });
  await until(() => found);
  details.release();
  assert.equal((await without).settled, true);
});

test('one route proves none only with a minute between its answers', async t => {
  const { trailers, internet, skip } = await setUp(t);
  internet.fail('appdetails', 403);
  const settled = [];
  // The empty items answers fall at about 0, 1 and 61 seconds. Only the third lies 60 seconds or
  // more after an earlier one, and app details add no read because they fail.
  for (const waitMs of [0, 1000, 60_000]) {
    skip(waitMs);
    settled.push((await trailers.fetchTrailer({ appid: WITHOUT })).settled);
  }
  assert.deepEqual(settled, [false, false, true]);
});

test('a stored none without its proof is asked again; a stored trailer outlives an empty answer', async t => {
  const { start, file, asked } = await setUp(t);
  const movie = { name: 'Old', id: 1, hls: 'https://x.example/a.m3u8', dash: '' };
  const entries = {
    [WITH]: { status: 'absent', at: Date.now(), reads: [{ route: 'getitems', result: 'empty', at: Date.now() }] },
    // The clock was wrong when this was stored.
    [WITHOUT]: { status: 'present', at: Date.now() + 1e12, movie },
  };
  writeFileSync(file, JSON.stringify({ entries }));
  const trailers = start();
  trailers.trailerEnsure({ appids: [WITH, WITHOUT] });
  assert.ok((await trailers.fetchTrailer({ appid: WITH })).trailer);
  assert.deepEqual((await trailers.fetchTrailer({ appid: WITHOUT })).trailer, movie);
  // The time in the future did not count as fresh: the game was asked about again, and the empty
  // answer left its stored movie in place.
  assert.ok(asked('GetItems').some(url => url.includes(String(WITHOUT))));
  assert.match(trailers.trailerDiag().diag.log[0] ?? '', /^\[trailer\] load: demoted 1 cached/);
});
