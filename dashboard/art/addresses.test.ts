import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { GameOverrides, LibraryGame } from '../core/stores/model.ts';
import { overrides } from '../core/stores/overrides.ts';
import { gameOf } from '../core/testing.ts';
import { artPaintUrl, detailHeroCandidates } from './addresses.ts';
import {
  artApplyState,
  artSlotOf,
  countArtSources,
  steamAltArtForAppid,
  steamArtForAppid,
  steamArtPending,
  steamCoverUrl,
  steamFallbackArt,
  steamHeroUrl,
} from './mirror.ts';
import { stateOf } from './testing.ts';

const WEB = 'https://shop.example/own.jpg';
const SGDB = 'https://cdn2.steamgriddb.com/hero/a.png';

test('only a new address counts as a change, and a push leaves other games alone', () => {
  assert.equal(artApplyState(stateOf('1', { grid: { url: 'a', source: 'steam' } })), true);
  assert.equal(artApplyState(stateOf('1', { grid: 'a', logo: '' })), false);
  assert.equal(artApplyState(stateOf('2', { hero: { url: 'b', source: 'sgdb' } })), true);
  assert.equal(artApplyState(undefined), false);
  assert.equal(artSlotOf({ key: '1' }, 'grid')?.settled, true);
  assert.deepEqual(countArtSources(), { steam: 1, sgdb: 1, none: 0 });
  assert.equal(artApplyState(stateOf('1', {})), true);
});

test('a slot paints the pick, then an upload, then the resolver, then a foreign game its own address', () => {
  const cases: [Partial<LibraryGame>, GameOverrides, resolved: string, painted: string][] = [
    [{ appid: 7, heroUrl: 'data:x' }, { bg: 'new', hero: 'old' }, 'steam', 'new'],
    [{ appid: 7 }, { hero: 'old' }, 'steam', 'old'],
    [{ appid: 7, heroUrl: 'data:x' }, {}, 'steam', 'data:x'],
    [{ appid: 7, heroUrl: WEB }, {}, '', ''],
    [{ steamAppid: 7, heroUrl: WEB }, {}, '', ''],
    [{ heroUrl: WEB }, {}, '', WEB],
    [{ heroUrl: WEB }, {}, 'found', 'found'],
    [{ heroUrl: SGDB }, {}, '', ''],
  ];
  for (const [record, chosen, resolved, painted] of cases) {
    overrides.g = chosen;
    artApplyState(stateOf('g', { hero: resolved }));
    assert.equal(artPaintUrl(gameOf('g', record), 'hero'), painted, JSON.stringify([record, chosen, resolved]));
  }
});

test('the detail window falls back to the cover, and tries no picture twice', () => {
  const cases: [hero: string, expected: string[]][] = [
    ['wide', ['wide', 'tall']],
    ['tall', ['tall']],
    ['', ['tall']],
  ];
  for (const [hero, expected] of cases) {
    artApplyState(stateOf('3', { grid: 'tall', hero }));
    assert.deepEqual(detailHeroCandidates(gameOf('3')), expected);
  }
});

test('news and deals get pictures from Steam only, and learn when to wait for them', () => {
  const game = gameOf('4');
  assert.deepEqual([game, { appid: '4' }, gameOf('x'), {}].map(steamArtPending), [true, true, false, false]);
  assert.equal(steamAltArtForAppid(4), undefined);

  const byAppid = { 4: { grid: 'tall', hero: '', capsule: 'small', parent: 9, settled: true } };
  artApplyState({ ...stateOf('4', { grid: 'tall', hero: { url: SGDB, source: 'sgdb' } }), byAppid });
  assert.deepEqual([steamCoverUrl(game), steamHeroUrl(game), steamFallbackArt(game)], ['tall', '', '']);
  assert.equal(steamArtForAppid('4'), 'tall');
  assert.deepEqual(steamAltArtForAppid(4), { capsule: 'small', parent: 9 });
  assert.deepEqual([game, { appid: 4 }].map(steamArtPending), [false, false]);
});
