/*
 * Runs the art client against a made-up host: tests fill the shared stores, script replies through
 * `answers`, and check the calls that takeCalls hands over. The host is imported first because
 * core/desktop.ts reads globalThis.desktop once, when it loads. Module state outlives a test, so
 * order matters: the Deals offered in the first test supply the banner that the test of pushes
 * expects, and the last submitted signature carries over too.
 */
import '../../tests/made-up-host.ts';

import assert from 'node:assert/strict';
import { beforeEach, mock, test } from 'node:test';
import type { ArtGameItem, ArtState, PinDescriptor } from '../../bridge/media.ts';
import { answers, takeCalls } from '../../tests/made-up-host.ts';
import { storageOf, useStorage } from '../../tests/storage.ts';
import { announce } from '../core/events.ts';
import { GAMES } from '../core/stores/library.ts';
import { overrides } from '../core/stores/overrides.ts';
import { pinOrder } from '../core/stores/pins.ts';
import { settings } from '../core/stores/settings.ts';
import { gameOf } from '../core/testing.ts';
import { home } from '../home/api.ts';
import { news } from '../news/api.ts';
import { artMigrate } from './migrate.ts';
import { sgdbResolveId } from './sgdb.ts';
import { artSyncGames, repairMissingArt } from './submit.ts';
import { artInit, noteArtSuspect } from './sync.ts';
import { stateOf } from './testing.ts';

/**
 * Taking the calls also removes them, so each use sees only what was sent since the one before.
 */
const submissions = () => takeCalls<{ games: ArtGameItem[]; force: boolean }>('artEnsure');

// coalesced and debounced look up setTimeout when they are called, so faking it after the imports
// still reaches them. Promises keep running for real.
mock.timers.enable({ apis: ['setTimeout'] });

// The arrays are emptied in place because the client's modules hold the same ones. The final call
// throws away submissions left by an earlier test.
beforeEach(() => {
  GAMES.length = 0;
  pinOrder.length = 0;
  settings.sgdbKey = '';
  submissions();
});

test('the list holds the library, then each row of Deals once', () => {
  const hint = 'https://cdn2.steamgriddb.com/grid/a.png';
  // Only the cover of x is on a SteamGridDB host, so its hero stays out of legacySgdb.
  GAMES.push(gameOf('7', { hours: '1,204.5 hrs' }), gameOf('x', { coverUrl: hint, heroUrl: 'https://shop.example/a' }));
  // Both rows with an id become the key appid:7, and the wishlist comes first, so "Wanted" wins
  // over "Again". The library's own game 7 has the key 7 and does not clash with them.
  const deals = {
    wishlist: [{ appid: '7', name: 'Wanted' }, { name: 'No id' }],
    specials: [{ appid: 7, title: 'Again' }],
  };
  pinOrder.push('7');
  news.offer({ dealsCache: () => deals, dealsBannerPictures: () => ['https://a/banner', ''] } as never);
  artSyncGames();
  assert.deepEqual(submissions()[0]?.games, [
    { key: '7', appid: 7, name: 'Game 7', hours: 1204.5, pinned: true },
    { key: 'x', appid: 0, name: 'Game x', hours: 0, legacySgdb: { grid: hint } },
    { key: 'appid:7', appid: 7, name: 'Wanted', hours: 0 },
  ]);
});

// The steps build on each other. The signature holds key and app id, plus a mark for a present
// key: y:0 becomes y:5 and is sent, while a new title, new hours or a second key value leave it as
// it was.
test('without force, the list is sent only when its games or the presence of a key changed', () => {
  const game = gameOf('y');
  const steps: [change: () => unknown, sent: number][] = [
    [() => GAMES.push(game), 1],
    [() => Object.assign(game, { title: 'Other', hours: '3 hrs' }), 0],
    [() => Object.assign(game, { steamAppid: 5 }), 1],
    [() => Object.assign(settings, { sgdbKey: 'a' }), 1],
    [() => Object.assign(settings, { sgdbKey: 'b' }), 0],
    [() => artSyncGames(true), 1],
    [() => GAMES.pop(), 1],
  ];
  for (const [change, sent] of steps) {
    change();
    // In the forced step the change itself sends the list and records its signature, so this call
    // adds nothing and the count stays 1.
    artSyncGames();
    assert.equal(submissions().length, sent, String(change));
  }
});

test('ten renders of the Library in a row cause one pass', () => {
  for (let letter = 0; letter < 10; letter++) {
    repairMissingArt();
    mock.timers.tick(900);
  }
  // Each call restarts the 2000 ms wait and only 900 ms pass between calls, so nothing has been
  // sent yet. The long tick also shows that no second pass follows.
  mock.timers.tick(60_000);
  assert.deepEqual(
    submissions().map(({ force }) => force),
    [false],
  );
});

