/*
 * Hands the host tool a list of folders to clean up and checks on the pretend disk which ones
 * remain.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { freshPc } from './testing.ts';

test('the host tool cleans up inside the root, but not the pointed versions and not what runs', async t => {
  const { blockingFiles: files, commands, processes } = freshPc(t);
  const paths = ['1', '2', '3', '4', '..\\..\\Games'].map(name => `D:\\App\\versions\\${name}`);
  for (const path of paths) files.makeDir(path);
  files.write('D:\\App\\current.json', JSON.stringify({ dir: '4', previousDir: '3' }));
  files.write('D:\\App\\list.json', JSON.stringify({ root: 'D:\\App', paths: [...paths, 'D:\\App'] }));
  files.write(`${paths[1]}\\Zolvarin.exe`, '');
  processes.start(`${paths[1]}\\Zolvarin.exe`);

  assert.equal((await commands.run('brisvale-host.exe', ['cleanup', 'D:\\App\\list.json'])).ok, false);
  // Just 1 goes: 2 has a running program, current.json names 3 and 4,
  // `D:\App\versions\..\..\Games` is `D:\Games` outside the root, and list.json shows that
  // `D:\App` itself stayed.
  assert.deepEqual([...paths, 'D:\\App\\list.json'].map(files.exists), [false, true, true, true, true, true]);
});
