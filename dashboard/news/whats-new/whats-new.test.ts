/*
 * Checks the choice of games, the timing of a sweep, the stored feed and the pictures of cards,
 * with mocked clocks, storage and images. The tests share the module state of the page: `GAMES`,
 * `wnState` and `wnCardPainted` keep what an earlier test left in them, and the stored feed is
 * read only once in a run. Stories and keys therefore have to differ between tests, and the
 * library and storage must be filled before `wnHydrateFeed` runs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { art } from '../../art/api.ts';
import { GAMES } from '../../core/stores/library.ts';
import { writeText } from '../../core/stores/storage.ts';
import { gameOf, pretend } from '../../core/testing.ts';
import { itemOf, PretendImage, pass, pretendImage } from '../testing.ts';
import { wireNewsCardImg } from './card-picture.ts';
import { createFailureMemory } from './failures.ts';
import { wnCardPainted, wnMerge, wnState } from './feed.ts';
import { gatherNews, wnGamesPriority } from './gather.ts';
import { WN_FEED_KEY, wnHydrateFeed, wnPersistFeed } from './store.ts';

/**
 * Hours grow with the app id, so game 300 is the most played; only game 5 is installed. From game
 * 102 on the hours have a thousands comma, which the sorting must cope with.
 */
const library = Array.from({ length: 300 }, (_, index) =>
  gameOf(index + 1, { hours: `${(index * 10).toLocaleString('en-US')} hrs`, installed: index === 4 }),
);

test('a sweep asks 48 games: installed ones, then the most played, each Steam app once', () => {
  // The twin stands for app 300 and is installed, so it goes to the head and takes that app: the
  // tail starts at 299. The installed game with app id 0 is left out altogether.
  const twin = gameOf(0, { key: 'twin', appid: null, steamAppid: 300, installed: true });
  const keys = wnGamesPriority([...library, twin, gameOf(0, { installed: true })]).map(game => game.key);
  assert.deepEqual([keys.length, keys.slice(0, 4)], [48, ['5', 'twin', '299', '298']]);
});

test('the rest is asked after the priority games, four at a time, and none after the deadline', async t => {
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const startedAt: number[] = [];
  const slowly = async ({ appid }: { appid: number | null }) => {
    startedAt.push(Math.floor(Date.now() / 1000));
    await new Promise(answered => setTimeout(answered, 24_000));
    if (appid === 5) throw new Error('news');
    return [itemOf('a')];
  };
  let arrivals = 0;
  const gathering = gatherNews(wnGamesPriority(library), slowly, () => arrivals++);
  await pass(t.mock.timers, 100_000);
  // Game 5 is the only priority game and fails at 24 s, which still lets the rest begin. Four
  // workers then start at 24, 48 and 72 s, which makes 12 answers. At 96 s the 90 s deadline has
  // passed, so no fourth round starts.
  assert.deepEqual(await gathering, { fetchOk: 12, fetchFail: 1 });
  assert.deepEqual([arrivals, startedAt], [12, [0, 24, 24, 24, 24, 48, 48, 48, 48, 72, 72, 72, 72]]);
});

