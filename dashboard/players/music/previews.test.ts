/*
 * Plays previews through the whole music module in a made-up hall and reads the outcome from the
 * decks, the shown line and note, and the recorded search terms. Each test sets what the searches
 * answer, starts a game with `scheduleMusic` and moves the time on with `pass`, since fades,
 * searches and the watchdog all wait on the clock. `answers`, `overrides`, `settings` and `art`
 * are shared by the tests, so a change to one of them can reach the next test.
 */
import './testing.ts';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { answers } from '../../../tests/made-up-host.ts';
import { art } from '../../art/api.ts';
import { MUSIC_BAKED } from '../../core/stores/baked.ts';
import { ov, overrides } from '../../core/stores/overrides.ts';
import { settings } from '../../core/stores/settings.ts';
import { pretend } from '../../core/testing.ts';
import { musicHall, previewOf } from './testing.ts';

/** The video site has nothing, so the game gets a preview. */
function previewHall() {
  const hall = musicHall();
  answers.searchYouTube = () => ({ ok: false, error: 'No videos found for that.' });
  return hall;
}

/**
 * The tolerance is worth 40 ms of a fade-in: 0.15 × 40 / 1500 = 0.004.
 */
const near = (actual: number, expected: number) =>
  assert.ok(Math.abs(actual - expected) < 0.004, `${actual} is not about ${expected}`);

test('a preview fades in, follows volume, mute and ducking, and repeats across both decks at an even level', async () => {
  const { game, music, decks, shown, pass, waiting, log } = previewHall();
  const [first, second] = decks;
  music.scheduleMusic(game);
  // The first 1000 ms cover the waits before the preview starts; 760 of the 1500 ms of the fade-in
  // then give about half of 0.15.
  await pass(1000 + 760);
  assert.equal(shown.line, 'Main Theme (preview)');
  assert.ok(log().includes('auto-found for Forge: "Main Theme" by Nova (strict pass, score 50)'));
  near(first.volume, 0.075);
  // Nothing needs to be applied here, because the running fade reads the target volume at every
  // frame. Half volume ends at 0.0150, a tenth of the full 0.15, so the volume scale is not
  // linear.
  settings.musicVolume = 0.5;
  await pass(760);
  assert.equal(first.volume.toFixed(4), '0.0150');
  Object.assign(settings, { musicVolume: 1, musicMuted: true });
  // The fade has ended and no frame would pick up the change, so it has to be applied. Mute takes
  // the gain to 0 but leaves the deck playing.
  music.applyMusicVolume();
  assert.deepEqual([first.volume, first.paused], [0, false]);
  settings.musicMuted = false;
  // The ducking fade renders both outputs at each step, which also brings the unmuted volume back.
  // After 600 of 1200 ms the level is 0.5, so the deck stands at 0.075.
  music.setDucking(true);
  await pass(600);
  near(first.volume, 0.075);
  music.setDucking(false);
  await pass(1200);

  // Brings the clip within the last 2.05 s, where the next poll starts the crossfade. Eleven steps
  // of 200 ms cover that poll and the 2000 ms fade; the two shares add up to 1 throughout, hence
  // the steady 0.15.
  first.currentTime = 28;
  for (let step = 0; step < 11; step++) {
    await pass(200);
    near(first.volume + second.volume, 0.15);
  }
  assert.deepEqual([first.paused, second.paused, second.src, second.volume], [true, false, 'good', 0.15]);
  // A pause from outside leaves the clip meant to play, so the watchdog starts it again within its
  // 2000 ms.
  second.pause();
  await pass(2000);
  assert.equal(second.paused, false);

  music.stopMusic();
  await pass(800);
  assert.deepEqual([second.paused, second.volume, waiting()], [true, 0, 0]);
});

test('a dead preview is reloaded, refreshed and replaced, and the ladder always ends', async () => {
  let count = 0;
  // `later` answers every search after the first, with null for a failed one; `loads` lists the
  // addresses the deck was given. Each address is loaded twice before a search for a replacement.
  // The same dead address is not tried a third time, and in the last row, where every search finds
  // another dead one, the ladder stops after three replacements: 4 × 2 = 8 loads.
  const cases: [later: (term: string) => object[] | null, loads: string[]][] = [
    [() => [previewOf('fresh')], ['dead', 'dead', 'fresh']],
    [() => [previewOf('other', 'Overture')], ['dead', 'dead', 'other']],
    [() => [previewOf('dead')], ['dead', 'dead']],
    [() => null, ['dead', 'dead']],
    [() => [previewOf(`dead${++count}`)], ['dead', 'dead1', 'dead2', 'dead3'].flatMap(address => [address, address])],
  ];
  for (const [later, loads] of cases) {
    const { game, music, world, decks, terms, pass, waiting } = previewHall();
    world.itunes = term => (terms.length === 1 ? [previewOf('dead')] : later(term));
    music.scheduleMusic(game);
    await pass(10_000);
    assert.deepEqual(decks[0].loads, loads);
    assert.deepEqual(terms.slice(0, 2), ['Forge soundtrack', 'Main Theme Nova']);
    // Timers remain only if the last clip plays, for its crossfade poll and watchdog; after a
    // final error none may be left.
    assert.equal(waiting() > 0, !decks[0].error);
    assert.deepEqual(ov(game), {});
  }
});

