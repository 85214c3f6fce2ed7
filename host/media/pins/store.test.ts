import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import type { PinDescriptor } from '../../../bridge/media.ts';
import { artFile, GAMES } from '../../../platform/standin/catalog.ts';
import { trailerOf } from '../../../platform/standin/internet/services/steam-trailers.ts';
import { until } from '../../../tests/until.ts';
import { classicUrl } from '../art/addresses.ts';
import { bytesOf, setUpMedia } from '../testing.ts';
import { localiseMaster, localiseMedia } from './playlists.ts';
import { createPinScheme } from './scheme.ts';
import { createPinStore, type PinStoreOptions } from './store.ts';

const [GAME = assert.fail()] = GAMES;
const KEY = String(GAME.appid);
const HLS = trailerOf(GAME)?.url ?? '';
const PREVIEW = 'https://audio.example/theme.m4a';
/**
 * Names neither trailer nor music, which leaves both undecided: syncing it keeps whatever is
 * already held for them.
 */
const BARE: PinDescriptor = { key: KEY, appid: GAME.appid, title: GAME.name, art: {} };
const WITH_TRAILER: PinDescriptor = { ...BARE, trailer: { source: 'steam', movieId: 1, name: 'Launch', hls: HLS } };
/**
 * One slot of each kind: the grid has an address to download, the hero carries its data in the
 * address (upper case on purpose in the check), and the logo has none.
 */
const WHOLE: PinDescriptor = {
  ...WITH_TRAILER,
  art: { grid: { url: classicUrl(GAME.appid, 'grid') }, hero: { url: 'DATA:image/png,x' }, logo: { url: '' } },
  music: { kind: 'preview', trackName: 'Theme', artistName: '', previewUrl: PREVIEW, fingerprint: 'preview:1' },
};

async function setUp(t: TestContext, more: Partial<PinStoreOptions> = {}) {
  const rig = await setUpMedia(t);
  rig.internet.serve(PREVIEW, { body: 'ID3-a-short-song' });
  // Each call makes a store with empty memory over the same data folder, so what it knows at first
  // comes from the manifests on disk.
  function start() {
    const store = createPinStore({ ...rig.options, fetchFn: rig.options.fetch, ...more });
    let pushes = 0;
    store.setOnUpdate(() => pushes++);
    const scheme = createPinScheme(rig.options.files, store.resolveFile);
    return {
      ...store,
      pushes: () => pushes,
      ask: (path: string, range = '') => scheme({ url: `pinasset://${path}`, headers: { range } }),
      /** Answers the first game's line of the diagnostics once all are captured. */
      async capture(...wanted: [PinDescriptor, ...PinDescriptor[]]) {
        const unpinned = Object.keys(store.getState().games).filter(held => wanted.every(({ key }) => key !== held));
        // Counted before `sync`, which pushes for removed games before it returns. Each removed
        // game pushes once and each wanted one once when its capture ends: with one game to drop
        // and two wanted, three more pushes are due.
        const due = pushes + unpinned.length + wanted.length;
        store.sync(wanted);
        await until(() => pushes >= due);
        return store.getDiag().games.find(({ key }) => key === wanted[0].key)?.state ?? '';
      },
    };
  }
  const pins = start();
  const folder = join(pins.rootDir, KEY);
  return { ...rig, start, pins, folder, textOf: (name: string) => readFileSync(join(folder, name), 'utf8') };
}

