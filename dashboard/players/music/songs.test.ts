/*
 * Plays whole scenes of a game's music on a made-up host: the search for its song, the one player
 * of the video site, the preview that stands in, and what silences them. Tests build a hall,
 * choose a game with `scheduleMusic` and move time on with `pass`. Readiness, playing, ending and
 * errors of the player arrive when a test sends them through `reports`; results are read from
 * `song`, `decks` and `shown`. `answers`, `overrides`, `settings` and `MUSIC_FULL` are shared
 * objects, which tests change after building their hall. The bare import comes first because
 * modules are evaluated in import order.
 */
import './testing.ts';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { answers, takeCalls } from '../../../tests/made-up-host.ts';
import { MUSIC_FULL } from '../../core/stores/baked.ts';
import { ov, overrides } from '../../core/stores/overrides.ts';
import { settings } from '../../core/stores/settings.ts';
import { gameOf } from '../../core/testing.ts';
import { video } from '../testing.ts';
import { YT_STATE } from '../youtube.ts';
import { musicHall, previewOf } from './testing.ts';

const DAY_MS = 24 * 3600 * 1000;

type Hall = ReturnType<typeof musicHall>;

/**
 * Brings a hall to a song at full volume. The order matters: 500 ms lead to the search and the
 * request for a song, `ready` loads it, the report of playing starts the fade-in, and 1500 ms
 * outlast that fade.
 */
async function playSong({ game, music, reports, pass }: Hall) {
  music.scheduleMusic(game);
  await pass(500);
  reports.ready();
  reports.state(YT_STATE.PLAYING);
  await pass(1500);
}

test('of sixty games only the last is searched, and its song starts muted and fades in', async () => {
  const { game, music, song, reports, shown, pass, waiting } = musicHall();
  // Each game is left at 499 ms, one short of the 500 after which a search is made. A wait that
  // outlived its game would show up as a second term in the list of calls below.
  for (let step = 0; step < 59; step++) {
    music.scheduleMusic(gameOf(`passed-${step}`));
    await pass(499);
  }
  music.scheduleMusic(game);
  await pass(500);
  reports.ready();
  assert.deepEqual(takeCalls('searchYouTube'), ['Forge Game Main Menu Theme Music']);
  assert.deepEqual([song.loads, song.isMuted, shown.line], [[{ videoId: 'auto' }], true, 'Forge Theme (fullauto)']);
  reports.state(YT_STATE.PLAYING);
  await pass(1500);
  assert.deepEqual([song.isMuted, song.volume], [false, 100]);
  settings.musicMuted = true;
  music.applyMusicVolume();
  assert.deepEqual([song.isMuted, song.volume], [true, 0]);
  // Volume 0 is the hard case for unmuting, because the player lifts any volume below 5. The level
  // has to be set again after the unmute, as `unMute` does through `ytFader.render`.
  Object.assign(settings, { musicMuted: false, musicVolume: 0 });
  music.applyMusicVolume();
  assert.deepEqual([song.isMuted, song.volume], [false, 0], 'although unmuting raises the volume');

  // The late error meets no active song, so it must not put up a note. The 800 ms let the fade-out
  // reach its end, where the video is stopped.
  music.stopMusic();
  reports.error(150);
  await pass(800);
  assert.deepEqual([song.state, shown.note, waiting()], [YT_STATE.CUED, '', 0]);
});

test('only an answer of the site is remembered, a song for a week and nothing for a day', async () => {
  // Each row holds the answer, how long its verdict is kept, and the health line. In the second
  // row "Theme", which is found when it stands alone, is not taken behind "Radio". "No videos
  // found." counts as an answer although `ok` is false; a 429 says nothing about the game, so
  // nothing of it is kept.
  const cases = [
    [{ ok: true, results: [video('auto', 'Theme')] }, 7 * DAY_MS, '1 found, 0 none'],
    [{ ok: true, results: [video('live', 'Radio', '', ''), video('auto', 'Theme')] }, DAY_MS, '0 found, 1 none'],
    [{ ok: false, error: 'No videos found.' }, DAY_MS, '0 found, 1 none'],
    [{ ok: false, error: 'YouTube returned 429' }, 0, '0 found, 0 none'],
  ] as const;
  for (const [answer, keptMs, health] of cases) {
    const { game, music, shown, pass } = musicHall();
    answers.searchYouTube = () => answer;
    music.scheduleMusic(game);
    await pass(1000);
    assert.equal(shown.line, keptMs > DAY_MS ? 'Theme (fullauto)' : 'Main Theme (preview)');

    // The second hall knows only what the first one wrote to storage, so the verdict's age is
    // judged from the stored record and not from memory. The record is read before that hall is
    // built, since arguments are evaluated first.
    const { verdicts, world } = musicHall({
      stored: { 'zolvarin-music-auto-v3': localStorage.getItem('zolvarin-music-auto-v3') },
    });
    // Tests both sides of the limit: a song kept for 604,800,000 ms still counts one millisecond
    // earlier, and is gone at the limit itself.
    world.date += keptMs - 1;
    assert.equal(verdicts.musicAutoHealth(), `auto YouTube defaults: ${health}`);
    world.date += 1;
    assert.equal(verdicts.musicAutoVerdict(game.key), null);
  }
});

