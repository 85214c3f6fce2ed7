import assert from 'node:assert/strict';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import type { ArtGameItem, ArtState } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { artFile, GAMES } from '../../../platform/standin/catalog.ts';
import { json, media } from '../../../platform/standin/internet/answers.ts';
import type { Failure } from '../../../platform/standin/internet/index.ts';
import { storeItems } from '../../../platform/standin/internet/services/steam-api.ts';
import { until } from '../../../tests/until.ts';
import { setUpMedia } from '../testing.ts';
import { classicUrl, logoVariantUrl } from './addresses.ts';
import { expireHeaderSettledHeroVerdicts, MARKER_FILE } from './hero-migration.ts';
import { type ArtResolverOptions, createArtResolver } from './resolver.ts';
import { STORE_FILE } from './store.ts';

const game = (appid: number, name = '', more = {}): ArtGameItem => ({
  key: String(appid),
  appid,
  name,
  hours: 0,
  ...more,
});
const OLDER = game(9_100_010, 'Saltquill Reach');
/** Its files lie in hash folders, and no address leads to its logo. */
const NEWER = game(9_100_150, 'Varrowmere');
/**
 * With app id 0 there is no Steam game behind it, so its pictures are expected from SteamGridDB
 * alone.
 */
const CUSTOM = game(0, 'Mossgiant (2022)', { key: 'custom-1' });
const KEYED = { sgdbKey: 'secret-key' };
/**
 * One second over a minute, so that a skip gets past a limit instead of landing on it. Over 7 * 24
 * * 60 of them the surplus is 10,080 seconds, or 2.8 hours beyond a week.
 */
const MINUTE = 61_000;

async function setUp(t: TestContext, more: Partial<ArtResolverOptions> = {}) {
  const rig = await setUpMedia(t);
  /** What the picture cache says of every address, and what it was told. */
  const cache = { origin: 'nowhere' as 'nowhere' | 'network' | 'disk', deleted: [] as unknown[], followed: new Map() };
  const getCache = () => ({
    originOf: () => cache.origin,
    deleteUrls: async (urls: unknown) => cache.deleted.push(urls),
    follow: (from: string, to: string) => void cache.followed.set(from, to),
  });
  // Resolvers made here share the directory and the cache object, so a later one finds what an
  // earlier one saved. The test's own options are spread last and replace those of the rig.
  function start() {
    const resolver = createArtResolver({ ...rig.options, getCache, ...more });
    const pushes: ArtState[] = [];
    resolver.setOnUpdate(state => pushes.push(state));
    // The pattern wants a number right after "queue: ", so neither the "queue stages" line nor
    // "queue: library work arrived" counts as a run. A queue error does count, so that a wait ends
    // on it too.
    const runs = () => resolver.diag().log.filter(line => /queue: \d+ games|queue error/.test(line)).length;
    const slots = ({ key }: ArtGameItem) => resolver.getState().games[key] ?? assert.fail(`no record for ${key}`);
    /** Starts something, and waits for the queue runs that it causes. */
    async function after(begin: () => void, count = 1) {
      const before = runs();
      begin();
      await until(() => runs() >= before + count);
    }
    return {
      ...resolver,
      pushes,
      slots,
      after,
      run: (games: ArtGameItem[], options = {}) => after(() => resolver.ensure(games, options)),
      /** Each slot's source, with a "?" while it is open. */
      sources: (item: ArtGameItem) =>
        ART_SLOTS.map(slot => slots(item)[slot])
          .map(({ source, settled }) => source + (settled ? '' : '?'))
          .join(' '),
    };
  }
  // Gives an empty text while the file does not exist yet, so that until can poll it before the
  // first write.
  const stored = (name = STORE_FILE) => {
    const file = join(rig.options.dir, name);
    return existsSync(file) ? readFileSync(file, 'utf8') : '';
  };
  return { ...rig, cache, start, stored, art: start() };
}