test('the stored feed comes back, gets its whole bodies again, and never takes the room of the user', () => {
  const [one, two] = [gameOf(1), gameOf(2)];
  GAMES.push(one, two);
  const items = [
    { a: 1, u: 'b', t: 'b', d: 5, c: 'x'.repeat(1200), w: 'proven' },
    { a: 99, k: '2', u: 'a', t: 'a', d: 5, c: 7 },
    { a: 98, k: 'gone', u: 'c' },
    null,
  ];
  // The storage holds 3000 characters. The second entry is found by its key although its app id is
  // unknown, and loses only the body that is no text. The entry of a missing game and the null are
  // dropped.
  const storage = storageOf({ [WN_FEED_KEY]: { items } }, 3000);
  useStorage(storage);
  wnHydrateFeed();
  const feed = () => wnState.items.map(({ g, it }) => `${g.key} ${it.u} ${it.c.length}`);
  // Equal dates are ordered by title, so `a` leads. The body of exactly 1200 characters counts as
  // cut and gets an ellipsis, hence 1201.
  assert.deepEqual([feed(), wnState.seeded, wnCardPainted.get('b')], [['2 a 0', '1 b 1201'], true, 'proven']);

  // Story `a` belongs to game 2, so the same key arriving under game 1 must leave its body alone.
  wnMerge([itemOf('b', { c: 'x'.repeat(9000) }), itemOf('a', { c: 'of another game' })], one);
  assert.deepEqual(feed(), ['2 a 0', '1 b 9000']);
  wnPersistFeed();
  const stored = contentsOf(storage)[WN_FEED_KEY] as { items: { c: string; w: string }[] };
  // A body of 6000 characters does not fit into the storage, so the shorter length is the one
  // written.
  assert.deepEqual([stored.items[1]?.c.length, stored.items[1]?.w], [1200, 'proven']);
  // 1200 stored characters and these 2500 exceed 3000: the write succeeds only if the feed gives
  // way as a cache.
  assert.ok(writeText('library', 'x'.repeat(2500)));

  wnMerge(
    Array.from({ length: 70 }, (_, day) => itemOf(`new${day}`, { d: 10 + day })),
    two,
  );
  // 72 stories are cut to 60, which removes both old ones and the ten oldest of the new.
  assert.deepEqual([wnState.items.length, wnState.items[0]?.it.u], [60, 'new69']);
});

test('a card’s picture only ever moves to a better one that has loaded', async t => {
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  Object.assign(globalThis, { Image: PretendImage });
  pretend(art, { steamHeroUrl: () => 'wide-hero' });
  let rebuilds = 0;
  const failures = createFailureMemory(() => rebuilds++);
  async function shownBy(key: string, cands: string[], ms = 9000) {
    const image = pretendImage();
    const hasPicture = wireNewsCardImg(image, cands, { g: gameOf(1), it: itemOf(key) }, failures);
    await pass(t.mock.timers, ms);
    return hasPicture ? [...image.shown, ...(image.isHidden ? ['hidden'] : [])] : null;
  }

  // The wide hero art stands in from the start, and candidates that fail or are no better never
  // reach the card. The next two calls start from what the card showed last.
  assert.deepEqual(await shownBy('lead', ['dead', 'tall', 'hang', 'wide-hero']), ['wide-hero']);
  assert.deepEqual(await shownBy('lead', ['dead', 'wide-own', 'wide-hero']), ['wide-hero', 'wide-own']);
  assert.deepEqual(await shownBy('lead', ['wide-own', 'wide-hero']), ['wide-own']);

  wnCardPainted.set('stale', 'hang-floor');
  assert.deepEqual(await shownBy('stale', ['dead', 'wide']), ['hang-floor', 'dead', 'wide']);

  assert.deepEqual(await shownBy('lost', ['dead', 'hang']), ['dead', 'hang', 'hidden']);
  assert.deepEqual(await shownBy('lost', ['dead', 'hang']), ['hang'], 'one patient retry');
  await pass(t.mock.timers, 2000);
  // Emptied so that the next check sees only its own requests: once the retry has failed too,
  // nothing may be asked again.
  PretendImage.asked = [];
  assert.deepEqual([await shownBy('lost', ['dead', 'hang']), PretendImage.asked], [null, []]);

  await shownBy('late', ['hang'], 60_000);
  assert.equal(rebuilds, 1);
  assert.deepEqual(await shownBy('late', ['hang']), ['hang', 'hidden']);
  assert.equal(await shownBy('late', ['hang']), null);
  // Forgetting the failures makes even `dead` worth another try.
  assert.ok(failures.forgetFailures());
  assert.deepEqual(await shownBy('lost', ['dead', 'wide']), ['dead', 'wide']);
});
