/*
 * Drives the trailer player with a hand-moved clock and players that report only what a test tells
 * them to. `homeWith` builds one game with its known sources and records the opened players, the
 * painted box and the sound. A test then loads the trailer, lets time pass or sends player events,
 * and compares which sources were opened, how many players are still alive and what the box says.
 * Verdicts, picks, host answers and pretended functions are shared by the whole file, so
 * `homeWith` sets them anew and takes a fresh app id.
 */
import '../testing.ts';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { answers, takeCalls } from '../../../tests/made-up-host.ts';
import { art } from '../../art/api.ts';
import { overrides } from '../../core/stores/overrides.ts';
import { LIVE_YT_TRAILERS, liveTrailerCache, setTrailerVerdict } from '../../core/stores/trailers.ts';
import { gameOf, pretend } from '../../core/testing.ts';
import { home } from '../../home/api.ts';
import { handClock, video, watchLog } from '../testing.ts';
import type { FrameEvents, OpenPlayer } from './frame-player.ts';
import { createTrailerPlayer } from './player.ts';
import type { BoxView } from './screen.ts';

const STREAM = 'https://video.example/master.m3u8';
const COULD_NOT_START = "Trailer couldn't start in this app.";
/**
 * Counted up for every game, so that a verdict stored by an earlier test cannot settle the
 * question of a later one.
 */
let lastAppid = 100;

/** A new game on Home, with what is known about its trailers, and players that do only what the test says. */
function homeWith(...known: ('steam' | 'youtube' | 'pick')[]) {
  const game = gameOf(String(++lastAppid), { title: 'Forge' });
  if (known.includes('steam')) setTrailerVerdict(game.key, { src: 'steam', name: 'Launch', hls: STREAM, movieId: 5 });
  // Goes into the finds of this run and not into the stored verdicts, so a game can have a Steam
  // trailer and a video at the same time.
  if (known.includes('youtube')) LIVE_YT_TRAILERS[game.key] = ['found', 'Reveal'];
  if (known.includes('pick')) overrides[game.key] = { trailerYt: 'picked' };
  pretend(home, { hubGame: () => game });
  pretend(art, { pinEntry: () => undefined });
  // By default Steam answers that it has no trailer and the search is empty, which together prove
  // 'none'. Tests that need something else replace these after calling `homeWith`.
  answers.fetchTrailer = () => ({ ok: true, trailer: null });
  answers.searchYouTube = () => ({ ok: true, results: [] });

  const { clock, pass, waiting } = handClock();
  const opened: { source: string; events: FrameEvents; signal: AbortSignal }[] = [];
  const box = {} as BoxView;
  const film = { starts: 0 };
  const sound = { isMuted: true, gain: 1, isDucking: false, slider: 0.25 };
  const open: OpenPlayer = (source, _, events, signal) => {
    opened.push({ source, events, signal });
    // Reports the player as built at once, so the start limit runs from the moment of opening.
    events.built({
      // Unmuting lifts a gain of 0 to 0.05, so the volume has to be set after unmuting, not
      // before. A gain of 0.25 stays as it is.
      setMuted: isMuted => Object.assign(sound, { isMuted }, !isMuted && { gain: Math.max(sound.gain, 0.05) }),
      setVolume: gain => Object.assign(sound, { gain }),
      // Derived from the painted box: the film counts as playing once the spinner is gone.
      isPlaying: () => !box.isStarting,
      play: () => film.starts++,
      stallLine: () => `${source} stalled`,
    });
  };
  const player = createTrailerPlayer({
    clock,
    open: { hls: open, yt: open },
    view: () => 'home',
    paint: view => Object.assign(box, view),
    updateWatchBtn() {},
    volume: () => sound.slider,
    setDucking: isDucking => Object.assign(sound, { isDucking }),
  });
  const last = () => opened.at(-1)?.events ?? assert.fail('No player was opened.');
  const sources = () => opened.map(({ source }) => source);
  // A player counts as alive until its signal is aborted, which is how the screen ends it.
  const alive = () => opened.filter(({ signal }) => !signal.aborted).length;
  return { game, player, box, film, sound, pass, waiting, opened, last, sources, alive, log: watchLog() };
}