test('games get their art from Steam first and SteamGridDB second, and the next start asks nothing', async t => {
  const { art, start, stored, internet, asked } = await setUp(t);
  const games = [OLDER, NEWER, CUSTOM];
  const running = art.run(games, KEYED);
  // run calls ensure before its first await, so this is the state before any answer is in: the
  // classic address shown on trust, optimistic and not settled.
  assert.deepEqual(art.slots(OLDER).grid, {
    url: classicUrl(OLDER.appid, 'grid'),
    source: 'steam',
    settled: false,
    optimistic: true,
  });
  await running;
  assert.deepEqual(games.map(art.sources), ['steam steam steam', 'steam steam sgdb', 'sgdb sgdb sgdb']);
  assert.match(art.slots(NEWER).grid.url, /\/[0-9a-f]{40}\/library_capsule\.jpg\?t=/);
  assert.match(art.slots(CUSTOM).grid.url, /mossgiant-cover/);
  assert.match(art.getState().byAppid[NEWER.appid]?.capsule ?? '', /capsule_231x87/);
  assert.deepEqual(art.diag().resting, [
    { key: NEWER.key, appid: NEWER.appid, name: NEWER.name, nonSteam: ['logo'], pending: [] },
  ]);
  assert.equal(asked('GetItems').length, 1);

  // Both files must be on disk before the next start, or it would lack facts and ask for them
  // again.
  await until(() => stored().includes('capsule_231x87') && stored('art-sgdb-v1.json').includes('mossgiant'));
  assert.doesNotMatch(stored() + stored('art-sgdb-v1.json') + art.diag().log + asked(), /secret-key/);
  internet.visits.length = 0;
  const next = start();
  next.ensure(games, KEYED);
  assert.deepEqual(next.pushes, [art.getState()]);
  assert.deepEqual(asked(), []);
  await next.run(games, { ...KEYED, force: true });
  assert.deepEqual(next.getState(), art.getState());
  // A forced run may probe pictures with HEAD but downloads none. The GET of the logo proof is
  // left out because the settled logo still has the address that the probes found.
  assert.deepEqual(
    internet.visits.filter(({ method, url }) => method === 'GET' && /\.(png|jpg)$/.test(url.pathname)),
    [],
  );
});

test('Home comes first, then the most played, then Deals; a game listed twice is worked once', async t => {
  const { art } = await setUp(t, { fetch: async () => new Response(null, { status: 404 }) });
  const deal = game(1, '', { key: 'appid:1', hours: 99 });
  await art.run([deal, game(2), game(3, '', { hours: 5 }), game(2), game(4, '', { pinned: true })]);
  const worked = art.diag().log.flatMap(line => /\((\d)\) steam:/.exec(line)?.[1] ?? []);
  // App 4 is pinned, 3 has five hours, 2 is listed twice, and 1 is a Deals row, which comes last
  // in spite of its 99 hours.
  assert.deepEqual(worked, ['4', '3', '2', '1']);
});

test('Deals rows make way for library games that arrive meanwhile', async t => {
  const { art } = await setUp(t);
  // The "appid:" prefix of the key is what makes a record a Deals row; the app itself is the same.
  const deal = { ...NEWER, key: `appid:${NEWER.appid}` };
  // Both lists arrive in one turn, so library work already waits when the Deals row's turn comes.
  // The row goes back into the queue and is finished in a later run, hence the count of 2.
  await art.after(() => {
    art.ensure([OLDER, deal], KEYED);
    art.ensure([CUSTOM], KEYED);
  }, 2);
  assert.ok(art.diag().log.includes('[art] queue: library work arrived, 1 background games requeued behind it'));
  assert.equal(art.sources(deal), 'steam steam sgdb');
});

test('a check of every game that has to wait is not lost to a later list', async t => {
  const { art, internet, asked } = await setUp(t);
  await art.run([OLDER], KEYED);
  internet.visits.length = 0;
  await art.after(() => {
    art.ensure([CUSTOM], KEYED);
    // CUSTOM keeps the queue busy, so the forced check has to wait, and the plain list after it
    // must not clear the force. OLDER is settled already, so the one request for its cover can
    // only come from that check.
    art.ensure([OLDER], { force: true });
    art.ensure([OLDER], { force: false });
  }, 2);
  assert.equal(asked('library_600x900').length, 1);
});

