/*
 * Writes a store into a temporary folder, repeats the write with one that stops after five
 * characters, and reads back what is left.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { readStore, writeStore } from './store-file.ts';

test('a write that ends halfway leaves the older store whole, and nothing beside it', t => {
  const { platform, root } = makeUpPlatform(t);
  const files = platform.blockingFiles;
  const file = join(root, 'new folder', 'store.json');
  writeStore(files, file, '{"version":1}');
  function write(path: string, text: string | Uint8Array) {
    files.write(path, text.slice(0, 5));
    throw new Error('killed');
  }
  assert.throws(() => writeStore({ ...files, write }, file, '{"version":2}'));
  assert.deepEqual(readStore(files, file), { version: 1 });
  // The one file is the store itself; a temporary file left behind would make it two.
  assert.equal(files.list(join(root, 'new folder')).length, 1);
});