test('racing through sixty games builds one player, 400 ms after the last', async () => {
  const { game, player, pass, sources, alive, waiting } = homeWith('steam');
  // Every new selection cancels the timer of the one before, so 60 waits of 399 ms open nothing.
  // The last one needs just 1 ms more.
  for (let step = 0; step < 60; step++) {
    player.scheduleTrailer(game);
    await pass(399);
  }
  assert.deepEqual(sources(), []);
  await pass(1);
  assert.deepEqual(sources(), [STREAM]);
  // Stopping must also cancel a load that is still waiting for its 400 ms, or a player would open
  // after the stop.
  player.scheduleTrailer(game);
  player.stopTrailer();
  assert.deepEqual([alive(), waiting()], [0, 0]);
});

test('with players that never start, every ladder ends at rest with Retry', async () => {
  const refused = "YouTube would not play this game's trailer inside the app.";
  // Known sources, sources opened in order, final status. The owner's pick stands alone: when it
  // fails, the known Steam trailer is not tried.
  const cases = [
    [['steam'], [STREAM], COULD_NOT_START],
    [['steam', 'youtube'], [STREAM, 'found'], refused],
    [['youtube'], ['found'], COULD_NOT_START],
    [['pick', 'steam'], ['picked'], "Your custom trailer couldn't start in this app."],
    [[], [], 'No trailer found for this game yet.'],
  ] as const;
  for (const [known, started, status] of cases) {
    const { game, player, box, pass, sources, waiting } = homeWith(...known);
    player.loadTrailer(game);
    // Enough for the longest ladder: 12,000 ms for the stream and then 8,000 ms for the embed.
    await pass(20_000);
    assert.deepEqual([sources(), box.status, box.offersRetry, box.isStarting], [started, status, true, false]);
    assert.equal(waiting(), 0);
  }
});