test('settled games cost no request for a week, with or without a key; then Steam may have new art', async t => {
  const { art, start, stored, internet, skip, asked } = await setUp(t);
  await art.run([OLDER, NEWER]);
  await until(() => stored().includes('capsule_231x87'));
  const { url } = art.slots(NEWER).grid;
  internet.visits.length = 0;
  // From now on the store names the same files under new addresses. The resolver must not notice
  // before the week is over.
  internet.remembered(storeItems).changedAt += 60;
  // The running resolver works from memory and the new one from disk; both have to stay silent.
  for (const resolver of [art, start()]) {
    skip(MINUTE);
    await resolver.run([OLDER, NEWER]);
  }
  assert.deepEqual(asked(), []);
  skip(MINUTE);
  await art.run([OLDER, NEWER], KEYED);
  // Comparing the list with its own filtered form proves that SteamGridDB alone was asked: the new
  // key opens the question of NEWER's logo, but not Steam's settled answers again.
  assert.deepEqual(asked(), asked('steamgriddb'));
  skip(7 * 24 * 60 * MINUTE);
  await art.run([OLDER, NEWER], KEYED);
  assert.notEqual(art.slots(NEWER).grid.url, url);

  // The PC's clock was ahead and is put right.
  internet.visits.length = 0;
  // The last check now lies about a day in the future. Such a time must not count as recent, or
  // the games would go unchecked until the clock caught up.
  skip(-24 * 60 * MINUTE);
  await art.run([OLDER, NEWER]);
  assert.notDeepEqual(asked(), []);
});

test('a picture that will not paint has its own game checked, and not the list that waits', async t => {
  const { art, internet, cache, asked } = await setUp(t);
  await art.run([OLDER, NEWER]);
  cache.origin = 'network';
  internet.visits.length = 0;
  await art.after(() => {
    art.ensure([CUSTOM]);
    // Not awaited, so that the next list arrives while the report is still being handled. The
    // check it forces is for NEWER; OLDER stands in the later list and must not be probed along
    // with it.
    void art.paintError(NEWER.key, 'grid', art.slots(NEWER).grid.url);
    art.ensure([OLDER, NEWER, CUSTOM]);
  }, 2);
  assert.notDeepEqual(asked(NEWER.key), []);
  assert.deepEqual(asked(OLDER.key), []);
});

/**
 * None of these proves that a file is missing. The probe takes just 404 and 410 as proof, so a
 * failure may leave a slot open but must not empty a settled one.
 */
const OUTAGES: Failure[] = ['dropped', 429, 503, 'blocked'];
for (const failure of OUTAGES) {
  test(`an outage (${failure}) costs no picture for good`, async t => {
    const { art, internet, skip } = await setUp(t);
    const games = [OLDER, NEWER, CUSTOM];
    internet.fail('', failure);
    await art.run(games, KEYED);
    assert.equal(art.sources(CUSTOM), 'none? none? none?');
    internet.heal();
    skip(MINUTE);
    await art.run(games, KEYED);
    const settled = art.getState();
    assert.deepEqual(games.map(art.sources), ['steam steam steam', 'steam steam sgdb', 'sgdb sgdb sgdb']);

    internet.fail('', failure);
    await art.run(games, { ...KEYED, force: true });
    assert.deepEqual(art.getState(), settled);
    // Pictures that fail to paint during the outage are no evidence either: the addresses cannot
    // be checked, so the slots keep them.
    for (const item of games) await art.paintError(item.key, 'grid', art.slots(item).grid.url);
    assert.deepEqual(art.getState(), settled);

    internet.heal();
    skip(MINUTE);
    await art.run(games, { ...KEYED, force: true });
    assert.deepEqual(art.getState(), settled);
  });
}

test("where one of Steam's picture servers cannot be reached, the pictures come from another", async t => {
  const { art, start, stored, internet } = await setUp(t);
  await art.run([OLDER, NEWER]);
  await until(() => stored().includes('capsule_231x87'));
  const server = new URL(art.slots(NEWER).grid.url).host;
  // A dropped request makes the probe answer null. The address that the store named then stays in
  // assetOpen, and probeElsewhere can try the one that assetElsewhere gives for it.
  internet.fail(server, 'dropped');
  const next = start();
  for (const item of [OLDER, NEWER]) {
    await next.after(() => next.paintError(item.key, 'grid', next.slots(item).grid.url));
    for (const { url, settled } of [next.slots(item).grid, next.slots(item).hero]) {
      assert.deepEqual([settled, new URL(url).host === server], [true, false]);
      assert.ok((await internet.fetch(url)).ok, url);
    }
  }
});

