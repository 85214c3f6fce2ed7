import assert from 'node:assert/strict';
import { symlinkSync } from 'node:fs';
import { test } from 'node:test';
import { installLockPath } from '../install/lock.ts';
import { scanVersionFolders } from '../layout/versions.ts';
import { layIn, ROOT, setupOnPc } from '../testing.ts';
import { runLaunchInstallPasses } from './launch-passes.ts';
import { readCleanupManifest, scheduleCleanup } from './manifest.ts';
import { sweepOwnTempLeftovers } from './temp.ts';

const VERSIONS = `${ROOT}\\versions`;

test('a pass deletes residue, but nothing outside the root and no version in use, whatever the manifest says', async t => {
  const { pc, files, machine, adapter, install, names } = setupOnPc(t);
  for (const version of ['0.5.0', '0.6.0']) await install(version);
  layIn(files, 'C:\\Dunmarrow', { 'Games/save': '', 'Zolvarin2/save': '' });
  layIn(files, ROOT, { 'versions/0.9.0/Zolvarin.exe': '', '.zolvarin-payload-staging/x': '', 'old.dll': '' });
  for (const link of [`${ROOT}\\link`, `${VERSIONS}\\0.1.0`])
    symlinkSync(pc.locate('C:\\Dunmarrow\\Games'), pc.locate(link));
  const spared = [
    ...[`${ROOT}\\..\\Games`, `${ROOT}2`, `${ROOT}\\link\\save`, 'C:\\Dunmarrow', ROOT],
    ...[VERSIONS, `${VERSIONS}\\0.5.0`, `${VERSIONS}\\0.6.0\\resources`],
  ];
  await scheduleCleanup(machine, { adapter, installDir: ROOT, paths: [...spared, `${ROOT}\\old.dll`] });

  const { cleanup } = await runLaunchInstallPasses(machine, { adapter, installDir: ROOT });
  assert.deepEqual(cleanup?.deleted, [`${ROOT}\\old.dll`, `${VERSIONS}\\0.9.0`, `${ROOT}\\.zolvarin-payload-staging`]);
  assert.deepEqual(
    spared.filter(path => !files.exists(path)),
    [],
  );
  assert.deepEqual(names('C:\\Dunmarrow\\Games'), ['save']);
});

test('what the budget or an install’s lock keeps from a pass, a later one deletes', async t => {
  const { files, machine, adapter, install } = setupOnPc(t);
  await install('0.6.0');
  layIn(files, ROOT, { a: '', b: '' });
  await scheduleCleanup(machine, { adapter, installDir: ROOT, paths: [`${ROOT}\\a`, `${ROOT}\\b`, `${ROOT}\\A\\`] });
  machine.blockingFiles.remove = path => {
    void machine.clock.sleep(2000);
    files.remove(path);
  };
  const pass = async () => (await runLaunchInstallPasses(machine, { adapter, installDir: ROOT })).cleanup;

  files.write(installLockPath(ROOT), '');
  assert.equal(await pass(), null);
  await machine.clock.sleep(20 * 60_000);
  const first = await pass();
  assert.deepEqual([first?.deleted, first?.budgetExhausted], [[`${ROOT}\\a`], true]);
  assert.deepEqual(readCleanupManifest(files, ROOT), [`${ROOT}\\a`, `${ROOT}\\b`]);
  assert.deepEqual((await pass())?.deleted, [`${ROOT}\\b`]);
  assert.deepEqual(readCleanupManifest(files, ROOT), []);
});

test('a version that could be deleted only in part never counts as complete', async t => {
  const { files, install, refuse } = setupOnPc(t);
  refuse('remove', /0\.5\.0$/);
  for (const version of ['0.5.0', '0.6.0', '0.7.0']) await install(version);
  assert.deepEqual(
    scanVersionFolders(files, ROOT).map(({ complete }) => complete),
    [true, true, false],
  );
});

test('the temp sweep knows our leftovers by their whole names', t => {
  const { files, names } = setupOnPc(t);
  const ours = [
    'Zolvarin/x',
    'Zolvarin-1.2.3-beta.1/x',
    'Zolvarin-SelfDelete-17.vbs',
    'Zolvarin-Setup-Data/x',
    'Zolvarin-Uninstall-17/x',
  ];
  const others = [
    'Zolvarin-1.2/x',
    'zolvarin-1.2.3/x',
    'Zolvarin-2.0.0/x',
    'Zolvarin-3.0.0',
    'Zolvarin-Cleanup/x',
    'Zolvarin-Launch.log',
  ];
  const tops = (paths: string[]) => paths.map(path => path.replace('/x', ''));
  layIn(files, 'D:\\T', Object.fromEntries([...ours, ...others].map(path => [path, ''])));
  assert.deepEqual(sweepOwnTempLeftovers(files, { tmpRoot: 'D:\\T', keepDirs: ['d:\\t\\Zolvarin-2.0.0'] }), tops(ours));
  assert.deepEqual(names('D:\\T'), tops(others));
});
