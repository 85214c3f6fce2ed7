import assert from 'node:assert/strict';
import { test } from 'node:test';
import { MIB } from '../../common/units.ts';
import { runLaunchInstallPasses } from '../cleanup/launch-passes.ts';
import { readCleanupManifest } from '../cleanup/manifest.ts';
import { readPointer } from '../layout/pointer.ts';
import { resolveCurrentVersion } from '../layout/versions.ts';
import { RUNONCE_KEY_PATH } from '../names.ts';
import { installCompletionNotes } from '../records/events.ts';
import { contentsOf, failure, layIn, OWN_KEY, payloadOf, ROOT, setupOnPc } from '../testing.ts';
import { installErrorCause, plainInstallReason } from './refusal.ts';
import { payloadTreeBytes, stagePayloadTree } from './staging.ts';

const VERSIONS = `${ROOT}\\versions`;
const SEAT = `${ROOT}\\Zolvarin.exe`;
const LINK = 'C:\\Users\\Player\\Desktop\\Zolvarin.lnk';
const ENTRY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\com.dunmarrow.brisvalegamehub';

const kinds = ({ events }: { events: { kind: string }[] }) => events.map(({ kind }) => kind);

test('a first install lays the version down, seats the stub and tells Windows', async t => {
  const { pc, files, install, names, sourceDir } = setupOnPc(t);
  layIn(files, sourceDir, { 'data/secret': 'not of the payload' });
  layIn(files, 'C:\\Dunmarrow', { 'Zolvarin.exe': 'a stray copy' });
  const steps: number[] = [];
  const result = await install('0.6.1', { createStartMenu: false, onProgress: percent => steps.push(percent) });

  const { 'payload-complete.json': seal = '', ...laid } = contentsOf(files, `${VERSIONS}\\0.6.1`);
  assert.deepEqual(laid, { ...payloadOf('0.6.1'), 'Uninstall Zolvarin.exe': 'the hub, version 0.6.1' });
  assert.equal(JSON.parse(seal).bytes, Object.values(payloadOf('0.6.1')).join('').length);
  assert.equal(files.readText(SEAT), 'the stub');
  assert.deepEqual([names('C:\\Dunmarrow'), names(VERSIONS)], [['Zolvarin'], ['0.6.1']]);
  assert.deepEqual(steps, [5, 8, 20, 55, 65, 75, 90, 100]);
  assert.deepEqual(result.shortcuts, { created: [LINK], failed: [], stampFailures: [] });
  assert.deepEqual([result.exePath, result.fromVersion, result.stub.placed, result.events], [SEAT, null, 'now', []]);
  assert.equal(
    pc.registry.get(ENTRY, 'UninstallString'),
    `"${VERSIONS}\\0.6.1\\Uninstall Zolvarin.exe" --brisvale-uninstall`,
  );
  assert.deepEqual([pc.registry.get(ENTRY, 'NoModify'), pc.registry.get(OWN_KEY, 'StubDeferred')], ['0x1', '0']);
});

test('an update closes the hub and keeps one version before it', async t => {
  const { pc, files, install, names } = setupOnPc(t);
  for (const version of ['0.5.0', '0.6.0']) await install(version);
  pc.processes.start(`${VERSIONS}\\0.6.0\\Zolvarin.exe`);
  const result = await install('0.7.0');
  assert.deepEqual(pc.processes.list(), []);
  assert.deepEqual(names(VERSIONS), ['0.6.0', '0.7.0']);
  assert.equal(readPointer(files, ROOT)?.previousDir, '0.6.0');
  assert.deepEqual(
    [result.closeVerdict?.result, result.fromVersion, result.stub.placed, result.removedStale],
    ['graceful', '0.6.0', 'unchanged', ['0.5.0']],
  );
});

test('a flat install that will not close gets its stub at a later start of the hub', async t => {
  const { pc, files, machine, adapter, install, names, refuse, cannotStopPrograms } = setupOnPc(t);
  layIn(files, ROOT, { ...payloadOf('0.4.0'), 'data/library': 'mine' });
  const old = pc.processes.start(SEAT);
  cannotStopPrograms();
  refuse('remove', /Zolvarin\\resources$/);
  const result = await install('0.7.0');

  assert.deepEqual(kinds(result), ['app-not-closed', 'stub-deferred', 'old-tree-scheduled']);
  assert.match(installCompletionNotes(result.events).join(' '), /^The old version .* next time it starts\.$/);
  assert.deepEqual(
    [result.exePath, result.sweepLeftovers],
    [`${VERSIONS}\\0.7.0\\Zolvarin.exe`, ['previous resources']],
  );
  assert.deepEqual(result.closeVerdict?.locked, [SEAT]);
  assert.deepEqual(readCleanupManifest(files, ROOT), [`${ROOT}\\resources`]);
  const agent = () => pc.registry.get(RUNONCE_KEY_PATH, 'Zolvarin-Cleanup');
  const command = `"${VERSIONS}\\0.7.0\\brisvale-host.exe" cleanup "${ROOT}\\.zolvarin-cleanup.json"`;
  assert.equal(agent(), command);

  const startHub = async () => kinds(await runLaunchInstallPasses(machine, { adapter, installDir: ROOT }));
  assert.deepEqual(await startHub(), ['cleanup-still-held']);
  assert.equal(agent(), command, 'never the old program on the seat');

  pc.processes.end(old.pid);
  machine.blockingFiles.remove = files.remove;
  assert.deepEqual(await startHub(), ['cleanup-deleted', 'stub-finalized']);
  assert.deepEqual(names(ROOT), ['current.json', 'data', 'versions', 'Zolvarin.exe']);
  assert.deepEqual(
    [files.readText(SEAT), agent(), adapter.readRecordSync()?.stubDeferred],
    ['the stub', undefined, false],
  );
  assert.ok(files.readText(LINK).includes(SEAT));
});