test('a new game waits for the store to name its files', async t => {
  const { art, internet, skip } = await setUp(t);
  internet.fail('GetItems', 429);
  await art.run([NEWER], KEYED);
  // NEWER's files have no classic address, and the store has not named them. Their absence is
  // therefore unproven, and grid and logo stay open instead of passing to SteamGridDB, though a
  // key is given.
  assert.equal(art.sources(NEWER), 'steam? steam steam?');
  internet.heal();
  skip(MINUTE);
  await art.run([NEWER], KEYED);
  assert.equal(art.sources(NEWER), 'steam steam sgdb');
});

test('a refusal of the store alone, one failed load or a spoilt file takes no picture away', async t => {
  const { art, internet, cache } = await setUp(t);
  await art.run([OLDER, NEWER], KEYED);
  const settled = art.getState();
  internet.fail('GetItems', 429);
  // The hashed addresses cannot be worked out without the store, so probeAsset checks the address
  // that the settled slot already holds.
  await art.run([OLDER, NEWER], { ...KEYED, force: true });
  assert.deepEqual(art.getState(), settled);

  internet.heal();
  const { url } = art.slots(NEWER).grid;
  // In neither case is the address refused. A picture that the cache does not know leaves nothing
  // to delete; one from disk may be a spoilt copy, so that copy goes and the slot keeps its
  // address.
  for (const [origin, deleted] of [
    ['nowhere', []],
    ['disk', [[url]]],
  ] as const) {
    Object.assign(cache, { origin });
    await art.paintError(NEWER.key, 'grid', url);
    assert.deepEqual([art.getState(), cache.deleted], [settled, deleted]);
  }
  // This run has no key, yet the logo that SteamGridDB gave before must stay.
  await art.run([NEWER], { force: true });
  assert.deepEqual(art.getState(), settled);
});

test('a picture that is gone makes way for the next, and one under a new address is fetched with it', async t => {
  const { art, internet, cache } = await setUp(t);
  await art.run([NEWER], KEYED);
  const { url } = art.slots(NEWER).grid;
  internet.remembered(storeItems).changedAt += 60;
  await art.run([NEWER], { ...KEYED, force: true });
  const moved = art.slots(NEWER).grid.url;
  // The path is the same and only the rest of the address differs. The cache is told of the move
  // from old to new, which is what the next assertion reads.
  assert.equal(new URL(moved).pathname, new URL(url).pathname);
  assert.equal(cache.followed.get(url), moved);

  // 410 is proof that the file is gone, unlike the failures of an outage, so the report may take
  // the address away.
  internet.fail('library_capsule', 410);
  await art.after(() => art.paintError(NEWER.key, 'grid', moved));
  assert.notEqual(art.slots(NEWER).grid.url, moved);
});

test('a picture that is there and will not paint is refused from then on', async t => {
  const { art, stored, cache } = await setUp(t);
  // With bytes fresh from the network a spoilt cached copy cannot be the cause, so the address
  // itself is refused.
  cache.origin = 'network';
  await art.run([OLDER]);
  const broken = art.slots(OLDER).grid.url;
  // The report names an address that the slot does not show, as a late one would, and must change
  // nothing.
  await art.paintError(OLDER.key, 'grid', `${broken}#other`);
  assert.equal(art.slots(OLDER).grid.url, broken);
  await art.after(() => art.paintError(OLDER.key, 'grid', broken));
  assert.equal(art.slots(OLDER).grid.url, classicUrl(OLDER.appid, 'grid'));

  // Within half a minute a second report empties the slot and starts nothing.
  art.paintError(OLDER.key, 'grid', classicUrl(OLDER.appid, 'grid'));
  // The report above is not awaited, so the slot has to be emptied before paintError first gives
  // way.
  assert.equal(art.sources(OLDER), 'none? steam steam');
  // Both refused addresses, the store's and the classic one, must be saved. The forced run below
  // finds the files on the server but may not offer them again.
  await until(() => JSON.parse(stored() || '{}').games?.[OLDER.key].badUrls.grid?.length === 2);
  await art.run([OLDER], { force: true });
  assert.equal(art.sources(OLDER), 'none? steam steam');
});

