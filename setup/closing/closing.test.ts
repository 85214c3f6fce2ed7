import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { test } from 'node:test';
import { createCommands } from '../../platform/node/commands.ts';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { layIn, payloadOf, ROOT, setupOnPc } from '../testing.ts';
import { closeAppProcesses } from './close.ts';
import { computeKillSet, matchAppProcesses } from './matching.ts';

test('the hub’s processes are told from the Setup’s own and from strangers', t => {
  const { machine, sourceDir } = setupOnPc(t);
  const self = { app: { ...machine.app, pid: 11, parentPid: 10 }, env: { PORTABLE_EXECUTABLE_FILE: 'D:\\Setup.exe' } };
  const rows: [pid: number, ppid: number, exePath: string, args?: string][] = [
    [1, 3, `${ROOT}\\versions\\1\\Zolvarin.exe`],
    [2, 0, 'D:\\Portable\\ZOLVARIN.EXE'],
    [3, 1, 'D:\\Games\\helper.exe'],
    [4, 0, `${ROOT}2\\tool.exe`, `"${ROOT}2\\tool.exe" ${ROOT}-notes.txt`],
    [5, 0, 'C:\\Windows\\cmd.exe', `cmd /k cd ${ROOT}`],
    [6, 0, 'D:\\tool.exe', `tool.exe ${ROOT} /quiet`],
    [7, 0, `${ROOT} Tools\\tool.exe`, `"${ROOT} Tools\\tool.exe" --quiet`],
    [8, 0, 'C:\\Windows\\notepad.exe', `notepad.exe ${ROOT} notes.txt`],
    [10, 1, 'D:\\Setup.exe', `Setup.exe /D=${ROOT}`],
    [11, 10, `${sourceDir}\\Zolvarin.exe`, `/D=${ROOT}`],
    [12, 11, `${sourceDir}\\Zolvarin.exe`, `--type=renderer /D=${ROOT}`],
    [13, 11, `${ROOT}\\Zolvarin.exe`],
  ];
  const snapshot = [
    ...rows.map(([pid, ppid, exePath, args = '']) => ({ pid, ppid, exePath, args, name: exePath.replace(/.*\\/, '') })),
    { pid: 20, ppid: 0, exePath: '', args: '', name: 'Zolvarin.exe' },
  ];
  const matched = matchAppProcesses(self, snapshot, [`${ROOT}\\`]).map(({ pid }) => pid);
  assert.deepEqual(matched, [1, 2, 5, 6, 13]);
  assert.deepEqual(computeKillSet(self, snapshot, matched), [1, 2, 5, 6, 3]);

  const byShortName = { ...self, app: { ...self.app, exePath: 'C:\\Users\\PLAYER~1\\Temp\\app\\Zolvarin.exe' } };
  assert.deepEqual(matchAppProcesses(byShortName, snapshot, [ROOT]), matchAppProcesses(self, snapshot, [ROOT]));
});

test('a hub that outlasts the hand-off and the request is ended by force, and nothing else is', async t => {
  const { pc, files, machine } = setupOnPc(t);
  const folder = 'D:\\Ann’s Zolvarin';
  layIn(files, folder, payloadOf('1'));
  layIn(files, 'D:\\Games', { 'game.exe': '' });
  const [hub, game] = [pc.processes.start(`${folder}\\Zolvarin.exe`), pc.processes.start('D:\\Games\\game.exe')];
  // Only the last resort gets through.
  pc.script((_tool, args) => (/Stop-Process -Id \d/.test(args.at(-1) ?? '') ? {} : undefined));

  const verdict = await closeAppProcesses(machine, [folder, 'D:\\', 'D:\\Games'], {
    handoff: { pid: hub.pid, childPids: [] },
  });
  assert.deepEqual(
    pc.processes.list().map(({ pid }) => pid),
    [game.pid],
  );
  assert.deepEqual([verdict.result, verdict.waitedMs, verdict.locked], ['forced', 70_400, []]);
  assert.deepEqual([verdict.handoff?.survivors, verdict.processesSeen], [[hub.pid], [{ pid: hub.pid, name: null }]]);
  assert.deepEqual([verdict.detection.method, verdict.detection.queryOk], ['cim', false]);
});

test('when nothing lists the processes, held files still tell', async t => {
  const { pc, files, machine } = setupOnPc(t);
  layIn(files, ROOT, payloadOf('1'));
  pc.processes.start(`${ROOT}\\Zolvarin.exe`);
  pc.script(() => ({ missing: true }));
  const { result, detection, locked } = await closeAppProcesses(machine, [ROOT], {
    hostToolPath: `${ROOT}\\brisvale-host.exe`,
  });
  assert.deepEqual([result, detection.method, locked], ['not-running', 'probe-only', [`${ROOT}\\Zolvarin.exe`]]);
});

test('on other systems, signals end a program that ignores the request', async t => {
  const { platform, root } = makeUpPlatform(t, { app: { pid: process.pid, parentPid: process.ppid } });
  const stubborn = "process.on('SIGTERM', () => {}); setInterval(() => {}, 1000); console.log('ready')";
  const child = spawn(process.execPath, ['-e', stubborn, `${root}/install`]);
  t.after(() => child.kill('SIGKILL'));
  const ended = once(child, 'exit');
  await once(child.stdout, 'data');

  // The machine's other programs are none of this test's business, whatever they are called.
  const real = createCommands();
  const commands: typeof real = {
    ...real,
    async run(program, args) {
      const result = await real.run(program, args);
      return {
        ...result,
        stdout: result.stdout
          .split('\n')
          .filter(line => line.includes(root))
          .join('\n'),
      };
    },
  };
  const machine = { ...platform, os: 'other' as const, commands };
  assert.equal(
    (await closeAppProcesses(machine, [`${root}/install`], { pollMs: 10, gracefulMs: 20 })).result,
    'forced',
  );
  assert.deepEqual(await ended, [null, 'SIGKILL']);
});