test('a late answer is kept, and heard only where its game may still sound', async () => {
  // What happens while the search is still out, and the videos loaded once it answers. Choosing
  // the same game again must join the running search, as the count of one call below shows. The
  // other game has an empty title, which leaves it no title to build a search term from, so it
  // adds no call of its own.
  const cases: [meanwhile: (hall: Hall) => unknown, heard: string[]][] = [
    [({ game, music }) => music.scheduleMusic(game), ['auto']],
    [({ game }) => Object.assign(overrides, { [game.key]: { musicYt: 'picked' } }), ['picked']],
    [({ music }) => music.scheduleMusic(gameOf('other', { title: '' })), []],
    [({ music }) => music.stopMusic(), []],
    [({ world }) => Object.assign(world, { view: 'apps' }), []],
    [({ world }) => Object.assign(world, { isHidden: true }), []],
  ];
  for (const [meanwhile, heard] of cases) {
    const hall = musicHall();
    const { game, music, song, reports, verdicts, pass } = hall;
    // Taken before the next line replaces the function, so that the usual answer can be handed
    // over late through `release`.
    const answer = answers.searchYouTube?.();
    answers.searchYouTube = () => new Promise(resolve => Object.assign(answers, { release: resolve }));
    music.scheduleMusic(game);
    await pass(500);
    meanwhile(hall);
    await pass(600);
    answers.release?.(answer as never);
    await pass();
    reports.ready();
    assert.deepEqual(
      song.loads,
      heard.map(videoId => ({ videoId })),
      String(meanwhile),
    );
    // Holds for every row, also where nothing is heard: the answer is stored for the game even
    // when its turn is over.
    assert.deepEqual([takeCalls('searchYouTube').length, verdicts.musicAutoVerdict(game.key)?.kind], [1, 'found']);
  }
});

test('where the video site is blocked, only one game in some minutes waits for it', async () => {
  const { music, shown, pass } = musicHall();
  let fail = () => {};
  // `fail` ends the latest search only, since each new search replaces it. Until it is called the
  // search stays open, like a request that a blocked site never answers.
  answers.searchYouTube = () =>
    new Promise(resolve => {
      fail = () => resolve({ ok: false });
    });
  async function select(key: string, waitMs: number) {
    music.scheduleMusic(gameOf(key, { title: 'Forge' }));
    await pass(waitMs);
    return [shown.line, takeCalls('searchYouTube').length];
  }
  // The line shown and the number of new searches: a game that waits for the site, and one that
  // goes straight to its preview because a search failed shortly before.
  const [waits, plays] = [
    ['finding', 1],
    ['Main Theme (preview)', 0],
  ];
  assert.deepEqual(await select('first', 20_000), waits);
  fail();
  await pass();
  assert.deepEqual(await select('second', 500), plays);
  // Five minutes let one game try the site again, and its failure holds back the next one.
  // `retryFailedSearch` lifts that at once, without the wait.
  await pass(300_000);
  assert.deepEqual(await select('third', 500), waits);
  fail();
  await pass();
  assert.deepEqual(await select('fourth', 500), plays);
  music.retryFailedSearch();
  assert.deepEqual(await select('fifth', 500), waits);
});