test('a named file that gives no answer leaves its slot open; one that is gone does not', async t => {
  const { art, internet } = await setUp(t);
  internet.fail('library_capsule', 503);
  await art.run([NEWER], KEYED);
  // 503 says nothing about the file, so the grid stays open with a Steam picture in it and does
  // not pass to SteamGridDB.
  assert.equal(art.sources(NEWER), 'steam? steam sgdb');
  internet.fail('library_capsule', 404);
  internet.fail('library_hero', 410);
  await art.run([NEWER], { ...KEYED, force: true });
  // 404 and 410 settle the matter. The grid goes to SteamGridDB, while the hero still counts as
  // Steam's because the header picture takes its place.
  assert.equal(art.sources(NEWER), 'sgdb steam sgdb');
  assert.match(art.slots(NEWER).hero.url, /header\.jpg/);
});

test('a failure never turns a hero into the small header, nor takes the header away', async t => {
  const { art, internet } = await setUp(t);
  const hero = async () => {
    await art.run([NEWER], { ...KEYED, force: true });
    return art.slots(NEWER).hero.url;
  };
  assert.match(await hero(), /library_hero/);
  internet.fail('library_hero', 503);
  assert.match(await hero(), /library_hero/);
  internet.fail('library_hero', 404);
  assert.match(await hero(), /header\.jpg/);
  // The hero file is still gone at this point, so the header is all that Steam has. Failing app
  // details must not take it away.
  internet.fail('appdetails', 503);
  assert.match(await hero(), /header\.jpg/);
});

test("a large library leaves the store's limit on app details to those who need it", async t => {
  const assets = { asset_url_format: 'a/$' + '{FILENAME}', header: 'header.jpg', small_capsule: 'capsule.jpg' };
  const games = Array.from({ length: 300 }, (_, at) => game(at + 1));
  // The store's answer names a header and a small capsule for all 300 games, so most can be
  // settled without app details. The last one has another type.
  const store_items = games.map(({ appid }) => ({ appid, name: 'Game', type: appid === 300 ? 4 : 0, assets }));
  const single: string[] = [];
  const { art } = await setUp(t, {
    async fetch(url) {
      if (url.includes('GetItems')) return Response.json({ response: { store_items } });
      const ids = new URL(url).searchParams.get('appids');
      // Every other game is too old for a cover and a hero.
      if (!ids) return new Response(null, { status: /[02468]\/library/.test(url) ? 200 : 404 });
      // Refusing several ids at once forces the resolver to ask game by game, and the list of
      // single requests then shows which games it asked for.
      if (ids.includes(',')) return new Response(null, { status: 400 });
      single.push(ids);
      return Response.json({ [ids]: { success: true, data: { header_image: 'https://x.example/header.jpg' } } });
    },
  });
  await art.run(games);
  // The first game may come alone, before the store has refused several; the last is a DLC.
  assert.deepEqual(
    single.filter(appid => appid !== '1'),
    ['300'],
  );
  // App 298 is even and has its library files, while 299 is odd and has none. The capsule of the
  // one and the hero of the other both come from the store's answer, with no app details asked.
  const { 298: newer, 299: older } = art.getState().byAppid;
  assert.match(`${newer?.capsule} ${older?.hero}`, /a\/capsule\.jpg .*a\/header\.jpg$/);
});

test("a DLC without art wears its game's", async t => {
  const { art, internet } = await setUp(t);
  // The answer is filed under 78 although 77 was asked for, so the game has to be recognised by
  // its steam_appid. The header is a file address, not a web address, and must not be shown.
  const data = { steam_appid: 77, fullgame: { appid: String(OLDER.appid) }, header_image: 'file:///C:/secret.jpg' };
  internet.serve(
    'https://store.steampowered.com/api/appdetails?appids=77&cc=us&l=en',
    json({ 78: { success: true, data } }),
  );
  await art.run([game(77)]);
  const { grid, hero, parent } = art.getState().byAppid[77] ?? assert.fail();
  assert.equal(parent, OLDER.appid);
  assert.match(`${grid} ${hero}`, /9100010\/library_600x900.* .*9100010\/library_hero/);
});

test('once the store refuses for good, the run asks it for no more app details', async t => {
  const { art, internet, asked } = await setUp(t);
  internet.fail('appdetails', 429);
  await art.run(Array.from({ length: 100 }, (_, at) => game(at + 1)));
  // The games have no pictures, so all 100 need app details. After three refused requests the run
  // stops asking, and the games stay open for a later one.
  assert.equal(asked('appdetails').length, 3);
  assert.equal(art.slots(game(100)).hero.optimistic, true, 'its header picture is still to be asked for');
});

