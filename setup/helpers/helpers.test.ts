import assert from 'node:assert/strict';
import { test } from 'node:test';
import { layIn, setupOnPc } from '../testing.ts';
import { sanitizedEnv } from './environment.ts';
import { buildDetachedLaunchScript, buildLaunchHelperScript } from './launch-scripts.ts';
import { startScript } from './script-host.ts';
import { deleteSelf, deleteSelfTree } from './self-delete.ts';

test('the scripts start a program under any name, and remove themselves', async t => {
  const { pc, files, machine, names } = setupOnPc(t);
  const folder = "D:\\Игры, O'Neil 🎮";
  const [targetExe, scriptPath] = [`${folder}\\Zolvarin.exe`, `${folder}\\start.vbs`];
  layIn(files, folder, { 'Zolvarin.exe': '' });
  const helper = { extractDir: folder, targetExe, scriptPath, lockPath: `${folder}\\lock`, logPath: `${folder}\\log` };
  for (const script of [
    buildDetachedLaunchScript({ targetExe, args: ['--updated'], scriptPath }),
    buildLaunchHelperScript(helper),
  ]) {
    assert.match(script, /^([ -~]*\r\n)+$/);
    await startScript(machine, scriptPath, script);
    assert.deepEqual([pc.processes.list().map(({ path }) => path), names(folder)], [[targetExe], ['Zolvarin.exe']]);
    pc.shutDown();
  }
  assert.match(buildLaunchHelperScript(helper), /ExecutablePath = 'D:\\\\".*O\\'Neil/);
});

test('only a staged helper folder is ever deleted whole', async t => {
  const { pc, files, machine, names } = setupOnPc(t);
  const { temp } = machine.app.folders;
  const others = [
    `${temp}\\Zolvarin-Uninstall-17x`,
    `${temp}\\below\\Zolvarin-Uninstall-17`,
    'D:\\Zolvarin-Uninstall-17',
  ];
  const staged = `${temp}\\Zolvarin-Uninstall-17`;
  for (const folder of [...others, staged]) layIn(files, folder, { 'Zolvarin.exe': '', more: '' });
  for (const folder of [...others, '']) assert.equal(await deleteSelfTree(machine, folder), false, folder);
  assert.equal(await deleteSelfTree(machine, staged), true);
  assert.deepEqual(names(temp), ['below', 'Zolvarin-Uninstall-17x']);
  await deleteSelf(machine, 'D:\\Zolvarin-Uninstall-17\\Zolvarin.exe');
  assert.deepEqual(names('D:\\Zolvarin-Uninstall-17'), ['more']);

  pc.script(tool => (tool === 'wscript' ? { missing: true } : undefined));
  assert.equal(await deleteSelfTree(machine, staged), false, 'without a script host');
});

test('a started program learns neither the Setup file nor the updater’s token', () => {
  const env = {
    Path: 'C:\\',
    GH_TOKEN: 'secret',
    PORTABLE_EXECUTABLE_FILE: 'Setup.exe',
    Portable_Executable_Dir: 'D:\\',
  };
  assert.deepEqual(sanitizedEnv(env), { Path: 'C:\\' });
});