type Setup = ReturnType<typeof setupOnPc>;
const UNWRITABLE = /^Zolvarin could not write to its install folder\./;
const INCOMPLETE = /^The install files are incomplete\./;

const REFUSALS: Record<string, [spoil: (setup: Setup) => unknown, reason: RegExp, cause: RegExp]> = {
  'one byte too little space': [
    ({ machine, files, sourceDir }) => {
      machine.blockingFiles.freeSpace = () => payloadTreeBytes(files, sourceDir) + 64 * MIB - 1;
    },
    /^There is not enough free space to install this update\.$/,
    /^the update needs about 65 MB and the install drive has about 64 MB free$/,
  ],
  'a disk that fills up': [
    ({ refuse }) => refuse('copy', /\.pak$/, 'ENOSPC'),
    /^A file could not be copied: locales$/,
    /ENOSPC/,
  ],
  'a held file': [({ refuse }) => refuse('copy', /\.asar$/), /^A file could not be copied: resources$/, /EBUSY/],
  'a folder of somebody else': [({ refuse }) => refuse('makeDir', /Dunmarrow/, 'EPERM'), UNWRITABLE, /EPERM/],
  'a seal that cannot be written': [({ refuse }) => refuse('write', /payload-complete/), UNWRITABLE, /EBUSY/],
  'a held pointer': [({ refuse }) => refuse('rename', /current\.json$/), UNWRITABLE, /EBUSY/],
  'no archive': [
    ({ files, sourceDir }) => files.remove(`${sourceDir}\\resources`),
    INCOMPLETE,
    /holds the app exe but no/,
  ],
  'an empty archive': [
    ({ files, sourceDir }) => layIn(files, sourceDir, { 'resources/app.asar': '' }),
    INCOMPLETE,
    /is empty$/,
  ],
};

for (const [name, [spoil, reason, cause]] of Object.entries(REFUSALS)) {
  test(`${name} refuses an update and a reinstall, and changes nothing`, async t => {
    const setup = setupOnPc(t);
    const { files, install, sourceDir } = setup;
    await install('0.6.0');
    const before = contentsOf(files, ROOT);
    spoil(setup);
    for (const version of ['0.7.0', '0.6.0']) {
      const error = await install(version, { sourceDir }).catch(error => error);
      assert.match(plainInstallReason(error) ?? '', reason);
      assert.match(installErrorCause(error).message ?? '', cause);
      assert.deepEqual(contentsOf(files, ROOT), before);
    }
  });
}

test('a reinstall replaces the version, or goes beside it when it is in use or is the source', async t => {
  const { pc, files, install, names, cannotStopPrograms } = setupOnPc(t);
  await install('0.6.0');
  files.write(`${VERSIONS}\\0.6.0\\locales\\en-US.pak`, 'damaged  0.6.0');
  await install('0.6.0');
  assert.deepEqual(names(VERSIONS), ['0.6.0']);
  assert.equal(files.readText(`${VERSIONS}\\0.6.0\\locales\\en-US.pak`), 'words of 0.6.0');

  await install('0.6.0', { sourceDir: `${VERSIONS}\\0.6.0` });
  assert.equal(resolveCurrentVersion(files, ROOT)?.dirName, '0.6.0.attempt-1');

  await install('0.7.0');
  pc.processes.start(`${VERSIONS}\\0.7.0\\Zolvarin.exe`);
  cannotStopPrograms();
  await install('0.7.0');
  assert.deepEqual([names(VERSIONS), readPointer(files, ROOT)?.dir], [['0.7.0', '0.7.0.attempt-1'], '0.7.0.attempt-1']);
});

test('a hub that starts during an update leaves the new folder alone', async t => {
  const { machine, adapter, install } = setupOnPc(t);
  await install('0.6.0');
  const passes: ReturnType<typeof runLaunchInstallPasses>[] = [];
  const onProgress = (percent: number) =>
    percent === 55 && passes.push(runLaunchInstallPasses(machine, { adapter, installDir: ROOT }));
  await install('0.7.0', { onProgress });
  assert.deepEqual(await Promise.all(passes), [{ events: [], cleanup: null, finalizedStub: false }]);
  assert.equal(resolveCurrentVersion(machine.blockingFiles, ROOT)?.version, '0.7.0');
});