test('a theme that could not be searched for is looked for again once there is a network', async () => {
  const { game, music, world, song, reports, shown, pass } = musicHall();
  const { searchYouTube } = answers;
  answers.searchYouTube = () => ({ ok: false, error: 'no network' });
  world.itunes = () => null;
  music.scheduleMusic(game);
  await pass(2000);
  assert.equal(shown.line, 'no theme');

  Object.assign(answers, { searchYouTube });
  // The second sign of a network must change nothing: no failed search is left to repeat, so the
  // song is not loaded twice.
  for (let signs = 0; signs < 2; signs++) {
    music.retryFailedSearch();
    await pass(1000);
    reports.ready();
  }
  assert.deepEqual([shown.line, song.loads.length], ['Forge Theme (fullauto)', 1]);
});

test("the owner's song that met no network plays once there is one", async () => {
  // A picked full song and a picked preview. For the preview, the refresh fails without a network,
  // which marks the search as failed; the note must then say that the song is out of reach, not
  // that its link is gone.
  const picks = [{ musicYt: 'picked', musicYtName: 'Anvil' }, { musicTrack: previewOf('dead') }];
  for (const pick of picks) {
    const { game, music, world, song, reports, decks, shown, pass } = musicHall();
    overrides[game.key] = pick;
    Object.assign(world, { hasApi: false, itunes: () => null });
    music.scheduleMusic(game);
    await pass(5000);
    assert.equal(shown.line, 'no theme');
    assert.doesNotMatch(shown.note, /stopped working/);

    Object.assign(world, { hasApi: true, itunes: () => [previewOf('fresh')] });
    music.retryFailedSearch();
    await pass(1000);
    reports.ready();
    // The full song needs no preview, so the deck stays empty. The picked preview loads no video
    // and gets the fresh address of the same song.
    assert.deepEqual([song.loads.length, decks[0].src], pick.musicYt ? [1, ''] : [0, 'fresh']);
  }
});

test('every way not to start ends in the preview, with its reason and in its time', async () => {
  type Case = [
    reason: string,
    afterMs: number,
    verdict: string | undefined,
    trouble: (reports: Hall['reports']) => unknown,
  ];
  // `afterMs` counts from the trouble to the failure. A buffering player fails at the first check,
  // after 6000 ms; a cued one gets another try of 4000 ms, which makes 10,000. A verdict stays
  // "found" when the player was at fault, and is dropped when the site has refused the video
  // itself.
  const cases: Case[] = [
    ['player never became ready', 8000, 'found', () => {}],
    ['player never reached PLAYING (BUFFERING)', 6000, 'found', reports => reports.ready()],
    [
      'player never reached PLAYING (CUED)',
      10_000,
      'found',
      reports => [reports.ready(), reports.state(YT_STATE.CUED)],
    ],
    // Only this one says something of the song.
    [
      'YouTube error 150 (embedding disabled for this video)',
      0,
      undefined,
      reports => [reports.ready(), reports.error(150)],
    ],
  ];
  for (const [reason, afterMs, verdict, trouble] of cases) {
    const { game, music, reports, decks, shown, verdicts, pass } = musicHall();
    music.scheduleMusic(game);
    await pass(500);
    trouble(reports);
    // Stops one millisecond short of the limit, where no note may stand yet. The 501 ms further
    // down cover that last millisecond and then the 500 in which the preview is found.
    await pass(Math.max(0, afterMs - 1));
    assert.equal(shown.note === '', afterMs > 0);
    await pass(501);
    const note = `Full song couldn't start in this app (${reason}), playing the 30s preview instead, looped with crossfades.`;
    assert.deepEqual([shown.note, decks[0].src, verdicts.musicAutoVerdict(game.key)?.kind], [note, 'good', verdict]);
  }
});