test('a preview plays on after each loss of its sound device', async () => {
  const { game, music, decks, pass } = previewHall();
  const [deck] = decks;
  music.scheduleMusic(game);
  await pass(2000);
  for (const loads of [2, 3]) {
    // A position above 0 tells the error handler that the clip had been playing. Such an error
    // reloads the same address at once, and a second loss does so again, unlike a clip that never
    // started.
    deck.currentTime = 5;
    deck.dispatchEvent(new Event('error'));
    assert.deepEqual([deck.loads.length, deck.paused], [loads, false]);
    await pass(60_000);
  }
  assert.equal(deck.src, 'good');
});

test("the owner's preview gets a fresh address but never another song", async () => {
  const { game, music, world, shown, pass } = previewHall();
  overrides[game.key] = { musicTrack: previewOf('dead') };
  world.itunes = () => [previewOf('other', 'Overture')];
  music.scheduleMusic(game);
  await pass(5000);
  // A different song is refused even though its preview would play, and the stored pick keeps its
  // dead address. Once the search finds the same song, the fresh address is written into the pick
  // and the note is cleared.
  assert.deepEqual([shown.line, ov(game).musicTrack], ['no theme', previewOf('dead')]);
  assert.match(shown.note, /^That song's preview link stopped working/);

  world.itunes = () => [previewOf('fresh')];
  music.scheduleMusic(game);
  await pass(5000);
  assert.deepEqual([shown, ov(game).musicTrack], [{ line: 'Main Theme (preview)', note: '' }, previewOf('fresh')]);
});

test('a broken stored copy gives way to the same song from the network', async t => {
  pretend(art, { musicPlayUrlFor: () => 'dead copy' });
  t.after(() => pretend(art, { musicPlayUrlFor: () => '' }));
  const { game, music, decks, pass } = previewHall();
  music.scheduleMusic(game);
  await pass(5000);
  // The copy gets its one reload like any other address before the network's address takes over.
  assert.deepEqual(decks[0].loads, ['dead copy', 'dead copy', 'good']);
});

test('a game is searched once, and only an answer proves that it has no theme', async () => {
  // An empty list is an answer and is kept as null, the proof; a failed search leaves undefined.
  // Neither is searched again by the second `scheduleMusic`, so the count of terms stays at 1.
  for (const [found, proof] of [
    [[], null],
    [null, undefined],
  ] as const) {
    const { game, music, world, shown, terms, pass } = previewHall();
    world.itunes = () => found && [...found];
    for (const _ of [1, 2]) {
      music.scheduleMusic(game);
      await pass(2000);
      assert.deepEqual([shown.line, terms.length, music.searchedPreview(game)], ['no theme', 1, proof]);
    }
  }
});

test('when the search fails, the preview that is stored for the game plays', async t => {
  pretend(art, { storedPreview: () => previewOf('kept') });
  t.after(() => pretend(art, { storedPreview: () => undefined }));
  // The stored preview stands in only for a failed search. An empty answer outranks it, and
  // nothing is loaded.
  for (const [found, loads] of [
    [null, ['kept']],
    [[], []],
  ] as const) {
    const { game, music, world, decks, pass } = previewHall();
    world.itunes = () => found && [...found];
    music.scheduleMusic(game);
    await pass(2000);
    assert.deepEqual(decks[0].loads, loads);
  }
});

test('what ships for a game needs no search', async () => {
  const { game, music, decks, shown, terms, pass } = previewHall();
  // A shipped null means no theme and a shipped entry gives name, artist and address; both spare
  // the search.
  MUSIC_BAKED[game.key] = null;
  music.scheduleMusic(game);
  await pass(2000);
  assert.equal(shown.line, 'no theme');
  MUSIC_BAKED[game.key] = ['Anvil', 'Nova', 'shipped'];
  music.scheduleMusic(game);
  // No time has to pass here: the first turn's video search has already been settled, so the
  // second goes straight to its preview.
  assert.deepEqual([shown.line, decks[0].src, terms], ['Anvil (preview)', 'shipped', []]);
});