test('an install under the old name moves with its data, and the old names go', async t => {
  const { pc, files, machine, install, refuse } = setupOnPc(t);
  const legacy = 'C:\\Dunmarrow\\BrisvaleGamesHUB';
  const oldLink = LINK.replace('Zolvarin', 'BrisvaleGamesHUB');
  layIn(files, legacy, { 'BrisvaleGamesHUB.exe': '', 'data/library': 'mine' });
  files.write(oldLink, '');
  pc.registry.set('HKCU\\Software\\BrisvaleGamesHUB', { Old: 'yes' });

  refuse('rename', /HUB$/);
  const stayed = await install('0.6.0');
  assert.deepEqual(
    [stayed.installDir, stayed.renameFallback, stayed.retiredNames.shortcuts],
    [legacy, true, [oldLink]],
  );
  assert.equal(pc.registry.get('HKCU\\Software\\BrisvaleGamesHUB', 'Old'), undefined);

  machine.blockingFiles.rename = files.rename;
  const moved = await install('0.7.0', { installDir: legacy });
  assert.deepEqual(
    [moved.installDir, moved.renamedFrom, files.readText(`${ROOT}\\data\\library`)],
    [ROOT, legacy, 'mine'],
  );
  assert.equal((await install('0.7.0', { installDir: legacy })).installDir, ROOT, 'never a second install beside it');
});

test('a Setup without a program tree installs its one file', async t => {
  const { files, adapter, install } = setupOnPc(t);
  files.write('D:\\Setup.exe', 'all in one');
  layIn(files, ROOT, { 'resources/app.asar': '', 'Uninstall Zolvarin.exe': 'old', 'data/library': 'mine' });
  const result = await install('0.6.0', { sourceDir: 'D:\\', sourceExe: 'D:\\Setup.exe' });
  assert.deepEqual([result.layout, result.removedStale], ['single-file', ['resources', 'Uninstall Zolvarin.exe']]);
  assert.deepEqual(contentsOf(files, ROOT), {
    'Zolvarin.exe': 'all in one',
    'Uninstall Zolvarin.exe': 'all in one',
    'data/library': 'mine',
  });
  assert.deepEqual(adapter.readRecordSync(), { installDir: ROOT });
});

test('another Electron program keeps its files, however often the hub is installed into its folder', async t => {
  const { files, install } = setupOnPc(t);
  const theirs = { 'chat.exe': 'theirs', 'ffmpeg.dll': 'theirs', 'resources/app.asar': 'theirs' };
  layIn(files, ROOT, theirs);
  files.write('D:\\Setup.exe', 'all in one');
  await install('0.5.0', { sourceDir: 'D:\\', sourceExe: 'D:\\Setup.exe' });
  for (const version of ['0.6.0', '0.7.0']) await install(version);
  const after = contentsOf(files, ROOT);
  for (const name of Object.keys(theirs)) assert.equal(after[name], 'theirs', name);
});

test('a registry that refuses a write does not undo the install, and the user is told', async t => {
  const { pc, files, adapter, install } = setupOnPc(t);
  pc.script((tool, [verb, key]) => (tool === 'reg' && verb === 'add' && key !== OWN_KEY ? { code: 1 } : undefined));
  const { events } = await install('0.6.0');
  assert.match(installCompletionNotes(events).join(), /^Zolvarin could not be registered with Windows/);
  assert.ok(files.exists(LINK));
  await assert.rejects(adapter.registerCleanupAgent('any'));
});

test('staging outlasts a virus scanner without copying anything twice', async t => {
  const { files, machine, sourceDir } = setupOnPc(t);
  layIn(files, sourceDir, { ...payloadOf('1'), 'Zolvarin.exe': 9 * MIB, 'locales/de.pak': 'Wörter' });
  const copied: string[] = [];
  let refusals = 3;
  Object.assign(machine.blockingFiles, {
    copy(from: string, to: string) {
      copied.push(to.replace('D:\\new\\', ''));
      files.copy(from, to);
      if (to.endsWith('en-US.pak')) files.remove('D:\\new\\locales\\de.pak');
    },
    rename(from: string, to: string) {
      if (refusals-- > 0) throw failure('EPERM');
      files.rename(from, to);
    },
  });
  const { files: count } = await stagePayloadTree(machine, { payloadDir: sourceDir, targetDir: 'D:\\new' });
  assert.deepEqual(copied, [
    `Zolvarin.exe.partial-${machine.app.pid}`,
    'resources\\app.asar',
    ...['de', 'en-US', 'de'].map(language => `locales\\${language}.pak`),
    'brisvale-host.exe',
  ]);
  assert.deepEqual([count, files.stat('D:\\new\\Zolvarin.exe').size], [5, 9 * MIB]);
});