test('a pinned game is stored once, with a trailer whose every file is local, and goes at unpin', async t => {
  const { pins, start, folder, textOf, internet, asked } = await setUp(t);
  const line = await pins.capture(WHOLE);
  assert.match(
    line,
    /^grid complete, hero embedded, logo none, trailer complete \(720p\/1080p, [\d.]+ MiB\), music preview complete$/,
  );
  // Collects `URI` attributes and lines that are not tags, in the order of the playlist. The match
  // runs to the last quote of a line, so `URI` has to be the last quoted attribute there.
  const named = (playlist: string) =>
    [...textOf(playlist).matchAll(/URI="(.*)"|^([^#\n].*)$/gm)].map(found => found[1] ?? found[2] ?? '');
  assert.deepEqual(named('trailer.m3u8'), ['trailer-0.m3u8', 'trailer-1080.m3u8', 'trailer-720.m3u8']);
  // Fetched through the scheme and not from disk, which also proves that each name in the playlist
  // resolves to a servable file.
  const sound = await Promise.all(
    named('trailer-0.m3u8').map(async name => bytesOf(await pins.ask(`pin/${KEY}/${name}`))),
  );
  assert.deepEqual(
    sound,
    [0, 1, 2, 3].map(at => artFile(`${GAME.key}-audio-${at}.m4s`)),
  );
  // Both sizes share one sound playlist, so it is requested once; the streams that are not kept
  // cause no request at all.
  assert.deepEqual([asked('_audio').length, asked('stream2'), asked('stream3')], [1, [], []]);

  // Emptied so that the comparison with an empty list below covers the restarted store alone.
  internet.visits.length = 0;
  const next = start();
  assert.deepEqual(next.getState(), pins.getState());
  // After a restart nothing counts as captured, so `WHOLE` is gone through again, yet finds its
  // files complete. `BARE` then leaves every field undecided and changes nothing.
  assert.deepEqual([await next.capture(WHOLE), await next.capture(BARE), asked()], [line, line, []]);

  const others = {
    trailer: { source: 'youtube', id: 'v', name: '' },
    music: { kind: 'yt', id: 'v', fingerprint: 'pick:v' },
  } as const;
  // Each of these wishes replaces a stored file with something that has none, so the old files
  // must go and the manifest alone remains.
  await next.capture({ ...BARE, art: { grid: { url: '' } }, ...others });
  assert.deepEqual(readdirSync(folder), ['manifest.json']);
  // Neither entry has a valid key, so the list counts as empty, and an empty list unpins
  // everything. The removal happens inside `sync`, hence no waiting before the folder is checked.
  assert.deepEqual(next.sync([{ key: '../x' }, null]), { ok: true, games: 0 });
  assert.deepEqual([existsSync(folder), next.getState().games], [false, {}]);
});

test('a failure or a block page leaves that asset pending until a retry, whatever else the game gets', async t => {
  const { pins, internet, asked, folder } = await setUp(t);
  const pending = 'grid pending, hero embedded, logo none, trailer pending, music preview pending';
  for (const failure of ['blocked', 503, 'cut'] as const) {
    // Without a count the failure lasts until `heal`, so the second try of a download fails as
    // well.
    for (const part of ['library_600x900', 'chunk-stream4', PREVIEW]) internet.fail(part, failure);
    // From the second round on the assets are already pending for the same wish; without `retry`
    // they would not be due and the new failure would go untested.
    pins.sync([WHOLE], true);
    assert.equal(await pins.capture(WHOLE), pending);
    assert.deepEqual(readdirSync(folder), ['manifest.json']);
  }
  internet.heal();
  const requests = asked().length;
  // The network works again, but only the hero's wish has changed. The pending assets keep their
  // wish, so they are not due and no request is made.
  assert.equal(
    await pins.capture({ ...WHOLE, art: { ...WHOLE.art, hero: { url: '' } } }),
    pending.replace('embedded', 'none'),
  );
  assert.equal(asked().length, requests);
  pins.sync([WHOLE], true);
  await until(() => !pins.getDiag().games[0]?.state.includes('pending'));

  assert.deepEqual([pins.suspect(KEY), pins.suspect('')], [{ ok: true }, { ok: false }]);
  // The trailer is marked `suspect` before `suspect` returns, so it is refused at once, while the
  // new copy is still on its way.
  assert.equal((await pins.ask(`pin/${KEY}/trailer.m3u8`)).status, 404);
  await until(() => pins.getState().games[KEY]?.trailer?.complete);

  const before = asked().length;
  // This one hits the second copy, so the state becomes `unstorable` instead of `suspect`. From
  // there neither a sync nor a `retry` may cost another request.
  pins.suspect(KEY);
  assert.match(await pins.capture(WHOLE), /trailer unstorable/);
  pins.sync([WHOLE], true);
  assert.match(await pins.capture(WHOLE), /trailer unstorable/);
  assert.equal(asked().length, before, 'a trailer that this PC cannot play is not downloaded for ever');
});

test('one lost request costs nothing: what the line or the server spoilt is asked for once more', async t => {
  const { pins, internet, asked } = await setUp(t);
  for (const [part, failure] of [
    ['library_600x900', 'cut'],
    ['master', 'dropped'],
    ['chunk-stream4', 503],
    [PREVIEW, 429],
  ] as const) {
    // Fails a single time, so the second try succeeds within the same capture.
    internet.fail(part, failure, 1);
  }
  assert.match(
    await pins.capture(WHOLE),
    /^grid complete, hero embedded, logo none, trailer complete .*, music preview complete$/,
  );
  internet.serve('https://x.example/gone.png', { status: 404 });
  await pins.capture({ ...BARE, art: { logo: { url: 'https://x.example/gone.png' } } });
  // A 404 is a definite answer, unlike a cut line, 503 or 429, so it gets no second try.
  assert.equal(asked('gone.png').length, 1);
});

test('art is copied from the cache; after a copy that could not be shown it comes from its address', async t => {
  const { pins, internet, asked, textOf } = await setUp(t, { copyFromArtCache: async () => Buffer.from('cached') });
  // The extension comes from the path in lower case, not from the query: the file is `logo.png`,
  // not `logo.jpg`.
  const url = 'https://x.example/a.PNG?b.jpg';
  const wanted = { ...BARE, art: { logo: { url } } };
  await pins.capture(wanted);
  assert.deepEqual([textOf('logo.png'), asked()], ['cached', []]);

  internet.serve(url, { body: 'sound' });
  // The grid holds nothing and `__proto__` is no slot, so both calls must do nothing; only the
  // logo is dropped.
  for (const slot of ['logo', 'grid', '__proto__']) pins.suspectArt(KEY, slot);
  assert.deepEqual(pins.getState().games[KEY]?.art.logo, { complete: false, url, state: 'suspect' });
  await until(() => pins.getState().games[KEY]?.art.logo.complete);
  // The cache would still answer `cached`, but that copy has just failed, so the bytes now come
  // from the address.
  assert.deepEqual([textOf('logo.png'), asked()], ['sound', [url]]);

  pins.suspectArt(KEY, 'logo');
  await pins.capture(wanted);
  assert.deepEqual(pins.getState().games[KEY]?.art.logo, { complete: false, url, state: 'unstorable' });
  assert.deepEqual(asked(), [url], 'an address without a picture is left alone');
  // The verdict belongs to the address, not to the slot: another address starts afresh.
  assert.match(await pins.capture({ ...BARE, art: { logo: { url: 'https://x.example/b.png' } } }), /logo complete/);
});

test('a file that says it is too large is not transferred', async t => {
  // The body has no end, so a store that read it in spite of its declared length would never
  // finish properly.
  const endless = () => new ReadableStream({ pull: stream => stream.enqueue(new Uint8Array(1e6)) });
  const headers = { 'content-length': '40000000' };
  let requests = 0;
  const fetchFn = async () => {
    requests++;
    return new Response(endless(), { headers });
  };
  const { pins } = await setUp(t, { fetchFn });
  assert.match(await pins.capture({ ...BARE, art: { hero: { url: 'https://x.example/wall.png' } } }), /hero pending/);
  assert.match(pins.getDiag().log.join(), /too large \(40000000 bytes\)/);
  // A size over the limit would be the same next time, so there is no second try.
  assert.equal(requests, 1);
});

test('an SVG logo is served as one, whatever stands before its root', async t => {
  const { pins, internet } = await setUp(t);
  const SVG = '<svg xmlns="http://www.w3.org/2000/svg"/>';
  // The third body puts 40 lines of 18 characters, 720 in all, before its root, which is beyond
  // the 512 bytes the scheme reads. The last is no SVG despite its address and must not be served
  // as one.
  for (const [body, type] of [
    [SVG, 'image/svg+xml'],
    [`<?xml version="1.0"?>\n<!-- made by hand -->\n${SVG}`, 'image/svg+xml'],
    [
      `<!DOCTYPE svg PUBLIC "-//W3C//DTD SVG 1.1//EN" "" [\n${'  <!ENTITY a "b">\n'.repeat(40)}]>${SVG}`,
      'image/svg+xml',
    ],
    ['GIF89a', 'application/octet-stream'],
  ] as const) {
    // The length makes each address different, and so each body a new wish.
    const url = `https://x.example/${body.length}.svg`;
    internet.serve(url, { body });
    await pins.capture({ ...BARE, art: { logo: { url } } });
    assert.equal((await pins.ask(`pin/${KEY}/logo.img`)).headers['Content-Type'], type);
  }
});

const trailerAt = (key: string): PinDescriptor['trailer'] => {
  const found = trailerOf(GAMES.find(game => game.key === key) ?? assert.fail(key)) ?? assert.fail(key);
  return { source: 'steam', movieId: found.id, name: found.name, hls: found.url };
};

test('a long trailer is kept without its largest size, and one in odd sizes in its tallest', async t => {
  const { pins, asked, textOf } = await setUp(t);
  // Both trailers go to the same game, so the second also has to replace the first.
  for (const [key, size] of [
    ['glacier-choir', 720],
    ['corsa-velmora', 528],
  ] as const) {
    const wanted = { ...BARE, trailer: trailerAt(key) };
    assert.match(await pins.capture(wanted), new RegExp(`trailer complete \\(${size}p, `));
    assert.deepEqual(textOf('trailer.m3u8').match(/trailer-\d+/g), ['trailer-0', `trailer-${size}`]);
    assert.ok(!existsSync(join(pins.rootDir, KEY, 'trailer-1080-0.ts')));
    const requests = asked().length;
    await pins.capture(wanted);
    // Keeping fewer sizes is a finished result: the same wish again makes no request.
    assert.equal(asked().length, requests);
  }
});

test('a trailer that does not fit is tried again only when there is more room', async t => {
  // The cover takes 2,000,000 of the 2,500,000 bytes, which leaves the trailer 500,000, too few.
  const { pins, internet, asked, folder } = await setUp(t, { maxTotalBytes: 2_500_000 });
  const cover = 'https://a.example/cover.png';
  internet.serve(cover, { body: Buffer.alloc(2_000_000, 'x') });
  const other = { ...BARE, key: 'other', art: { grid: { url: cover } } };
  await pins.capture(other);
  for (const _ of [1, 2]) assert.match(await pins.capture(WITH_TRAILER, other), /trailer skipped/);
  assert.deepEqual([asked('master').length, readdirSync(folder)], [1, ['manifest.json']]);
  // Leaving out `other` removes it before the capture starts, so its 2,000,000 bytes are free and
  // the master is requested a second time.
  await pins.capture(WITH_TRAILER);
  assert.equal(asked('master').length, 2);
});

test('a game that is unpinned during its capture leaves nothing, and waiting ones are dropped', async t => {
  const { pins, internet, asked, folder } = await setUp(t);
  // Unpins everything from within the request for a segment, so the capture is surely under way at
  // that moment.
  internet.serve(new URL('dash_h264/chunk-stream1-00002.m4s', HLS).href, () => {
    pins.sync([]);
    return { body: 'segment' };
  });
  pins.sync([WITH_TRAILER, { ...WHOLE, key: 'other' }]);
  // One push comes from `sync` removing the game, the other from its capture, which ends by
  // finding itself unpinned and clearing the folder again. The waiting game was never loaded and
  // pushes nothing.
  await until(() => pins.pushes() === 2);
  assert.deepEqual(
    [existsSync(folder), pins.getState().games, asked('stream1-00003'), asked(PREVIEW)],
    [false, {}, [], []],
  );
});

test('nothing from outside leads to another scheme or out of the store', async t => {
  const { pins, internet, folder, options } = await setUp(t);
  const outside = join(options.dir, 'outside.txt');
  writeFileSync(outside, 'mine');
  mkdirSync(folder, { recursive: true });
  // From the game's folder this name climbs to `outside.txt` in the data folder. The empty grid
  // wish below would delete the held file if the name were accepted.
  const art = { grid: { url: 'x', state: 'complete', file: '../../outside.txt' } };
  writeFileSync(join(folder, 'manifest.json'), JSON.stringify({ key: KEY, art }));
  await pins.capture({ ...BARE, art: { grid: { url: '' }, hero: { url: `file://${outside}` } } });
  assert.match(pins.getDiag().log.join(), /hero capture failed .*: not a web address/);
  assert.ok(existsSync(outside));
  assert.deepEqual(internet.visits, []);
});

test('local playlists name local files only', () => {
  const master = [
    '#EXT-X-MEDIA:TYPE=SUBTITLES,GROUP-ID="s",URI="file:///s"',
    '#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID="a",URI="second"',
    '#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID="a",DEFAULT=YES,URI="first"',
    '#EXT-X-I-FRAME-STREAM-INF:URI="frames"',
    '#EXT-X-STREAM-INF:RESOLUTION=854x480\r\nsmall',
    '#EXT-X-STREAM-INF:RESOLUTION=1920x1080,AUDIO="a"\r\n\r\nlarge\r\n',
  ];
  const local = localiseMaster(master.join('\r\n'));
  // Of the two sound tracks the default one is kept although it comes second; subtitles, I-frame
  // streams and the small variant are dropped.
  assert.deepEqual(
    local.streams.map(({ uri }) => uri),
    ['first', 'large'],
  );
  assert.equal(
    local.textFor([1080]),
    `${master[2]?.replace('first', 'trailer-0.m3u8')}\n#EXT-X-STREAM-INF:RESOLUTION=1920x1080,AUDIO="a"\n\ntrailer-1080.m3u8\n`,
  );
  // The same variant with its height changed to 1440 leaves nothing within the limit.
  assert.throws(() => localiseMaster((master[4] ?? '').replace('480', '1440')), /no variant up to 1080p/);

  // A lone carriage return also ends a line. The preload hint is dropped, while `PART-INF` stays
  // although its name begins like the refused `PART`.
  const media = localiseMedia('#EXT-X-PART-INF:x\n#EXT-X-PRELOAD-HINT:URI="x"\n#EXTINF:3\r../../a\n', 720);
  assert.equal(media.text, '#EXT-X-PART-INF:x\n#EXTINF:3\ntrailer-720-0.ts\n');
  for (const tag of ['#EXT-X-KEY:METHOD=NONE', '#EXT-X-PART:URI="a"', '#EXT-X-MAP:URI="a",BYTERANGE="9@0"']) {
    assert.throws(() => localiseMedia(`${tag}\na.ts`, 720), {
      message: `playlist shape not localizable (${tag.split(':')[0]})`,
    });
  }
});

test('pinasset serves what is complete, with exact byte ranges', async t => {
  const { pins } = await setUp(t);
  await pins.capture({ ...WHOLE, trailer: null });
  const song = `pin/${KEY}/preview.m4a`;
  // The song has 16 bytes, 0 to 15. `12-99` is cut to 12-15, `-4` starts at 12 and `-500` at 0.
  // `16-` and `-0` both start at 16, past the end, so they get the whole file with 200, as do a
  // reversed range and a double one.
  const cases: [path: string, range: string, status: number, body: string][] = [
    [song, 'bytes=4-4', 206, 'a'],
    [song, ' bytes=12-99 ', 206, 'song'],
    [song, 'bytes=-4', 206, 'song'],
    [song, 'bytes=-500', 206, 'ID3-a-short-song'],
    ...['', 'bytes=16-', 'bytes=5-1', 'bytes=-0', 'bytes=0-1,4-5'].map((range): (typeof cases)[number] => [
      song,
      range,
      200,
      'ID3-a-short-song',
    ]),
    ...[
      `pin/${KEY}/grid.png`,
      `pin/${KEY}/manifest.json`,
      `other/${KEY}/grid.jpg`,
      `pin/${KEY}/grid.jpg/x`,
      `pin/..%2F${KEY}/grid.jpg`,
      'pin/7/grid.jpg',
    ].map((path): (typeof cases)[number] => [path, '', 404, 'not found']),
    ['pin/%/grid.jpg', '', 500, 'error'],
  ];
  for (const [path, range, status, body] of cases) {
    const answer = await pins.ask(path, range);
    assert.deepEqual([answer.status, String(await bytesOf(answer))], [status, body], `${path} ${range}`);
  }
  // The type is read from the start of the file, not from the range, so `song` is still recognised
  // by its `ID3`.
  const { headers } = await pins.ask(song, 'bytes=12-');
  assert.deepEqual(
    [headers['Content-Type'], headers['Content-Range'], headers['Content-Length']],
    ['audio/mpeg', 'bytes 12-15/16', '4'],
  );
  // Asking for game 7 above must not have made it a game of the store.
  assert.deepEqual(Object.keys(pins.getState().games), [KEY]);
});
