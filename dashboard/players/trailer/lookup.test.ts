/*
 * Runs the trailer lookup against a pretended host and checks what it leaves behind. A test sets
 * the host's answers, starts a lookup and compares the requests the host received, the stored
 * verdict and the diagnostics lines. The verdict cache and the record of requests outlive a test,
 * so the tests use different app ids and empty the record where older requests would disturb the
 * count.
 */
import '../testing.ts';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { answers, takeCalls } from '../../../tests/made-up-host.ts';
import { GAMES } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { liveTrailerCache, setTrailerVerdict, ytEntry } from '../../core/stores/trailers.ts';
import { gameOf } from '../../core/testing.ts';
import { handClock, video, watchLog } from '../testing.ts';
import { enrichNewGames, ensureLiveTrailer } from './lookup.ts';
import { healCachedYtTrailers, trailerSource, trailerSteamSettled } from './sources.ts';

const resolve = (game: LibraryGame) => new Promise(done => ensureLiveTrailer(game, (_, found) => done(found)));
/**
 * Drops the time stamp, which differs from run to run. Without a stored verdict `at` is missing,
 * so the answer is undefined.
 */
const known = (appid: number) => {
  const { at, ...verdict } = liveTrailerCache[appid] ?? {};
  return at && verdict;
};

const HAS_ONE = { ok: true, trailer: { name: 'Launch', id: 5, hls: '', dash: 'd' }, route: 'getitems' };
const HAS_NONE = { ok: true, trailer: null, reads: ['getitems:empty', 'appdetails:empty'] };
const IS_BUSY = { ok: false, reason: 'http 429' };
const FIND = { src: 'youtube', id: 'v', name: 'Forge gameplay', channel: 'Forge Studio' };

test('only a real answer of Steam settles its question', async () => {
  const proof = 'Steam has no movies (proven by getitems:empty + appdetails:empty), YouTube fallback next';
  const failure = 'the Steam lookup itself failed (http 429), nothing settled';
  const steamVerdict = { src: 'steam', name: 'Launch', hls: '', dash: 'd', movieId: 5 };
  // From left to right: Steam's answer, the title of the one video found, the verdict to be
  // stored, the source, the log line. Both rows with 'A film' end without a trailer, but 'none' is
  // stored only where Steam really answered.
  const cases = [
    [HAS_ONE, 'Forge gameplay', steamVerdict, 'steam', 'Steam has a trailer (via getitems)'],
    [HAS_NONE, 'Forge gameplay', { ...FIND, steamChecked: true }, 'youtube', proof],
    [HAS_NONE, 'A film', { src: 'none' }, 'none', proof],
    [IS_BUSY, 'Forge gameplay', FIND, 'youtube', failure],
    [IS_BUSY, 'A film', undefined, 'none', failure],
  ] as const;
  for (const [index, [steamSays, title, verdict, source, line]] of cases.entries()) {
    // The key is not an app id, so the verdict must land under `steamAppid`, which is 10 for the
    // first row.
    const game = gameOf('custom-a', { title: 'Forge', steamAppid: 10 + index });
    const log = watchLog();
    answers.fetchTrailer = () => steamSays;
    answers.searchYouTube = () => ({ ok: true, results: [video('v', title)] });
    const found = source !== 'none';
    // Two callers at once share the running resolution, so the host must see one request, not two.
    assert.deepEqual(await Promise.all([resolve(game), resolve(game)]), [found, found]);
    assert.deepEqual(takeCalls('fetchTrailer'), [{ appid: String(10 + index) }]);
    assert.deepEqual([known(10 + index), trailerSource(game)], [verdict, source]);
    assert.equal(log()[0], `live lookup for Forge: ${line}`);
    assert.equal(/passed none of the 1 candidates/.test(log()[1] ?? ''), !found);

    // With Steam's answer on record no second request is needed. After 'http 429' the question
    // stays open even if a video was found, so Steam is asked again.
    await resolve(game);
    assert.equal(takeCalls('fetchTrailer').length, steamSays.ok ? 0 : 1);
    assert.equal(trailerSteamSettled(game), steamSays.ok);
  }
});

test('a failed video search is no proof that there is no trailer', async () => {
  const game = gameOf('19', { title: 'Forge' });
  answers.fetchTrailer = () => HAS_NONE;
  answers.searchYouTube = () => ({ ok: false, error: 'YouTube returned 503' });
  // The caller hears false, yet nothing is stored: a stored 'none' would keep the next call from
  // searching.
  assert.deepEqual([await resolve(game), known(19)], [false, undefined]);
  answers.searchYouTube = () => ({ ok: true, results: [video('v', 'Forge gameplay')] });
  assert.equal(await resolve(game), true);

  // This error text counts as an empty result and not as a failure, so 'none' may be stored.
  answers.searchYouTube = () => ({ ok: false, error: 'No videos found for that search — try different words.' });
  assert.deepEqual([await resolve(gameOf('18')), known(18)], [false, { src: 'none' }]);
});

test('"no trailer" is asked again after a week, and a host that throws still releases the caller', async () => {
  // Exactly seven days old, so the verdict no longer settles the question and the lookup runs.
  liveTrailerCache[20] = { src: 'none', at: Date.now() - 7 * 24 * 3600 * 1000 };
  answers.fetchTrailer = answers.searchYouTube = () => Promise.reject(new Error('gone'));
  const log = watchLog();
  assert.equal(await resolve(gameOf('20')), false);
  assert.match(log()[0] ?? '', /\(the lookup itself threw\)/);
});

test('new games go to the host in one batch and are then looked up one by one', async () => {
  const { clock, pass, waiting } = handClock();
  takeCalls('fetchTrailer');
  // 'custom-b' has no app id and is left out. The lookup of 31 starts at once and that of 32 after
  // 150 ms; then the queue is empty and no timer remains.
  enrichNewGames([gameOf('31'), gameOf('custom-b'), gameOf('32')], clock);
  assert.deepEqual(takeCalls('trailerEnsure'), [{ appids: ['31', '32'] }]);
  await pass(149);
  assert.deepEqual(takeCalls('fetchTrailer'), [{ appid: '31' }]);
  await pass(1);
  assert.deepEqual([takeCalls('fetchTrailer'), waiting()], [[{ appid: '32' }], 0]);
});

test('healing removes the wrong finds of library games only', () => {
  const games = ['41', '42', '43'].map(key => gameOf(key, { title: 'Forge' }));
  // Game 43 stays out of the library, so its unfitting find must survive, while 42 loses its find
  // and 41 keeps a fitting one.
  GAMES.push(...games.slice(0, 2));
  for (const { key } of games) {
    setTrailerVerdict(key, { src: 'youtube', id: 'v', name: key === '41' ? 'Forge gameplay' : 'Other gameplay' });
  }
  // The second run has nothing left to remove and says so with false.
  assert.deepEqual([healCachedYtTrailers(), healCachedYtTrailers()], [true, false]);
  assert.deepEqual(
    games.map(game => [Boolean(ytEntry(game)), Boolean(known(Number(game.key)))].join()),
    ['true,true', 'false,false', 'true,true'],
  );
});