test('pushes repaint once, warm the most played covers and keep the pinned store in step', async () => {
  const repaint = mock.fn(() => true);
  // Hours rise with the key: game 1 has 0 and game 30 has 29. The pinned game, also Home's, is
  // therefore the least played.
  GAMES.push(...Array.from({ length: 30 }, (_, at) => gameOf(String(at + 1), { hours: `${at} hrs` })));
  pinOrder.push('1');
  home.offer({ paintStripArtInPlace: repaint, hubGame: () => GAMES[0] } as never);
  answers.artGetState = async () => ({ ok: true, state: stateOf('1', { hero: 'https://a/wide' }) });
  const pinned = () => takeCalls<{ games: PinDescriptor[] }>('pinStoreSync').map(({ games }) => games[0]?.art);

  // The resolver's mirror does not name this pick, so keepOwnersPictures has to report it to the
  // host.
  overrides[2] = { logo: 'https://a/picked' };

  await artInit();
  assert.deepEqual(takeCalls('artReferenced'), [['https://a/picked', 'https://a/banner']]);
  // Only the hero is settled. The open grid and logo are left out of what the pinned store gets.
  assert.deepEqual(pinned(), [{ hero: { url: 'https://a/wide' } }]);
  mock.timers.tick(1000);
  assert.deepEqual(takeCalls('artWarm'), [['https://a/wide']]);
  // Drops the paints of the start itself, so that the counts below belong to the pushes.
  repaint.mock.resetCalls();

  // This is the callback that artInit handed to the host; calling it plays the host's part.
  const [push] = takeCalls<(state: ArtState) => void>('onArtUpdated');
  for (const { key } of GAMES.slice(1)) push?.(stateOf(key, { grid: `https://a/${key}` }));
  // Late enough for the warming, which waits 100 ms, and too early for the repaint.
  mock.timers.tick(249);
  assert.equal(repaint.mock.callCount(), 0);
  // Games 30 down to 7 fill the 24 places for covers; the hero of Home's game comes on top as a
  // 25th address.
  const mostPlayed = Array.from({ length: 24 }, (_, at) => `https://a/${30 - at}`);
  assert.deepEqual(takeCalls('artWarm'), [[...mostPlayed, 'https://a/wide']]);
  mock.timers.tick(1000);
  assert.deepEqual([repaint.mock.callCount(), pinned()], [1, []], 'nothing is new for the pinned game');

  // The logo settles without a picture. No address is new, so the repaint count stays at 1 and
  // nothing is warmed, yet the pinned store must learn of the empty logo.
  push?.(stateOf('1', { hero: 'https://a/wide', logo: '' }));
  mock.timers.tick(1000);
  assert.deepEqual([repaint.mock.callCount(), takeCalls('artWarm')], [1, []]);
  assert.deepEqual(pinned(), [{ hero: { url: 'https://a/wide' }, logo: { url: '' } }]);
  // The pinned games have not changed since the last sync; the returning network alone makes the
  // store ask again.
  announce('networkBack');
  assert.deepEqual(
    takeCalls<{ retry: boolean }>('pinStoreSync').map(({ retry }) => retry),
    [true],
  );
});

test('only a picture that had an address is reported as broken', () => {
  noteArtSuspect(gameOf('7'), 'grid', '');
  noteArtSuspect(gameOf('7'), 'logo', 'https://a/logo');
  assert.deepEqual(takeCalls('artPaintError'), [{ key: '7', slot: 'logo', url: 'https://a/logo' }]);
});

test('the art keys of older versions are removed once', () => {
  useStorage(storageOf({ 'zolvarin-sgdb-cache-v3': 'old', 'zolvarin-overrides-v1': 'mine' }));
  artMigrate();
  // Two entries remain after one was removed: the owner's overrides and one that the migration
  // wrote itself. The second run below then leaves the old key alone.
  assert.deepEqual([localStorage.getItem('zolvarin-sgdb-cache-v3'), localStorage.length], [null, 2]);
  localStorage.setItem('zolvarin-sgdb-cache-v3', 'again');
  artMigrate();
  assert.equal(localStorage.getItem('zolvarin-sgdb-cache-v3'), 'again');
});

test('SteamGridDB is asked by Steam app id first, unless another game is searched for', async () => {
  settings.sgdbKey = 'key';
  // A query equal to the title, apart from case and outer spaces, still goes by app id. Only
  // "notfound" leads on to the search by name, hence two requests; "badkey" ends it after one.
  // "Salt" skips the app id, and the one name found does not match it.
  const cases: [query: string, byAppid: object, outcome: number | string, requests: number][] = [
    [' ORBIT ', { ok: true, body: { data: { id: 1 } } }, 1, 1],
    ['', { ok: false, error: 'notfound' }, 2, 2],
    ['', { ok: false, error: 'badkey' }, 'badkey', 1],
    ['Salt', { ok: true, body: { data: { id: 1 } } }, 'notfound', 1],
  ];
  for (const [query, byAppid, outcome, requests] of cases) {
    const byName = { ok: true, body: { data: [{ id: 2, name: 'Orbit (2021)' }] } };
    answers.sgdbApi = (path: string) => (path === '/games/steam/7' ? byAppid : byName);
    // A rejection becomes its message, so ids and errors can share the outcome column.
    const found = await sgdbResolveId({ title: 'Orbit', appid: 7 }, query).catch(error => error.message);
    assert.deepEqual([found, takeCalls('sgdbApi').length], [outcome, requests], query);
  }
});
