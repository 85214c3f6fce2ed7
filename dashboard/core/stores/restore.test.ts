/*
 * Fills a pretend page storage, runs `restoreLibrary` on it and compares the lists and records in
 * memory, or what is written back, with what should have survived. The stores keep their state in
 * shared module objects, so these are emptied before each test and again wherever a test plays a
 * second start. Besides sound content, the tests feed in broken JSON, fields of the wrong type,
 * missing games and a storage without room. They hold the stores to one rule: damage costs only
 * what is damaged, and saving afterwards must not lose what the other stores still know.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { collections, saveCollections } from './collections.ts';
import {
  APPS,
  customGames,
  firstSeen,
  GAMES,
  gameByKey,
  persist,
  saveApps,
  stampFirstSeen,
  syncStore,
} from './library.ts';
import { ov, overrides, saveOv } from './overrides.ts';
import { pinnedGames, pinOrder, savePins, saveRatings, storeRating } from './pins.ts';
import { restoreLibrary } from './restore.ts';
import { takeSteamGames } from './steam-games.ts';
import { damagedStores } from './storage.ts';
import { LIVE_YT_TRAILERS, liveTrailerCache, setTrailerVerdict, TRAILER_META, TRAILERS } from './trailers.ts';

/**
 * Deletes key by key because the stores hold on to these same objects; a new object would not
 * reach them.
 */
const empty = (...records: object[]) => {
  for (const record of records) for (const key of Object.keys(record)) delete record[key as keyof typeof record];
};

/**
 * `damagedStores` is not among these, so a test that compares it empties it first.
 */
function forgetAll() {
  for (const list of [GAMES, APPS, customGames, collections, pinOrder]) list.length = 0;
  empty(firstSeen, overrides, liveTrailerCache, TRAILERS, TRAILER_META, LIVE_YT_TRAILERS);
}
beforeEach(forgetAll);

/**
 * The storage must be in use before `restoreLibrary` reads it. It is returned so that a test can
 * see what the restore itself wrote, or hand its content to a next start.
 */
function restore(entries: Record<string, unknown>) {
  const storage = storageOf(entries);
  useStorage(storage);
  restoreLibrary();
  return storage;
}

test('a library comes back from its stores', () => {
  restore({
    'zolvarin-steam-sync-v1': {
      hours: { 570: '12.5 hrs' },
      added: [
        { title: 'Orbit', appid: 570, hours: '3 hrs' },
        { title: 'Orbit again', appid: 570, hours: '' },
        { title: 'No id', hours: '' },
        { appid: 20, hours: '', steamLocalOnly: true },
      ],
    },
    'zolvarin-custom-games-v1': [
      { id: 'a', name: 'Lantern', hours: '12.25', installed: false, platform: 'gog', coverUrl: 'https://x/c.jpg' },
      { id: 'b', name: 'Ferry', hours: '-3', steamAppid: 20 },
      { id: 'd', name: 'Kite', hours: 7.5, steamAppid: { toString: 0 } },
      { id: 'c' },
    ],
    'zolvarin-installed-v1': { 570: true, 'custom-a': true },
    'zolvarin-pins-v1': ['custom-b', 'gone', '570'],
    'zolvarin-ratings-v1': { 570: 9, 20: '3', 'custom-a': -1, 'custom-b': { toString: 0 }, 'custom-d': 2 },
    'zolvarin-collections-v1': [
      { id: 'c1', name: 'Evenings', games: ['570', 'gone'], sort: 'newest' },
      { id: 'c2', games: [] },
    ],
    'zolvarin-overrides-v1': { 570: { hours: '40 hrs' }, gta6: { cover: 'x' } },
  });

  // The first record of appid 570 wins, and its hours come from the `hours` map, 12.5 rather than
  // 3. The override of 40 hrs is kept apart and does not change `hours`. The text '12.25' is
  // rounded to 12.3 and '-3' becomes empty. Ratings are held to 0 to 5, so 9 gives 5 and -1 gives
  // 0. For 'custom-a' the installed store outweighs the false in its own record.
  const shown = GAMES.map(({ key, title, hours, installed, rating }) => [key, title, hours, installed, rating]);
  assert.deepEqual(shown, [
    ['570', 'Orbit', '12.5 hrs', true, 5],
    ['20', 'App 20', '', false, 3],
    ['custom-a', 'Lantern', '12.3 hrs', true, 0],
    ['custom-b', 'Ferry', '', true, 0],
    ['custom-d', 'Kite', '7.5 hrs', true, 2],
  ]);
  assert.equal(gameByKey('20')?.steamLocalOnly, true);
  assert.equal(gameByKey('custom-a')?.kicker, 'GOG');
  assert.deepEqual(
    pinnedGames().map(game => game.title),
    ['Ferry', 'Orbit'],
  );
  // 'c2' has no name and is dropped. The missing game 'gone' keeps its place, while 'newest',
  // which is no sort for a collection, becomes 'hours-desc'.
  assert.deepEqual(collections, [{ id: 'c1', name: 'Evenings', games: ['570', 'gone'], sort: 'hours-desc' }]);
  assert.deepEqual(overrides, { 570: { hours: '40 hrs' } });
});

