/*
 * Drives pinned games both ways: from mirror, overrides and players' answers into
 * pinDescriptorFor, and from a stored entry through pinApplyState to the addresses that Home and
 * the music player load. The tests share module state, so order counts: the wait in the first one
 * ends for good, and several tables pile one step on another. The made-up host is imported ahead
 * of the dashboard's modules because store.ts looks at desktop while it loads.
 */
import '../../../tests/made-up-host.ts';

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PinStoreEntry } from '../../../bridge/media.ts';
import { answers } from '../../../tests/made-up-host.ts';
import { MUSIC_FULL } from '../../core/stores/baked.ts';
import { overrides } from '../../core/stores/overrides.ts';
import { pinOrder } from '../../core/stores/pins.ts';
import { LIVE_YT_TRAILERS, TRAILER_META, TRAILERS } from '../../core/stores/trailers.ts';
import { gameOf } from '../../core/testing.ts';
import { players } from '../../players/api.ts';
import { currentMusic, currentTrailer } from '../editor/currents.ts';
import { artApplyState } from '../mirror.ts';
import { stateOf } from '../testing.ts';
import { homeArtUrl, musicPlayUrlFor, storedPreview } from './addresses.ts';
import { lastPlayedPreview, pinDescriptorFor } from './descriptor.ts';
import { pinApplyState, pinStoreInit, pinStoreWait } from './store.ts';

const game = gameOf('7');
const track = (previewUrl: string) => ({ trackName: 'Rain', artistName: 'Ilse', previewUrl });
/**
 * Offers one operation with a fixed answer. Offering it again replaces that answer, while the
 * other operations keep theirs.
 */
const playersSay = (operation: string, answer: unknown) => players.offer({ [operation]: () => answer } as never);

test("until the store has told what it holds, a pinned game's picture waits, and no other", async t => {
  artApplyState(stateOf('7', { grid: 'https://a/c.jpg' }));
  const shown = () => homeArtUrl(game, 'grid');
  let tell = (_: unknown) => {};
  answers.pinStoreGetState = () =>
    new Promise(resolve => {
      // Kept so that the test picks the moment at which the host answers.
      tell = resolve;
    });
  const starting = pinStoreInit();
  assert.equal(shown(), 'https://a/c.jpg');
  pinOrder.push('7');
  t.after(() => pinOrder.pop());
  assert.equal(shown(), '');
  // Even a failed answer ends the wait; otherwise the picture would stay blank for good. Nothing
  // is held, so the live address shows.
  tell({ ok: false });
  await starting;
  assert.deepEqual([shown(), pinStoreWait()], ['https://a/c.jpg', null]);
});

test('a trailer is wanted only once it is decided', () => {
  const wanted = () => pinDescriptorFor(game).trailer;
  playersSay('trailerSource', 'none');
  // Asks for the key itself: undecided means left out, which the store reads differently from
  // null.
  assert.equal('trailer' in pinDescriptorFor(game), false);
  playersSay('trailerSteamSettled', true);
  assert.equal(wanted(), null);

  playersSay('trailerSource', 'youtube');
  LIVE_YT_TRAILERS[7] = ['video', 'Reveal'];
  assert.deepEqual(wanted(), { source: 'youtube', id: 'video', name: 'Reveal' });

  playersSay('trailerSource', 'steam');
  // An empty stream address counts as undecided, not as no trailer.
  TRAILERS[7] = ['Launch', ''];
  assert.equal(wanted(), undefined);
  TRAILERS[7] = ['Launch', 'https://a/master.m3u8'];
  TRAILER_META[7] = { id: 12, dash: '' };
  assert.deepEqual(wanted(), { source: 'steam', movieId: 12, name: 'Launch', hls: 'https://a/master.m3u8' });
  assert.equal(currentTrailer(game).join(''), 'Launch — newest trailer from Steam, with YouTube as its fallback.');
});

