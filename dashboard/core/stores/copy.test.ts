/*
 * Checks what the storage layer passes on to a desktop host and how it behaves when the drive is
 * full. The fake host records every `copyStorage` call in `told`, and its `isFull` flag plays the
 * full drive. Each test installs its own storage before it writes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { STORAGE_REVISION } from '../../../bridge/host.ts';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';

// The page knows its host from the first moment, so the host must be there before any page code loads.
const host = {
  isFull: false,
  told: [] as unknown[][],
  // `push` returns the new length, so the answer is `ok` each time.
  copyStorage: async (...told: unknown[]) => ({ ok: host.told.push(told) > 0 }),
  isDriveFull: () => host.isFull,
};
Object.assign(globalThis, { desktop: host });

/**
 * Static imports would run before the host is assigned above; awaited ones keep their place.
 */
const { on } = await import('../events.ts');
const { STORAGE_IS_WHOLE } = await import('./copy.ts');
const { copyStorage, markAsCache, putAside, writeText } = await import('./storage.ts');

markAsCache('news');

test('the host learns of every change but those of caches, and nothing of a storage that waits for its copy', () => {
  useStorage(storageOf({ pins: '[1]' }));
  copyStorage();
  writeText('pins', '[2]');
  assert.deepEqual(host.told, []);

  const counted = { [STORAGE_REVISION]: '7', [STORAGE_IS_WHOLE]: '1' };
  const storage = storageOf({ pins: '[1]', odd: '{', news: 'long', ...counted });
  useStorage(storage);
  copyStorage();
  // The second, identical write must reach nobody: only one entry for it is expected below.
  for (const _time of [1, 2]) writeText('pins', '[1,2]');
  writeText('news', 'longer');
  putAside('odd');
  // The revision climbs by one with each change told, from 7 to 10. Setting `odd` aside counts
  // twice, once for the removal and once for the copy under its new name.
  assert.deepEqual(host.told.splice(0), [
    [{ pins: '[1]', odd: '{', ...counted }, true],
    [{ pins: '[1,2]', [STORAGE_REVISION]: '8' }],
    [{ odd: null, [STORAGE_REVISION]: '9' }],
    [{ 'damaged1-odd': '{', [STORAGE_REVISION]: '10' }],
  ]);
  assert.equal(storage.getItem(STORAGE_REVISION), '10');
});

test('on a full drive nothing is taken for stored, and nothing that is there is lost', t => {
  t.mock.method(performance, 'now', () => 1e9);
  const storage = storageOf({ pins: '[1]', odd: '{', news: 'long' });
  useStorage(storage);
  let told = 0;
  on('driveFull', () => told++);
  host.isFull = true;
  const reasons: unknown[] = [];
  for (const key of ['pins', 'news'])
    assert.equal(
      writeText(key, '[]', reason => reasons.push(String(reason))),
      false,
    );
  putAside('odd');
  assert.deepEqual(reasons, Array(2).fill('Error: the drive is full'));
  assert.equal(told, 2);
  // The revision is left out of the comparison; the values alone must have survived.
  const { [STORAGE_REVISION]: _, ...left } = contentsOf(storage);
  assert.deepEqual(left, { pins: [1], 'damaged1-odd': '{', news: 'long' });
});