test('what is saved is what a next start needs', () => {
  const storage = restore({
    'zolvarin-steam-sync-v1': { hours: {}, added: [{ title: 'Orbit', appid: 570, hours: '' }] },
    'zolvarin-ratings-v1': { 570: 4, 999: 5 },
    'zolvarin-installed-v1': { 570: true, 999: true },
  });
  // No game has the key 999, yet its rating and installed flag must outlive these saves, since the
  // game may come back later.
  persist();
  saveRatings();
  stampFirstSeen();
  const stamped = storage.getItem('zolvarin-firstseen-v1');
  // With the store removed, a second stamping that wrote anything would put it back; the check at
  // the end expects it to stay absent.
  storage.removeItem('zolvarin-firstseen-v1');
  stampFirstSeen();

  const saved = contentsOf(storage);
  assert.deepEqual(saved['zolvarin-installed-v1'], { 570: true, 999: true });
  assert.deepEqual(saved['zolvarin-ratings-v1'], { 570: 4, 999: 5 });
  assert.ok(JSON.parse(stamped ?? '')['570'] > 0);
  assert.equal(saved['zolvarin-firstseen-v1'], undefined, 'stamped games are not saved again');
});

const STORES = [
  'apps-v1',
  'installed-v1',
  'steam-sync-v1',
  'firstseen-v1',
  'custom-games-v1',
  'pins-v1',
  'ratings-v1',
  'collections-v1',
  'overrides-v1',
  'live-trailers-v1',
];

test('a damaged store costs its own content and nothing else', () => {
  const sound = {
    'zolvarin-apps-v1': [{ title: 'Player' }],
    'zolvarin-steam-sync-v1': { hours: {}, added: [{ title: 'Orbit', appid: 570, hours: '' }] },
    'zolvarin-custom-games-v1': [{ id: 'a', name: 'Lantern' }],
  };
  // Raw stored texts: one that does not parse, then valid JSON of the wrong kind, then lists and
  // records with unusable content.
  const damages = [
    '{"half":',
    'null',
    '7',
    '"text"',
    '[]',
    '{}',
    '[null, 3, [], {}]',
    '{"570": null, "added": {"0": 1}}',
  ];
  for (const store of STORES) {
    for (const damage of damages) {
      // `beforeEach` runs once for the whole test, so the lists are emptied here for each pair of
      // store and damage.
      for (const list of [GAMES, APPS, customGames, collections, pinOrder]) list.length = 0;
      const key = `zolvarin-${store}`;
      restore({ ...sound, [key]: damage });
      // Each sound store brings one item. Damage to one of these three leaves two items, damage to
      // any other store leaves all three.
      const expected = Object.keys(sound).filter(name => name !== key).length;
      const left = [APPS[0], gameByKey('570'), gameByKey('custom-a')].filter(Boolean);
      assert.equal(left.length, expected, `${store} holding ${damage}`);
    }
  }
});

test('beside a damaged list of games, nothing forgets its games', () => {
  const games = {
    'steam-sync-v1': { hours: {}, added: [{ title: 'Orbit', appid: 570, hours: '' }] },
    'custom-games-v1': [{ id: 'a', name: 'Lantern' }],
  };
  // No store names a game for '20', so it stands for a game missing throughout and has to survive
  // in each of these stores.
  const naming = {
    'pins-v1': ['custom-a', '570', '20'],
    'ratings-v1': { 570: 4, 20: 5, 'custom-a': 2 },
    'collections-v1': [{ id: 'c1', name: 'Evenings', games: ['570', '20', 'custom-a'], sort: 'name' }],
    'installed-v1': { 570: true, 20: true, 'custom-a': false },
  };
  const under = (stores: object) =>
    Object.fromEntries(Object.entries(stores).map(([name, value]) => [`zolvarin-${name}`, value]));
  // Saving is the risky step: a store that kept only the games now present would overwrite the
  // keys of the missing ones.
  const saveAll = () => [savePins, saveRatings, saveCollections, persist].map(save => save());

  for (const [damaged, left] of [
    ['steam-sync-v1', 'custom-a'],
    ['custom-games-v1', '570'],
  ]) {
    damagedStores.length = 0;
    const first = restore(under({ ...games, ...naming, [damaged as string]: '{"half":' }));
    assert.deepEqual(damagedStores, [`zolvarin-${damaged}`]);
    assert.deepEqual(
      pinnedGames().map(game => game.key),
      [left],
    );
    saveAll();

    // A later start, before Steam has answered.
    forgetAll();
    // The second start reads what the first one wrote, so a loss that shows only after saving and
    // restoring again is caught too.
    const storage = restore(contentsOf(first));
    saveAll();
    for (const [name, value] of Object.entries(naming)) {
      assert.deepEqual(contentsOf(storage)[`zolvarin-${name}`], value, `${name} beside a damaged ${damaged}`);
    }
    forgetAll();
  }

  // Once Steam brings 570 back it regains its 4 stars and its pin; '20' is still missing, so two
  // of the three pins show. Clearing the stars then removes only the entry of 570.
  restore(under({ ...games, ...naming, 'steam-sync-v1': 7 }));
  const orbit = takeSteamGames({ added: [{ title: 'Orbit', appid: 570, hours: '' }] })?.[0] ?? assert.fail();
  assert.deepEqual([orbit.rating, pinnedGames().length], [4, 2]);
  assert.ok(storeRating(orbit, 0));
  assert.deepEqual(JSON.parse(localStorage.getItem('zolvarin-ratings-v1') ?? ''), { 20: 5, 'custom-a': 2 });
});