test('a trailer that met no network plays once there is one, and "none" is not asked again', async () => {
  const { game, player, box, pass, last, sources } = homeWith();
  // Both questions fail, so no verdict is stored and the box offers Retry. That is what lets
  // `retryFailed` load again.
  answers.fetchTrailer = answers.searchYouTube = () => ({ ok: false, error: 'no network' });
  player.loadTrailer(game);
  await pass();
  assert.match(box.status, /^Couldn't check/);
  answers.fetchTrailer = () => ({ ok: true, trailer: { name: 'Launch', hls: STREAM } });
  player.retryFailed();
  await pass();
  last().playing();
  // The film plays and Retry is gone, so this call must not open a second player.
  player.retryFailed();
  assert.deepEqual(sources(), [STREAM]);

  // This also puts back the default answers, so 'none' is proven here. Retry is on offer, but
  // `retryFailed` leaves a proven answer alone.
  const other = homeWith();
  other.player.loadTrailer(other.game);
  await other.pass();
  takeCalls('fetchTrailer');
  other.player.retryFailed();
  await other.pass();
  assert.deepEqual([other.box.status, takeCalls('fetchTrailer')], ['No trailer found for this game yet.', []]);
});

test('a stream that reports its failure twice falls back once, to what the search finds', async () => {
  const { game, player, box, pass, last, sources, alive } = homeWith('steam');
  answers.searchYouTube = () => ({ ok: true, results: [video('fresh', 'Forge gameplay')] });
  player.loadTrailer(game);
  last().failed('video error', 'damaged');
  // The first report has already started the search. The second must neither start another one nor
  // end the play that the box still speaks of.
  last().failed('fatal error', 'damaged');
  assert.equal(box.status, "Checking YouTube for this game's trailer…");
  await pass();
  // A damaged stream is not late, so it is ended when the embed starts and one player remains.
  assert.deepEqual([sources(), alive()], [[STREAM, 'fresh'], 1]);
  assert.deepEqual([box.name, box.status, box.offersRetry], ['Forge gameplay', '', false]);
});

test('the verdict that Steam has a trailer outlives a failed play, unless Steam no longer has it', async () => {
  // The first row reports nothing and leaves the failure to the start limit. Only 'gone' removes
  // the Steam verdict, and the video found is then stored in its place; otherwise it serves for
  // this run alone.
  const cases = [
    [() => {}, 'steam'],
    [(events: FrameEvents) => events.failed('http 503', 'damaged'), 'steam'],
    [(events: FrameEvents) => events.failed('http 404', 'gone'), 'youtube'],
  ] as const;
  for (const [fail, source] of cases) {
    const { game, player, pass, last, sources } = homeWith('steam');
    answers.searchYouTube = () => ({ ok: true, results: [video('fresh', 'Forge gameplay')] });
    player.loadTrailer(game);
    fail(last());
    // The silent stream needs the full 12,000 ms before its fallback is opened.
    await pass(12_000);
    assert.deepEqual(sources(), [STREAM, 'fresh']);
    assert.equal(liveTrailerCache[game.key]?.src, source, String(fail));
  }
});

test('the watchdog of a failed embed keeps still while Steam is asked', async () => {
  const { game, player, box, pass, last, sources } = homeWith('youtube');
  // Steam's first answer is a failure, so the question stays open and can be asked again once the
  // embed has failed.
  answers.fetchTrailer = () => ({ ok: false });
  player.loadTrailer(game);
  await pass();
  let answer = (_: unknown) => {};
  answers.fetchTrailer = () =>
    new Promise(resolve => {
      answer = resolve;
    });
  last().failed('error 150', 'damaged');
  // Longer than the embed's limit of 8,000 ms. Had the failure not stopped its watchdog, a second
  // failure would be handled while Steam is still being asked.
  await pass(9000);
  assert.equal(box.status, "Checking Steam for this game's trailer…");
  answer({ ok: true, trailer: { hls: STREAM } });
  await pass();
  assert.deepEqual(sources(), ['found', STREAM]);
});

test('a late start takes Retry away', async () => {
  const { game, player, box, pass, last } = homeWith('steam');
  player.loadTrailer(game);
  await pass(11_999);
  assert.equal(box.offersRetry, false);
  await pass(1);
  assert.equal(box.offersRetry, true);
  // A player that missed its limit is kept as late, so its events still count and clear the
  // message.
  last().playing();
  assert.deepEqual([box.offersRetry, box.status], [false, '']);
});

test('a stream that is only late still plays, unless another source was quicker', async () => {
  const cases: [happens: (stream: FrameEvents, embed: FrameEvents) => void, shown: string, alive: number][] = [
    [stream => stream.playing(), 'Launch', 1],
    [(_, embed) => embed.playing(), 'Reveal', 1],
    [stream => stream.failed('http 404', 'gone'), 'Reveal', 1],
  ];
  for (const [happens, shown, expected] of cases) {
    const { game, player, box, pass, opened, alive } = homeWith('steam', 'youtube');
    player.loadTrailer(game);
    await pass(12_000);
    const [stream = assert.fail(), embed = assert.fail()] = opened.map(({ events }) => events);
    // The stream has passed its limit but is kept beside the embed. The box already speaks of the
    // embed, the last one opened.
    assert.deepEqual([box.name, box.isStarting, alive()], ['Reveal', true, 2]);
    // Whichever plays first ends the other. In the third row the late stream fails for good, so it
    // is dropped without a second fallback and the embed goes on starting.
    happens(stream, embed);
    assert.deepEqual([box.name, alive()], [shown, expected]);
  }
});

test('only a stored copy of the same film plays, and only its own failure is reported', () => {
  // Movie id of the stored copy, kind of trouble, expected reports. The game's own trailer has id
  // 5, so copy 6 is another film: the stream is opened instead, and its failure says nothing about
  // the copy. An 'unclear' failure is no proof of a bad copy either.
  const cases = [
    [5, 'damaged', 1],
    [5, 'gone', 1],
    [5, 'unclear', 0],
    [6, 'damaged', 0],
  ] as const;
  for (const [movieId, trouble, expectedReports] of cases) {
    const { game, player, last, sources } = homeWith('steam', 'youtube');
    const trailer = { complete: true, source: 'steam', hls: STREAM, movieId };
    let reports = 0;
    pretend(art, { pinEntry: () => ({ trailer }) as never, pinStoreReportSuspect: () => reports++ });
    player.loadTrailer(game);
    last().failed('broken', trouble);
    assert.deepEqual(sources(), [movieId === 5 ? `pinasset://pin/${game.key}/trailer.m3u8` : STREAM, 'found']);
    assert.equal(reports, expectedReports);
  }
});

test('a trailer waits until it is known whether a copy is stored', async () => {
  const { game, player, pass, sources } = homeWith('steam');
  let tell = () => {};
  const wait = new Promise<void>(resolve => {
    tell = resolve;
  });
  pretend(art, { pinStoreWait: () => wait });
  player.loadTrailer(game);
  // The second load aborts the signal of the first, so after the wait only one of them goes on.
  player.loadTrailer(game);
  await pass(20_000);
  assert.deepEqual(sources(), []);
  const trailer = { complete: true, source: 'steam', hls: STREAM, movieId: 5 };
  // Has to be in place before `tell`, because the load starts over after the wait and asks both
  // questions again.
  pretend(art, { pinStoreWait: () => null, pinEntry: () => ({ trailer }) as never });
  tell();
  await pass();
  assert.deepEqual(sources(), [`pinasset://pin/${game.key}/trailer.m3u8`]);
});

test('a trailer without an HLS address is never opened', () => {
  const { game, player, sources, log } = homeWith('youtube');
  // The verdict has only a DASH address and no name, so the log falls back to "Official Trailer"
  // and the known video is opened at once.
  setTrailerVerdict(game.key, { src: 'steam', dash: 'manifest.mpd' });
  player.loadTrailer(game);
  assert.deepEqual(sources(), ['found']);
  assert.ok(log().includes('Steam trailer for Forge: "Official Trailer", NO HLS rendition (dash_h264 only)'));
});

test('Retry asks Steam again, and a lookup that two loads wait for starts one player', async () => {
  const { game, player, box, pass, sources } = homeWith();
  answers.fetchTrailer = () => ({ ok: false });
  player.loadTrailer(game);
  await pass();
  assert.equal(box.status, "Couldn't check for this game's trailer. Use Retry to try again.");
  // A fresh 'none' would settle the question without a request. `retry` has to forget it first, or
  // Steam would not be asked.
  setTrailerVerdict(game.key, { src: 'none' });
  takeCalls('fetchTrailer');
  answers.fetchTrailer = () => ({ ok: true, trailer: { hls: STREAM } });
  player.retry();
  // Both loads wait for the same lookup, hence one request. The first load's signal is aborted by
  // the second, so its callback opens nothing.
  player.retry();
  await pass();
  assert.deepEqual([sources(), takeCalls('fetchTrailer').length], [[STREAM], 1]);
});

test('at volume 0 an unmuted trailer is silent, although unmuting raises the volume', () => {
  const { game, player, sound, last } = homeWith('pick');
  sound.slider = 0;
  player.loadTrailer(game);
  player.toggleMute();
  last().playing();
  assert.deepEqual([sound.isMuted, sound.gain], [false, 0]);
  // Muting leaves the gain at 0, and unmuting lifts it to 0.05. Only the volume set right
  // afterwards brings it back to 0.
  player.toggleMute();
  player.toggleMute();
  assert.deepEqual([sound.isMuted, sound.gain], [false, 0]);
});

test('the music is ducked only while the trailer can be heard', () => {
  const { game, player, box, sound, last } = homeWith('pick');
  player.loadTrailer(game);
  // The wish for sound is remembered while the film is still starting, but nothing can be heard
  // yet, so the music stays as loud as it was.
  player.toggleMute();
  assert.equal(sound.isDucking, false);
  // The steps build on each other: the sound stays on from the toggle above until the fourth step
  // mutes it.
  const steps: [step: () => void, isDucking: boolean][] = [
    [() => last().playing(), true],
    [() => last().paused(), false],
    [() => last().playing(), true],
    [player.toggleMute, false],
    [player.toggleMute, true],
    [() => last().ended(), false],
  ];
  for (const [step, isDucking] of steps) {
    step();
    assert.equal(sound.isDucking, isDucking, String(step));
  }
  assert.deepEqual([sound.isMuted, sound.gain], [false, 0.25]);
  assert.match(box.status, /^Trailer finished/);
  last().playing();
  // A new selection takes the wish for sound back and stops the ducking, but the box stays in
  // place with its spinner.
  player.scheduleTrailer(game);
  assert.deepEqual([sound.isDucking, box.trailerUnmuted, box.isShown, box.isStarting], [false, false, true, true]);
});

test('a film that has ended starts anew for whoever unmutes it, enlarges it or comes back', async () => {
  const { game, player, film, sound, last } = homeWith('steam');
  player.loadTrailer(game);
  last().playing();
  const startsAfter = (act: () => void) => {
    const before = film.starts;
    act();
    return film.starts - before;
  };
  // The two toggles cancel each other out, so the film is muted again before it ends.
  for (const act of [player.toggleMute, player.toggleMute, player.playAgain, player.greet]) {
    assert.equal(startsAfter(act), 0, 'it plays');
  }
  last().ended();
  // The end is forgotten only when the player reports that it plays. Until then `playAgain`,
  // unmuting and `greet` each start the film once more.
  assert.equal(startsAfter(player.playAgain), 1);
  assert.deepEqual([startsAfter(player.toggleMute), sound.isMuted], [1, false]);
  // Coming back starts the film as well, but mutes it first, although it was unmuted just before.
  assert.deepEqual([startsAfter(player.greet), sound.isMuted], [1, true]);
  last().playing();
  assert.equal(startsAfter(player.greet), 0);
});