test('the note promises no preview when none is found, or none will play', async () => {
  // With the dead address, the refresh and the new search both return the one that has just
  // failed. It is not tried again, so the game ends without a preview.
  for (const found of [[], [previewOf('dead')]]) {
    const { game, music, world, shown, pass } = musicHall();
    Object.assign(world, { hasApi: false, itunes: () => found });
    music.scheduleMusic(game);
    await pass(10_000);
    assert.equal(shown.line, 'no theme');
    assert.match(shown.note, /^Full song couldn't start .*, and no 30s preview is available for this game\.$/);
  }
});

test("the owner's song is never replaced, even when its own preview is dead too", async () => {
  // A song of the same name by "Stranger" is not accepted, so nothing loads. The dead one loads
  // twice, first play and one reload; the refresh then finds the same dead address, and the
  // owner's pick rules out another song.
  const cases = [
    [previewOf('good', 'Anvil', 'Stranger'), [], /no preview of it could be found/],
    [previewOf('good', 'Anvil', 'YouTube'), ['good'], /\(YouTube API did not load\), so its 30s preview is playing/],
    [previewOf('dead', 'Anvil', 'YouTube'), ['dead', 'dead'], /^That song's preview link stopped working/],
  ] as const;
  for (const [found, loads, note] of cases) {
    const { game, music, world, decks, shown, pass } = musicHall();
    overrides[game.key] = { musicYt: 'picked', musicYtName: 'Anvil' };
    Object.assign(world, { hasApi: false, itunes: () => [found] });
    music.scheduleMusic(game);
    await pass(5000);
    assert.deepEqual([decks[0].loads, ov(game).musicYt], [loads, 'picked']);
    assert.match(shown.note, note);
  }
});

test('one player serves all songs: the latest request wins, and an old stop does not end a new song', async () => {
  const { game, music, song, reports, pass } = musicHall();
  const other = gameOf('other');
  Object.assign(overrides, { [game.key]: { musicYt: 'first' }, other: { musicYt: 'second' } });
  // Both songs are asked for before the player is ready. Only the latest request is kept, so
  // "first" is not loaded in this round.
  for (const chosen of [game, other]) {
    music.scheduleMusic(chosen);
    await pass(100);
  }
  reports.ready();
  reports.state(YT_STATE.PLAYING);
  await pass(1500);
  // Changes songs while one plays. The stop of the old song may still be fading when the new one
  // claims the player, and must not stop the video at its end; 10,000 ms give it time to do harm.
  music.scheduleMusic(game);
  await pass(100);
  reports.state(YT_STATE.PLAYING);
  await pass(10_000);
  assert.deepEqual(song.loads, [{ videoId: 'second' }, { videoId: 'first' }]);
  assert.deepEqual([song.players, song.state, song.volume], [1, YT_STATE.PLAYING, 100]);
});

test('a song whose sound device goes is started once more, and counts as failed when that does not hold', async () => {
  const hall = musicHall();
  const { song, reports, shown, pass } = hall;
  await playSong(hall);
  const loseDevice = async () => {
    reports.error(5);
    await pass(2000);
  };
  // The first error finds no earlier restart. The second comes 63,500 ms after the first (2000
  // pause, 1500 fade, 60,000 playing), long enough for the restart to have held.
  for (const starts of [2, 3]) {
    await pass(60_000);
    await loseDevice();
    reports.state(YT_STATE.PLAYING);
    await pass(1500);
    assert.deepEqual([song.loads.length, song.volume, shown.note], [starts, 100, '']);
  }
  // Only 3500 ms after the last restart, so this one did not hold and the song fails instead of
  // starting over and over.
  await loseDevice();
  assert.match(shown.note, /^Full song couldn't start in this app \(YouTube error 5 /);

  const stopped = musicHall();
  await playSong(stopped);
  // The stop falls into the 2000 ms pause before the restart, and has to cancel it.
  stopped.reports.error(5);
  stopped.music.stopMusic();
  await stopped.pass(5000);
  assert.equal(stopped.song.loads.length, 1, 'nothing starts again once the music has stopped');
});

test('a player that never got ready gives way to a new one, but not while it may still come', async () => {
  const { game, music, song, reports, pass } = musicHall();
  overrides[game.key] = { musicYt: 'picked' };
  // The second request comes 7999 ms after the player was built and keeps it. The third comes at
  // 15,999 ms, past the limit of 8000, and builds the second player, which loads the song once.
  for (const waitMs of [7999, 8000, 0]) {
    music.scheduleMusic(game);
    await pass(waitMs);
  }
  reports.ready();
  assert.deepEqual([song.players, song.loads], [2, [{ videoId: 'picked' }]]);
});

test('a song fades back to its start every time, also when it ends during the fade', async () => {
  const hall = musicHall();
  const { game, song, reports, pass } = hall;
  MUSIC_FULL[game.key] = ['album', 'Anvil', 'Nova', 600, 840];
  await playSong(hall);
  assert.deepEqual(song.loads, [{ videoId: 'album', startSeconds: 600 }]);
  for (const endsEarly of [true, false]) {
    // 1.9 seconds before the segment's end at 840, close enough for the poll to start the
    // fade-out. An end reported during that fade must not start another one.
    song.time = 838.1;
    await pass(1250);
    assert.ok(song.volume > 30 && song.volume < 60, `volume ${song.volume}`);
    if (endsEarly) reports.state(YT_STATE.ENDED);
    await pass(1000);
    reports.state(YT_STATE.PLAYING);
    await pass(2000);
    assert.deepEqual([song.time, song.volume], [600, 100]);
  }
  // Far from the end no fade is running, so the report of the end itself brings the song back,
  // after a short fade of 150 ms. It returns to 600, the start of the segment, not to 0.
  song.time = 700;
  reports.state(YT_STATE.ENDED);
  await pass(160);
  assert.equal(song.time, 600);
});

test('nothing sounds before the first press, with the switch off, or on a silent view unless forced', async () => {
  const { game, music, world, decks, shown, pass } = musicHall({ isPressed: false });
  overrides[game.key] = { musicTrack: previewOf('good') };
  const soundsAfter = async (step: () => unknown) => {
    step();
    await pass(2000);
    return !decks[0].paused;
  };
  // Forcing helps against a silent view only, not against the missing press or the switch. The
  // line is shown all the same.
  assert.equal(await soundsAfter(() => music.scheduleMusic(game, true)), false);
  assert.equal(shown.line, 'Main Theme (preview)');
  assert.equal(await soundsAfter(music.unlockAudio), true);
  settings.hoverMusic = false;
  assert.equal(await soundsAfter(() => music.scheduleMusic(game, true)), false);
  settings.hoverMusic = true;
  world.view = 'library';
  assert.equal(await soundsAfter(() => music.scheduleMusic(game)), false);
  assert.equal(await soundsAfter(() => music.scheduleMusic(game, true)), true);
});

test('a hidden window is silent without waiting for frames, and only Home resumes', async () => {
  for (const view of ['home', 'library'] as const) {
    const hall = musicHall();
    const { game, music, world, song, pass } = hall;
    await playSong(hall);
    Object.assign(world, { view, isHidden: true });
    music.stopForHide();
    // Checked without any `pass`: the fade must be skipped, as a hidden window cannot be relied on
    // for frames.
    assert.deepEqual([song.volume, song.state], [0, YT_STATE.CUED]);
    music.scheduleMusic(game);
    await pass(1000);
    assert.equal(song.loads.length, 1);
    world.isHidden = false;
    music.resumeMusicAfterHide();
    await pass();
    assert.equal(song.loads.length, view === 'home' ? 2 : 1);
  }
});

test('under a long screensaver the music rests, and comes back when the user does', async () => {
  const QUARTER_MS = 15 * 60_000;
  const hall = musicHall();
  const { game, music, world, song, reports, pass } = hall;
  await playSong(hall);
  // A song that was loaded anew waits in buffering for its report of playing; one that rests stays
  // cued and gets none. The helper itself takes 2000 ms, which carries the first call past the
  // quarter hour.
  const plays = async () => {
    await pass(500);
    if (song.state === YT_STATE.BUFFERING) reports.state(YT_STATE.PLAYING);
    await pass(1500);
    return song.state === YT_STATE.PLAYING && song.volume === 100;
  };
  music.followScreensaver(true);
  await pass(QUARTER_MS - 1);
  assert.equal(await plays(), false);
  assert.deepEqual([song.volume, song.state], [0, YT_STATE.CUED]);
  music.followHome(game);
  assert.equal(await plays(), false, 'what changes on Home meanwhile is silent');

  // The controller of a game in front of the hub ends the screensaver, and its window hides the hub for a while.
  world.isAway = true;
  // The screensaver is over but the user is still away, so the music goes on resting, also through
  // the hiding and showing of the window. It wakes when `wakeMusic` is called with the user back.
  music.followScreensaver(false);
  assert.equal(await plays(), false);
  world.isHidden = true;
  music.stopForHide();
  world.isHidden = false;
  music.resumeMusicAfterHide();
  assert.equal(await plays(), false);
  world.isAway = false;
  music.wakeMusic();
  assert.equal(await plays(), true);

  const loads = song.loads.length;
  music.followScreensaver(true);
  await pass(QUARTER_MS - 1);
  // Ends at 899,999 ms, one before the rest is due. The quarter hour that follows shows that the
  // wait was cancelled, and the unchanged count of loads that the song never stopped.
  music.followScreensaver(false);
  await pass(QUARTER_MS);
  assert.deepEqual([await plays(), song.loads.length], [true, loads], 'a short one changes nothing');
});