test('one damaged field goes alone, and fields of another version stay', () => {
  restore({
    'zolvarin-apps-v1': [{ title: 'Player', exe: 5, future: 'kept' }, { title: '' }, { title: 7 }],
    'zolvarin-custom-games-v1': [{ id: 'a', name: 'Lantern', coverUrl: {}, steamAppid: null, installDir: 'D:\\L' }],
    'zolvarin-overrides-v1': { 'custom-a': { platform: 3, cover: 'https://x/c.jpg' }, 570: 'text' },
  });
  // A bad `exe` costs just that field, but a title that is empty or not text costs the whole
  // record.
  assert.deepEqual(APPS, [{ title: 'Player', future: 'kept' }]);
  assert.equal(gameByKey('custom-a')?.coverUrl, undefined);
  assert.equal(gameByKey('custom-a')?.installDir, 'D:\\L');
  assert.deepEqual(ov({ key: 'custom-a' }), { cover: 'https://x/c.jpg' });
  assert.deepEqual(ov({ key: '570' }), {});
});

test('trailer finds stay, doubtful answers are asked again once', () => {
  const entries = {
    'zolvarin-live-trailers-v1': {
      1: { src: 'steam', dash: 'https://v/d.mpd', at: 1 },
      2: { src: 'youtube', id: 'abc', steamChecked: true, at: 1 },
      3: { src: 'youtube', at: 1 },
      4: { src: 'none', at: 1 },
    },
  };
  const storage = restore(entries);
  assert.deepEqual(TRAILERS, { 1: ['Official Trailer', ''] });
  assert.deepEqual(TRAILER_META, { 1: { id: 0, dash: 'https://v/d.mpd' } });
  assert.deepEqual(LIVE_YT_TRAILERS, { 2: ['abc', 'Official Trailer'] });
  // The doubtful 'none' goes, and so does the `steamChecked` mark of 2. Entry 3 has no id, so it
  // stays stored but yields no trailer.
  assert.deepEqual(contentsOf(storage)['zolvarin-live-trailers-v1'], {
    1: entries['zolvarin-live-trailers-v1'][1],
    2: { src: 'youtube', id: 'abc', at: 1 },
    3: { src: 'youtube', at: 1 },
  });

  empty(liveTrailerCache);
  // The old entries are laid over the storage of the first start, which already had its one
  // cleanup, so this time they stay untouched.
  const next = restore({ ...contentsOf(storage), ...entries });
  assert.deepEqual(contentsOf(next)['zolvarin-live-trailers-v1'], entries['zolvarin-live-trailers-v1']);
});

test('many trailer finds are stored in one go, and give way to what the user keeps', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const storage = storageOf({}, 5000);
  useStorage(storage);
  const setItem = t.mock.method(storage, 'setItem');
  // Thirty finds, 150 ms apart, span 4.5 seconds; a single write must cover them all.
  for (let appid = 1; appid <= 30; appid++) {
    setTrailerVerdict(String(appid), { src: 'steam', hls: 'https://v/m.m3u8', movieId: appid });
    t.mock.timers.tick(150);
  }
  t.mock.timers.tick(5000);
  assert.equal(setItem.mock.callCount(), 1);
  assert.equal(Object.keys(contentsOf(storage)['zolvarin-live-trailers-v1'] as object).length, 30);

  // A cover of 4000 characters takes most of the room of 5000, so the trailer finds must make way
  // for `saveOv` to succeed.
  overrides['570'] = { cover: 'x'.repeat(4000) };
  assert.ok(saveOv());
});

test('a full storage is survived', () => {
  useStorage(storageOf({ 'zolvarin-apps-v1': [{ title: 'Player' }] }, 0));
  restoreLibrary();
  // The list in memory keeps the new app although storing it fails.
  APPS.push({ title: 'Painter' });
  assert.equal(saveApps(), false);
  assert.equal(APPS.length, 2);
  assert.deepEqual(syncStore.added, []);
});