test('each source of music stands above the one before, in the store and in the editor', () => {
  const none = 'no theme found for this game yet — pick one below.';
  const found = { kind: 'found', id: 'a', title: 'Theme', channel: '', at: 5 };
  // Nothing is undone between steps, so each new source must win over those already in place.
  // Undefined means undecided and null means none; the editor's line stays the same for searched
  // and played previews, which it does not name.
  const steps: [change: () => unknown, fingerprint: string | null | undefined, line: string][] = [
    [() => {}, undefined, none],
    [() => playersSay('musicAutoVerdict', { kind: 'none' }), undefined, none],
    [() => playersSay('searchedPreview', null), null, none],
    [() => playersSay('searchedPreview', track('s')), 'preview:s', none],
    [() => lastPlayedPreview.set('7', track('p')), 'preview:p', none],
    [() => playersSay('musicAutoVerdict', found), 'auto:a:5', 'Theme (full song via YouTube, automatic default).'],
    [
      () => Object.assign(MUSIC_FULL, { 7: ['c', 'Song', 'Band'] }),
      'curated:c',
      'Song — Band (full song via YouTube).',
    ],
    [
      () => Object.assign(overrides, { 7: { musicTrack: track('t') } }),
      'preview:t',
      'Rain — Ilse (your pick, 30-second preview).',
    ],
    [
      () => Object.assign(overrides[7] ?? {}, { musicYt: 'y' }),
      'pick:y',
      'Custom song — full song via YouTube (your pick).',
    ],
  ];
  for (const [change, fingerprint, line] of steps) {
    change();
    const { music } = pinDescriptorFor(game);
    assert.deepEqual(
      [music ? music.fingerprint : music, currentMusic(game).join('')],
      [fingerprint, line],
      String(change),
    );
  }
});

/**
 * One address serves for the pictures and the preview, so a single entry exercises both readers.
 */
function entryOf(url: string, complete = true): PinStoreEntry {
  const slot = { complete, url, state: complete ? 'complete' : 'pending' };
  const names = { trackName: 'Rain', artistName: 'Ilse' };
  const music = {
    kind: 'preview',
    fingerprint: `preview:${url}`,
    ...names,
    previewComplete: complete,
    state: slot.state,
  };
  return { key: 'a/b', art: { grid: slot, hero: slot, logo: slot }, trailer: null, music, bytes: 1 };
}

test('a stored copy is used only while it is whole, pinned, and taken from the address of today', () => {
  const pinned = gameOf('a/b');
  // Rows depend on order. The first takes grid.jpg from c.JPG?t=1, turn 0; the fourth finds the
  // same file taken from new.jpg, turn 1, hence "?1". The third never gets that far, as its held
  // address differs from the live one.
  const cases: [live: string, held: PinStoreEntry, isPinned: boolean, file: string | null][] = [
    ['https://a/c.JPG?t=1', entryOf('https://a/c.JPG?t=1'), true, 'grid.jpg'],
    ['https://a/c?as=.png', entryOf('https://a/c?as=.png'), true, 'grid.img'],
    ['https://a/new.jpg', entryOf('https://a/c.jpg'), true, null],
    ['https://a/new.jpg', entryOf('https://a/new.jpg'), true, 'grid.jpg?1'],
    ['https://a/c.jpg', entryOf('https://a/c.jpg', false), true, null],
    ['https://a/c.jpg', entryOf('https://a/c.jpg'), false, null],
  ];
  for (const [live, held, isPinned, file] of cases) {
    pinOrder.splice(0, 1, ...(isPinned ? ['a/b'] : []));
    artApplyState(stateOf('a/b', { grid: live }));
    pinApplyState({ games: { 'a/b': held } });
    const expected = file ? [`pinasset://pin/a%2Fb/${file}`, 'pinasset://pin/a%2Fb/preview.m4a'] : [live, live];
    assert.deepEqual([homeArtUrl(pinned, 'grid'), musicPlayUrlFor(pinned, track(live))], expected);
    assert.deepEqual(
      storedPreview(pinned),
      isPinned && held.music?.previewComplete ? track(held.art.grid.url) : undefined,
    );
  }
});

test('a state of the store counts as a change when an entry differs or has gone', () => {
  // Each state is compared with the last one that named games. The third names none and is
  // ignored, so the fourth is set against x, and the fifth differs by size alone, 0 against 1.
  const states = [
    { games: { a: entryOf('x') } },
    { games: { a: entryOf('x') } },
    {},
    { games: { a: entryOf('y') } },
    { games: {} },
  ];
  assert.deepEqual(
    states.map(state => pinApplyState(state as never)),
    [true, false, false, true, true],
  );
});
