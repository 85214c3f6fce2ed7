/*
 * Works on real folders in the system's temporary place, because links and read-only files are
 * what matters here. Each test lays out a small tree, removes or copies it, and then looks at what
 * is left inside and outside of it. Files that a link or a mounted drive leads to must survive.
 * Where links cannot be made, the tests go on without them.
 */
import assert from 'node:assert/strict';
import * as nodeFs from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { attempt } from '../../common/attempt.ts';
import { createBlockingFiles, createFiles } from './files.ts';

const { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, readlinkSync, symlinkSync, writeFileSync } =
  nodeFs;

const files = createBlockingFiles();

/** What the runner of the tests under Wine has mounted there. */
const MOUNTED = { folder: 'C:\\mounted', file: 'E:\\on-the-mounted-drive.txt' };

function scratch(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'files-'));
  // The cleaning up uses the same `remove` that is being tested, so it too has to cope with links
  // and read-only files.
  t.after(() => files.remove(folder));
  return (...names: string[]) => join(folder, ...names);
}

function lay(file: string, text: string) {
  // The parent folders are made first, so a test can name a deep path at once.
  mkdirSync(join(file, '..'), { recursive: true });
  writeFileSync(file, text);
  return file;
}

/** False where the file system has no links, as under Wine. */
const link = (target: string, path: string) =>
  attempt(() => {
    // The type counts only on Windows, where a junction needs no special rights, unlike other
    // links.
    symlinkSync(target, path, 'junction');
    return true;
  }, false);

test('a removed folder goes with all it holds, and with nothing that a link in it leads to', async t => {
  // Windows looks through a mounted drive: only the listing of the folder around it tells that it is one.
  const disks = {
    'with links': files,
    'with mounted drives': createBlockingFiles({ fs: { ...nodeFs, lstatSync: nodeFs.statSync } as typeof nodeFs }),
  };
  for (const [name, disk] of Object.entries(disks)) {
    const at = scratch(t);
    const save = lay(at('games', 'save'), 'mine');
    // A read-only file must not stop the removal, nor must a folder name outside ASCII.
    chmodSync(lay(at('install', '用户', 'read-only'), ''), 0o444);
    // Leads to the folder with the saved file. For the second disk `statSync` looks through the
    // link, so it seems to be a plain folder.
    link(at('games'), at('install', 'link'));
    link(at('nowhere'), at('install', 'broken link'));
    disk.remove(at('install'));
    assert.deepEqual([existsSync(at('install')), readFileSync(save, 'utf8')], [false, 'mine'], name);
    // Removing what is already gone must not throw.
    disk.remove(at('install'));
  }
  const at = scratch(t);
  lay(at('install', 'file'), '');
  // One after another: a single file, a folder that is now empty, and a path that no longer
  // exists.
  for (const path of [at('install', 'file'), at('install'), at('install')]) await createFiles().remove(path);
  assert.equal(existsSync(at('install')), false);
});

// Without the mounted folder the test is not even registered.
if (existsSync(MOUNTED.folder)) {
  test('a drive that is mounted in a removed folder keeps its files', () => {
    writeFileSync(MOUNTED.file, 'mine');
    // Wine cannot unmount it.
    attempt(() => files.remove(MOUNTED.folder));
    assert.equal(readFileSync(MOUNTED.file, 'utf8'), 'mine');
  });
}

test('a copied folder is laid over what is there, its links as links', t => {
  const at = scratch(t);
  lay(at('from', 'sub', 'a'), 'new');
  // Both old files are read-only. The first must be replaced all the same, and the second, which
  // the source lacks, must stay.
  for (const name of ['a', 'b']) chmodSync(lay(at('to', 'sub', name), 'old'), 0o444);
  const isLinked = link(at('to'), at('from', 'link'));
  files.copy(at('from'), at('to'));
  assert.deepEqual(
    ['a', 'b'].map(name => readFileSync(at('to', 'sub', name), 'utf8')),
    ['new', 'old'],
  );
  // Comparing the targets shows that the link itself was copied, not the folder it leads to.
  if (isLinked) assert.equal(readlinkSync(at('to', 'link')), readlinkSync(at('from', 'link')));
});
