// What the user arranges: pins, collections, choices for single games, and the order of the Library.

import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { art } from '../../art/api.ts';
import { pretend } from '../testing.ts';
import {
  addToCollection,
  collections,
  createCollection,
  deleteCollection,
  moveCollection,
  moveCollectionTo,
  removeFromCollection,
} from './collections.ts';
import { GAMES, gameFromCustom } from './library.ts';
import type { LibraryGame } from './model.ts';
import { overrides, setOv } from './overrides.ts';
import { movePinnedTo, pinOrder, setPinned } from './pins.ts';
import { type LibrarySort, sortLibList } from './sorting.ts';

let storage = storageOf({});
/**
 * Reads `storage` at the time of the call, so it follows the fresh storage that each test gets.
 */
const saved = (name: string) => contentsOf(storage)[`zolvarin-${name}-v1`];

const game = (id: string, fields: Partial<LibraryGame> = {}): LibraryGame => ({
  ...gameFromCustom({ id, name: id }),
  ...fields,
});

// `collections` and `pinOrder` are single arrays shared with the stores, so they are emptied in
// place. `overrides` is not emptied here: the test of choices ends by expecting none at all, so no
// earlier test may leave one behind.
beforeEach(() => {
  storage = storageOf({});
  useStorage(storage);
  collections.length = 0;
  pinOrder.length = 0;
  Object.assign(globalThis, { document: { querySelectorAll: () => [] } });
});

test('pinning keeps the order and always tells the pinned-games store', () => {
  let synced = 0;
  pretend(art, { pinStoreSync: () => void synced++ });
  // The second 'a' leaves the order alone but still counts as stored. Four pins and one unpin
  // therefore make the five syncs expected below.
  for (const id of ['a', 'b', 'c', 'a']) setPinned(game(id), true);
  setPinned(game('b'), false);
  assert.deepEqual(saved('pins'), ['custom-a', 'custom-c']);
  assert.equal(synced, 5);

  setPinned(game('b'), true);
  // The index counts without the moved key: beside 'custom-a' stand two others, so 99 ends up as
  // 2, the last place. Asking for 2 afterwards moves nothing and answers false.
  assert.equal(movePinnedTo('custom-a', 99), true);
  assert.deepEqual(saved('pins'), ['custom-c', 'custom-b', 'custom-a']);
  assert.equal(movePinnedTo('custom-a', 2), false);
  assert.equal(movePinnedTo('custom-gone', 0), false);
});

test('collections have names of their own and keep their shelf order', () => {
  assert.equal(createCollection('   '), null);
  const [first, second] = [createCollection('  rpgs '), createCollection('Racing')];
  // Names are compared without outer spaces and without regard to case, so ' RPGs ' meets the
  // stored 'rpgs'.
  assert.equal(createCollection(' RPGs '), 'dup');
  // `createCollection` may also answer null or 'dup'; this check narrows both results to objects
  // for the lines that follow.
  assert.ok(typeof first === 'object' && first && typeof second === 'object' && second);
  assert.match(first.id, /^coll-[0-9a-z]+$/);
  assert.deepEqual({ ...first, id: '' }, { id: '', name: 'rpgs', games: [], sort: 'hours-desc' });

  const names = () => (saved('collections') as typeof collections).map(collection => collection.name);
  assert.equal(moveCollection(first, -1), false);
  assert.equal(moveCollection(first, 1), true);
  assert.deepEqual(names(), ['Racing', 'rpgs']);
  assert.equal(moveCollection(first, 1), false);
  assert.equal(moveCollectionTo(first, -5), true);
  assert.deepEqual(names(), ['rpgs', 'Racing']);

  const orbit = game('orbit');
  // The calls run from left to right, so the second one meets the game already in the collection
  // and answers false.
  assert.deepEqual([addToCollection(first, orbit), addToCollection(first, orbit)], [true, false]);
  assert.deepEqual((saved('collections') as typeof collections)[0]?.games, ['custom-orbit']);
  assert.deepEqual([removeFromCollection(first, orbit), removeFromCollection(first, orbit)], [true, false]);
  assert.deepEqual([deleteCollection(first), deleteCollection(first)], [true, false]);
  assert.deepEqual(names(), ['Racing']);
});

test('choices for a game exist while there is one', () => {
  const orbit = game('orbit');
  setOv(orbit, { trailerYt: 'abc', cover: 'https://x/c.jpg' });
  // Null takes a field away just as undefined does below, and a game whose last field goes loses
  // its whole entry.
  setOv(orbit, { trailerYt: null });
  assert.deepEqual(saved('overrides'), { 'custom-orbit': { cover: 'https://x/c.jpg' } });
  setOv(orbit, { cover: undefined });
  assert.deepEqual(saved('overrides'), {});
  assert.deepEqual(overrides, {});
});

test('the Library sorts by what it shows', () => {
  const list = [
    game('b', { title: 'Bay', hours: '10 hrs', rating: 4 }),
    game('a', { title: 'ärger', hours: '1,234.5 hrs', rating: 4 }),
    game('z', { title: 'Zoo', hours: '' }),
    game('c', { title: 'cove', hours: '10 hrs' }),
  ];
  // The override has to win over the game's own '10 hrs', which puts 'cove' above the 1,234.5
  // hours of 'ärger'.
  setOv(list[3] as LibraryGame, { hours: '2000 hrs' });
  // Ties decide several rows: 'newest' falls back to titles, and under 'rating' the two games with
  // 4 stars are ordered by hours, 1,234.5 before 10. An unknown mode sorts like 'hours-desc'.
  const cases: [LibrarySort, string][] = [
    ['custom', 'Bay ärger Zoo cove'],
    ['name', 'ärger Bay cove Zoo'],
    ['newest', 'ärger Bay cove Zoo'],
    ['hours-desc', 'cove ärger Bay Zoo'],
    ['hours-asc', 'Zoo Bay ärger cove'],
    ['rating', 'ärger Bay cove Zoo'],
    ['unknown' as LibrarySort, 'cove ärger Bay Zoo'],
  ];
  for (const [mode, order] of cases) {
    assert.equal(
      sortLibList(list, mode)
        .map(({ title }) => title)
        .join(' '),
      order,
      mode,
    );
  }
  assert.equal(GAMES.length, 0);
});
