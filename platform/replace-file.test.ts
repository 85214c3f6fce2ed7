/*
 * Replaces one file on a pretend PC, first without blocking, then blocking, and at last provokes a
 * failure while that file runs as a program.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { replaceContent, replaceText } from './replace-file.ts';
import { freshPc } from './standin/pc/testing.ts';

test('a file is replaced although a virus scanner holds the new one for a moment', async t => {
  const { files, blockingFiles, processes } = freshPc(t);
  const path = 'D:\\Data\\store.exe';
  await replaceContent(files, path, 'one');
  assert.equal(blockingFiles.readText(path), 'one');
  replaceText(blockingFiles, path, 'two');
  assert.equal(blockingFiles.readText(path), 'two');

  // Once started, the file stays held: the rename is retried for 200 ms, then the temp file is
  // removed and EBUSY comes out.
  processes.start(path);
  assert.throws(() => replaceText(blockingFiles, path, 'three'), { code: 'EBUSY' });
  assert.deepEqual(blockingFiles.list('D:\\Data'), [{ name: 'store.exe', kind: 'file' }], 'what stays in use');
});
