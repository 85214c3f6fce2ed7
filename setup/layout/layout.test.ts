/*
 * Checks how the Setup finds its install folder and the current version in it, on a PC that
 * setupOnPc provides afresh for each test. Folders are laid out first, then the layout functions
 * are asked about them, so a result depends on what lies on disk, on the registry and on the
 * command line. The pointer test also makes renaming fail and measures the wait on the machine's
 * own clock. Expected values are written out in full, so a changed rule shows up as a changed path
 * or folder name.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseSetupArgs } from '../launch-mode.ts';
import { layIn, OWN_KEY, ROOT, setupOnPc } from '../testing.ts';
import { installRootFor, probeInstallDir, resolvedSetupDir, setupDefaultInstallDir } from './install-dir.ts';
import { readPointer, writePointer } from './pointer.ts';
import { CURRENT_VERSION_CASES, layVersions } from './testing.ts';
import { resolveCurrentVersion } from './versions.ts';

test('the pointer, else the highest complete folder, is the current version', t => {
  const { files } = setupOnPc(t);
  CURRENT_VERSION_CASES.forEach((given, at) => {
    // A root per case, D:\0, D:\1 and so on, keeps one case's folders from being scanned in the
    // next.
    layVersions(files, `D:\\${at}`, given);
    // No current version comes back as null, which the optional chaining turns into undefined; the
    // strict comparison with a null expectation needs it turned back.
    assert.equal(resolveCurrentVersion(files, `D:\\${at}`)?.dirName ?? null, given.current, given.name);
  });
});

test('a pointer that cannot be replaced stays as it was', async t => {
  const { files, machine, refuse, names } = setupOnPc(t);
  files.makeDir(ROOT);
  // Written while renaming still works, so there is an old pointer to lose.
  await writePointer(machine, ROOT, { dir: 'old' });
  refuse('rename', /current\.json/);
  const start = machine.clock.now();
  // No budget is passed, so the default of 5000 ms applies, and the elapsed time below must equal
  // it exactly.
  await assert.rejects(writePointer(machine, ROOT, { dir: 'new' }), {
    kind: 'root-unwritable',
    message: /^The install pointer could not be written: EBUSY/,
  });
  assert.equal(machine.clock.now() - start, 5000);
  assert.equal(readPointer(files, ROOT)?.dir, 'old');
  // The temporary file was written beside the pointer before the rename failed, so this list
  // proves that it was removed again.
  assert.deepEqual(names(ROOT), ['current.json']);
});

test('only real evidence makes a folder an install; without it the hub takes a folder of its own name and nothing else', t => {
  const { files } = setupOnPc(t);
  // The same two files are an install in D:\zolvarin but not in D:\Downloads, where the folder
  // name adds no proof. An app.asar counts only without a foreign program or extra runtime folder:
  // chat.exe or locales/de.pak turns the answer to null. With no evidence the root becomes a
  // Zolvarin subfolder, unless the folder has the product's name and holds nothing foreign, as
  // with the leftovers in D:\C\Zolvarin.
  const cases: [folder: string, holds: string[], evidence: string | null, root: string][] = [
    ['D:\\zolvarin', ['Zolvarin.exe', 'notes.txt'], 'portable', 'D:\\zolvarin'],
    ['D:\\Downloads', ['Zolvarin.exe', 'notes.txt'], null, 'D:\\Downloads\\Zolvarin'],
    ['D:\\Old', ['Zolvarin.exe', 'BrisvaleGamesHUB.exe', 'notes.txt'], 'nsis', 'D:\\Old'],
    ['D:\\Flat', ['resources/app.asar', 'Uninstall Zolvarin.exe'], 'nsis', 'D:\\Flat'],
    ['D:\\A\\Zolvarin', ['resources/app.asar'], 'nsis', 'D:\\A\\Zolvarin'],
    ['D:\\B\\Zolvarin', ['resources/app.asar', 'chat.exe'], null, 'D:\\B\\Zolvarin\\Zolvarin'],
    ['D:\\Chat', ['resources/app.asar', 'chat.exe'], null, 'D:\\Chat\\Zolvarin'],
    ['D:\\Mod', ['resources/app.asar', 'locales/de.pak'], null, 'D:\\Mod\\Zolvarin'],
    ['D:\\Blocks', ['versions/1.20.1/game.jar'], null, 'D:\\Blocks\\Zolvarin'],
    ['D:\\Book', ['versions/draft.txt'], null, 'D:\\Book\\Zolvarin'],
    ['D:\\Games', ['Orbit/orbit.exe'], null, 'D:\\Games\\Zolvarin'],
    ['D:\\C\\Zolvarin', ['versions/0.6.1/Zolvarin.exe', 'versions/.install.lock'], null, 'D:\\C\\Zolvarin'],
    ['D:\\D\\Zolvarin', ['data/Local Storage/leveldb/LOG', 'current.json.tmp-12'], null, 'D:\\D\\Zolvarin'],
    ['D:\\E\\Zolvarin', ['Orbit/orbit.exe'], null, 'D:\\E\\Zolvarin\\Zolvarin'],
    ['D:\\G\\Zolvarin', ['data/map'], null, 'D:\\G\\Zolvarin\\Zolvarin'],
    ['D:\\F', ['Zolvarin/Orbit/orbit.exe'], null, 'D:\\F\\Zolvarin\\Zolvarin'],
    ['D:\\New', [], null, 'D:\\New\\Zolvarin'],
    ['D:\\', [], null, 'D:\\Zolvarin'],
    ['D:', [], null, 'D:\\Zolvarin'],
  ];
  for (const [folder, holds, evidence, root] of cases) {
    // Each file gets the same text, so only names and places can make the cases differ.
    layIn(files, folder, Object.fromEntries(holds.map(name => [name, 'zolvarin-apps-v1'])));
    assert.deepEqual([probeInstallDir(files, folder), installRootFor(files, folder)], [evidence, root], folder);
  }
});

test('an update lands where the hub is, whatever the command line says', t => {
  const { pc, files, machine } = setupOnPc(t);
  const launch = (...args: string[]) => ({ args: parseSetupArgs(args), sandboxRoot: '' });
  const legacy = 'D:\\Apps\\BrisvaleGamesHUB';
  // The registry names the old folder before anything lies in it, which lets the first two checks
  // show that a key without files is passed over.
  pc.registry.set(OWN_KEY, { InstallDir: legacy });
  assert.equal(resolvedSetupDir(machine, launch()), ROOT, 'a registration alone is no install');
  assert.equal(resolvedSetupDir(machine, launch('/D=D:\\Named')), 'D:\\Named');

  layIn(files, legacy, { 'BrisvaleGamesHUB.exe': '' });
  // Puts another program into the folder that the command line names.
  layIn(files, 'D:\\Named', { 'resources/app.asar': 'theirs', 'chat.exe': 'theirs' });
  // The registered folder now holds a program, so it wins over the /D folder that won before.
  assert.equal(resolvedSetupDir(machine, launch('/D=D:\\Named')), legacy);
  assert.equal(setupDefaultInstallDir(machine, launch()), 'D:\\Apps\\Zolvarin');
  // The suggested new name is free only until this folder exists; after that the default stays
  // with the old folder.
  files.makeDir('D:\\Apps\\Zolvarin');
  assert.equal(setupDefaultInstallDir(machine, launch()), legacy);
  // A sandbox root comes before even the registered install.
  assert.equal(resolvedSetupDir(machine, { ...launch(), sandboxRoot: 'D:\\Box' }), 'D:\\Box\\install');
});

test('an uninstaller finds the install that it is part of without a registration', t => {
  const { files, machine } = setupOnPc(t);
  layVersions(files, 'D:\\Hub', { folders: { '0.6.1': 'complete' } });
  // The program lies two folders below the root, in versions\0.6.1, so the root has to be worked
  // out from this path.
  machine.app.exePath = 'D:\\Hub\\versions\\0.6.1\\Uninstall Zolvarin.exe';
  assert.equal(resolvedSetupDir(machine, { args: parseSetupArgs([]), sandboxRoot: '' }), 'D:\\Hub');
});
