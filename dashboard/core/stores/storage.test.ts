// A storage that is full, and one that holds what cannot be read.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { on } from '../events.ts';
import { addToCollection, changeCollection, collections, createCollection } from './collections.ts';
import { addCustomGames, customGames, GAMES, setInstalled } from './library.ts';
import { clearOverrides, overrides, setOv } from './overrides.ts';
import { pinOrder, setPinned, storeRating } from './pins.ts';
import { removeCustomGame } from './removal.ts';
import { restoreLibrary } from './restore.ts';
import { markAsCache, writeText } from './storage.ts';

test('a change that cannot be stored is taken back and told', () => {
  useStorage(storageOf({}));
  const game = addCustomGames([{ id: 'a', name: 'Lantern', installed: false }])?.[0] ?? assert.fail();
  setOv(game, { accent: '#123456' });
  createCollection('Evenings');
  const shelf = collections[0] ?? assert.fail();
  // Without the deep copy, `before` would hold the same live objects as the stores and compare
  // equal whatever happened to them.
  const state = () => structuredClone([GAMES, customGames, pinOrder, collections, overrides]);
  const before = state();
  let told = 0;
  on('saveFailed', () => told++);

  // From here on the storage has no room at all, while the stores in memory still hold what was
  // set up above.
  useStorage(storageOf({}, 0));
  const answers = [
    setPinned(game, true),
    storeRating(game, 4),
    setInstalled(game, true),
    setOv(game, { cover: 'data:,' }),
    addToCollection(shelf, game),
    changeCollection(shelf, { name: 'Nights' }),
    clearOverrides(),
    removeCustomGame(game),
  ];
  assert.deepEqual([...new Set(answers)], [false]);
  assert.equal(createCollection('Mornings'), 'unsaved');
  assert.deepEqual(state(), before);
  // `deepEqual` would also accept a rebuilt copy, but code that holds the collection needs the
  // very same object to stay in the list.
  assert.equal(collections[0], shelf);
  // Eight answers and the refused collection make nine failed saves, each told once.
  assert.equal(told, 9);
});

test('caches give way to a store of the user, as few as needed, and never to each other', () => {
  const storage = storageOf({ news: 'n'.repeat(40), deals: 'd'.repeat(20), pins: 'p' }, 100);
  useStorage(storage);
  for (const key of ['deals', 'news']) markAsCache(key);
  // A cache evicts nothing: 60 for the new text, 40 for news and 1 for pins exceed 100, so the
  // write is refused.
  assert.equal(writeText('deals', 'd'.repeat(60)), false);
  // News, the largest cache, is dropped first. The new 60 and the 20 of deals then fit, so deals
  // stays.
  assert.equal(writeText('pins', 'p'.repeat(60)), true);
  assert.deepEqual(Object.keys(contentsOf(storage)), ['deals', 'pins']);
  // 200 does not fit even after deals is dropped too. With no cache left the retries end, and the
  // earlier text of 60 remains.
  assert.equal(writeText('pins', 'p'.repeat(200)), false);
  assert.equal(storage.getItem('pins')?.length, 60);
});

test('a store that cannot be read is put aside before anything overwrites it', () => {
  const key = 'zolvarin-custom-games-v1';
  // The first is JSON cut short. The second parses, but is an object where a list belongs.
  const damages = ['[{"id":"a","name":"Lantern"}', '{"id":"b"}'];
  const storage = storageOf({});
  useStorage(storage);
  for (const damage of damages) {
    storage.setItem(key, damage);
    restoreLibrary();
    assert.ok(addCustomGames([{ id: 'new', name: 'Ferry' }]));
  }
  // In the second round `damaged1` is taken by a different text, so the count goes on to 2 and
  // neither text is lost.
  assert.deepEqual(
    [1, 2].map(count => storage.getItem(`damaged${count}-custom-games-v1`)),
    damages,
  );

  // Room for one entry: `damaged1-` is as long as `zolvarin-`, so the move fits, but only because
  // the old key is removed before the new one is written.
  const full = storageOf({ [key]: '[{' }, key.length + 2);
  useStorage(full);
  restoreLibrary();
  assert.deepEqual(contentsOf(full), { 'damaged1-custom-games-v1': '[{' });
});
