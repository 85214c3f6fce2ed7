/*
 * Checks how a launch picks its face in three widening steps: the command line alone, then the
 * decision on given evidence, then the whole path from environment and disk. The first two work on
 * plain values; the last builds made-up platforms and writes a registry file into the sandbox.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { makeUpPlatform } from '../tests/made-up-platform.ts';
import { decideLaunch, decideMode, parseSetupArgs } from './launch-mode.ts';

test('the last switch that sets a value wins, and everything else is ignored', () => {
  // Each case lists only the fields that differ from an empty command line. The later "Delete"
  // overrides "delete" and yields keep, because only the exact lower-case word chooses deletion.
  const cases: [string[], object][] = [
    [['--brisvale-install', '--updated'], { mode: 'update' }],
    [['--brisvale-update', '--brisvale-install'], { mode: 'install' }],
    [['/D=C:\\A', '--install-dir=D:\\B C'], { installDirArg: 'D:\\B C' }],
    [['/D='], { installDirArg: '' }],
    [['--data-choice=delete', '--data-choice=Delete'], { dataChoice: 'keep' }],
    [
      ['--brisvale-uninstall-helper', '--uninstall-ack=C:\\t\\a.txt'],
      { mode: 'uninstall-helper', helper: true, ackPath: 'C:\\t\\a.txt' },
    ],
    [['/d=C:\\A', '--Updated', 'constructor', '--force-run'], { forceRun: true }],
  ];
  const nothing = parseSetupArgs([]);
  assert.equal(nothing.mode, 'app');
  for (const [args, expected] of cases) assert.deepEqual(parseSetupArgs(args), { ...nothing, ...expected });
});

test('the executable’s name, place and install record decide the face', () => {
  const record = { installDir: 'C:\\Games\\Zolvarin' };
  // With a record, the program must lie in the recorded folder or one level below its versions
  // folder, so the copy in Downloads is a Setup even with the packed application beside it.
  // Without a record, that packed application decides.
  const cases: [string, object, string][] = [
    ['C:\\Games\\Zolvarin\\versions\\0.6.1.attempt-1\\Zolvarin.exe', { record }, 'app'],
    ['c:\\games\\zolvarin\\ZOLVARIN.EXE', { record }, 'app'],
    ['C:\\Users\\Ann\\Downloads\\Zolvarin.exe', { record, hasPackagedLayout: true }, 'install'],
    ['C:\\Games\\Zolvarin\\Other.exe', { record }, 'install'],
    ['C:\\X\\Zolvarin.exe', { hasPackagedLayout: true }, 'app'],
    ['C:\\X\\Zolvarin.exe', {}, 'install'],
    ['C:\\X\\My UNINSTALLER.exe', { record, hasPackagedLayout: true }, 'uninstall'],
    ['C:\\X\\Zolvarin.exe', { args: { mode: 'update' }, hasPackagedLayout: true }, 'app'],
    ['C:\\X\\Setup.exe', { args: { mode: 'update' } }, 'update'],
    ['C:\\X\\Zolvarin.exe', { args: { mode: 'uninstall' }, hasPackagedLayout: true }, 'uninstall'],
  ];
  for (const [exePath, evidence, face] of cases) {
    const given = { args: { mode: 'app' as const }, record: null, hasPackagedLayout: false, exePath, ...evidence };
    assert.equal(decideMode(given), face, exePath);
  }
});

test('a run from the source tree is the hub, unless told otherwise or sent into the sandbox', t => {
  const launch = (env: Record<string, string>, args: string[] = []) =>
    decideLaunch(makeUpPlatform(t, { env, app: { args } }).platform).mode;
  assert.equal(launch({}), 'app');
  assert.equal(launch({}, ['--brisvale-uninstall']), 'uninstall');
  assert.equal(launch({ ZOLVARIN_SETUP_MODE: 'app' }, ['--brisvale-uninstall']), 'app');

  const { root } = makeUpPlatform(t);
  assert.equal(launch({ ZOLVARIN_SANDBOX_ROOT: root }), 'install');
  const installDir = join(root, 'install');
  mkdirSync(installDir);
  const exe = join(installDir, 'Zolvarin.exe');
  // The program itself is never written: PORTABLE_EXECUTABLE_FILE supplies its path, which lies in
  // the install folder registered here, so the same sandbox now answers app instead of install.
  writeFileSync(join(root, 'registry.json'), JSON.stringify({ uninstallEntry: { UninstallString: `"${exe}" --x` } }));
  assert.equal(launch({ ZOLVARIN_SANDBOX_ROOT: root, PORTABLE_EXECUTABLE_FILE: exe }), 'app');
});