test('facts that no slot needs do not hold up newly listed games', async t => {
  let details = 0;
  const { art } = await setUp(t, {
    async fetch(url, { method } = {}) {
      // The first request for app details brings in a new library game. HEAD answers 200 for all
      // addresses, so the 100 games lack only their capsule facts, and addCapsuleFacts must break
      // off after this one chunk.
      if (url.includes('appdetails') && ++details === 1) art.ensure([CUSTOM]);
      return new Response(method === 'HEAD' ? null : '{}');
    },
  });
  await art.after(() => art.ensure(Array.from({ length: 100 }, (_, at) => game(at + 1))), 2);
  assert.equal(details, 1);
});

test('a logo counts only when it is transparent', async t => {
  // Builds a PNG from the signature and IHDR of a real logo plus one empty chunk. Buffer.from
  // copies, so setting the colour type at byte 25 leaves the catalogue's file alone. The zero
  // checksum does no harm, as the header check does not read it.
  const png = (colourType: number, chunk = '') => {
    const header = Buffer.from((artFile('ivo-logo.png') ?? assert.fail()).subarray(0, 33));
    header[25] = colourType;
    return Buffer.concat([header, Buffer.from(`\0\0\0\0${chunk}\0\0\0\0`)]);
  };
  // The alpha value belongs to the second of two pixels. With type 6, 254 makes a logo and 255 a
  // banner; type 2 and the JPEG are turned down by their header before the alpha of 0 is looked
  // at. No pixels at all leave the slot open.
  const cases: [file: Buffer | null, alpha: number | null, source: string][] = [
    [png(6), 254, 'steam'],
    [png(3, 'tRNS'), 0, 'steam'],
    [png(6), 255, 'sgdb'],
    [png(2, 'IDAT'), 0, 'sgdb'],
    [artFile('ivo-hero.jpg'), 0, 'sgdb'],
    [png(6), null, 'steam?'],
  ];
  for (const [file, alpha, source] of cases) {
    const decodeImage = async () => ({
      width: 2,
      height: 1,
      pixels: Uint8Array.from(alpha === null ? [] : [0, 0, 0, 255, 0, 0, 0, alpha]),
    });
    const { art, internet } = await setUp(t, { decodeImage });
    internet.serve(classicUrl(OLDER.appid, 'logo'), media(file, 'png') ?? {});
    // With the variant gone the classic address is the one route left, so the verdict on its file
    // decides the slot.
    internet.serve(logoVariantUrl(OLDER.appid), { status: 404 });
    await art.run([OLDER], KEYED);
    assert.equal(art.sources(OLDER), `steam steam ${source}`);
  }
});

test('no start within a week downloads a logo again, nor a banner that stands in its place', async t => {
  const { art, start, stored, internet, skip } = await setUp(t);
  const games = GAMES.map(({ appid, name }) => game(appid, name));
  const banner = classicUrl(OLDER.appid, 'logo');
  internet.serve(banner, media(artFile('ivo-hero.jpg'), 'png') ?? {});
  internet.serve(logoVariantUrl(OLDER.appid), { status: 404 });
  await art.run(games);
  // The address followed by a colon is a key in the JSON, so this waits for the banner's entry in
  // bannerAt and not for a slot that mentions the address.
  await until(() => stored().includes(`"${banner}":`));
  async function downloadsOfNextStart() {
    internet.visits.length = 0;
    await start().run(games, { force: true });
    return internet.visits.filter(({ method, url }) => method === 'GET' && url.pathname.endsWith('.png')).length;
  }
  // Two rules are at work: true logos are settled under the address that the probes find, and the
  // banner was noted less than seven days ago.
  assert.equal(await downloadsOfNextStart(), 0);
  skip(8 * 24 * 60 * MINUTE);
  // After eight days the banner's note has expired and its file is fetched once more. The proven
  // logos carry no such limit.
  assert.equal(await downloadsOfNextStart(), 1);
});

test('SteamGridDB: a refused key proves nothing, an answered search does, and English PNG logos win', async t => {
  const { art, internet, asked } = await setUp(t);
  const unknown = game(0, 'Zzz', { key: 'custom-2' });
  await art.run([CUSTOM, unknown]);
  assert.deepEqual(asked('steamgriddb'), []);
  await art.run([CUSTOM, unknown], { sgdbKey: 'bad' });
  // A rejected key leaves the slots open. Further down a search that is answered without a match
  // settles the same game on "none".
  assert.equal(art.sources(unknown), 'none? none? none?');
  assert.ok(art.diag().log.includes('[art] SGDB key rejected while resolving custom-1'));

  // The winner stands last: 9 is not a PNG, 8 is German and 7 has no web address. Logo 1 shows
  // that the mime type counts where the address has no extension, and that "EN" is matched in
  // capitals too.
  const logos = [
    { id: 9, url: 'https://x.example/9.webp' },
    { id: 8, url: 'https://x.example/8.png', language: 'de' },
    { id: 7, url: 'file:///7.png' },
    { id: 1, url: 'https://x.example/1', mime: 'image/png', language: 'EN' },
  ];
  internet.serve('https://www.steamgriddb.com/api/v2/logos/game/5300005?limit=30', json({ data: logos }));
  await art.run([CUSTOM, unknown], KEYED);
  assert.equal(art.sources(unknown), 'none none none');
  assert.equal(art.slots(CUSTOM).logo.url, 'https://x.example/1');
});

test('SteamGridDB: a failed lookup by app id is asked again, though the search knew no such name', async t => {
  const { art, internet } = await setUp(t);
  // The search finds nothing under this name, so the app id is the only way to the logo. Its
  // failed lookup has to keep the slot open, whatever the search answered.
  const renamed = { ...NEWER, name: 'Zzz' };
  internet.fail('/games/steam/', 503);
  await art.run([renamed], KEYED);
  assert.equal(art.sources(renamed), 'steam steam none?');
  internet.heal();
  await art.run([renamed], KEYED);
  assert.equal(art.sources(renamed), 'steam steam sgdb');
});

test('pictures from old library records show without a key', async t => {
  const { art } = await setUp(t);
  await art.run([
    { ...CUSTOM, legacySgdb: { grid: 'https://cdn2.steamgriddb.com/a.png', hero: 'https://x.example/b.png' } },
  ]);
  // The grid is taken over from SteamGridDB's own host; the hero, from another host, is not.
  assert.equal(art.sources(CUSTOM), 'sgdb none? none?');
});

test('a damaged store loses what is damaged, and no more', async t => {
  const { start, options } = await setUp(t);
  const sound = { appid: 5, steam: { grid: 'present' }, steamUrls: { grid: 'https://x.example/5.jpg' } };
  // Game 4 is no object, 5 is sound, and 6 has fields of the wrong kind. The second file breaks
  // off in the middle of its JSON, and game 5 must survive that as well.
  writeFileSync(
    join(options.dir, STORE_FILE),
    JSON.stringify({ games: { 4: 7, 5: sound, 6: { slots: [], facts: 1 } } }),
  );
  writeFileSync(join(options.dir, 'art-sgdb-v1.json'), '{"entries":{"5');
  // The sources are read straight after the start, with no list given, so they show what was
  // restored from disk.
  assert.deepEqual([game(5), game(6)].map(start().sources), ['steam steam? steam?', 'none? none? none?']);
});

test('heroes that settled on a header picture are expired, once', async t => {
  const { options, stored } = await setUp(t);
  const record = (hero: string) => ({
    steam: { hero: 'present' },
    steamUrls: { hero },
    slots: { hero: { url: hero } },
  });
  // The first address is a header in capitals with a query behind it and must be found. The second
  // has "/header.jpg" in its query alone and must be left as it is.
  const games = {
    1: record('https://x.example/HEADER.JPG?t=1'),
    2: record('https://x.example/library_hero.jpg?/header.jpg'),
  };
  writeFileSync(join(options.dir, STORE_FILE), JSON.stringify({ games }));
  const migrate = () => expireHeaderSettledHeroVerdicts(options.blockingFiles, options.dir);
  // The calls run in order, and the second finds the migration already done, so it leaves the
  // records alone and reports nothing expired.
  assert.deepEqual(
    [migrate(), migrate()],
    [
      { ran: true, expired: 1 },
      { ran: false, expired: 0 },
    ],
  );
  const hero = { url: '', source: 'none', settled: false, optimistic: false };
  assert.deepEqual(JSON.parse(stored()).games, {
    ...games,
    1: { steam: { hero: 'unknown' }, steamUrls: {}, slots: { hero } },
  });
  assert.match(stored(MARKER_FILE), /Z\nexpired 1 header-settled hero verdict\(s\)\n$/);
});
