import assert from 'node:assert/strict';
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import type { Member } from '../../bridge/contract.ts';
import { DESKTOP } from '../../bridge/desktop.ts';
import { downloadSetup } from '../../platform/standin/pc/own-program.ts';
import { freshPc } from '../../platform/standin/pc/testing.ts';
import { runProgram } from '../../setup/faces/testing.ts';
import { layVersions } from '../../setup/layout/testing.ts';
import { readInstallOutcomes, writeInstallOutcome } from '../../setup/records/outcomes.ts';
import { layIn } from '../../setup/testing.ts';
import { type MadeUpOptions, makeUpPlatform } from '../../tests/made-up-platform.ts';
import { until } from '../../tests/until.ts';
import { tidyUpAfterSetups } from './housekeeping.ts';
import { startHost } from './start.ts';

function start(t: TestContext, options?: MadeUpOptions) {
  const pc = makeUpPlatform(t, options);
  startHost(pc.platform);
  pc.appEvents.emit('ready');
  return pc;
}

test('the window is there at once, and its page loads after the old storage was read', async t => {
  const { windows, handlers, appEvents, calls } = start(t);
  const [hub, oldPage] = windows;
  assert.ok(hub && oldPage);
  assert.equal(hub.options.fullscreen, true);
  assert.equal(oldPage.options.show, false);
  assert.deepEqual(hub.calls, []);

  oldPage.emit('loaded', 'file:///dashboard.html');
  await until(() => hub.calls.length);
  assert.match(String(hub.calls), /^load http:\/\/127\.0\.0\.1:\d+\/$/);
  assert.ok(oldPage.isDestroyed());

  const called = Object.entries<Member>(DESKTOP).filter(([, { kind }]) => kind !== 'flag' && kind !== 'push');
  assert.deepEqual(
    [...handlers.keys()],
    called.map(([name]) => name),
  );

  hub.minimize();
  appEvents.emit('secondInstance');
  assert.equal(hub.isMinimized(), false);
  assert.equal(hub.calls.at(-1), 'focus');
  appEvents.emit('allWindowsClosed');
  assert.equal(calls.at(-1), 'quit');
});

test('a page that crashes comes back, and one that keeps crashing ends the hub', async t => {
  const { windows, calls } = start(t);
  const [hub, oldPage] = windows;
  assert.ok(hub && oldPage);
  oldPage.emit('crashed');
  await until(() => hub.calls.length);
  hub.emit('crashed');
  assert.equal(hub.calls.length, 2);
  assert.equal(hub.calls[1], hub.calls[0]);
  assert.notEqual(calls.at(-1), 'quit');
  hub.emit('crashed');
  assert.equal(hub.calls.length, 2);
  assert.equal(calls.at(-1), 'quit');
});

test('closing the hub while the old storage is read ends both windows', async t => {
  const { windows } = start(t);
  windows[0]?.close();
  await until(() => windows[1]?.isDestroyed());
  assert.deepEqual(windows[0]?.calls, []);
});

test('a second start leaves everything to the first', t => {
  const { windows, calls, root } = start(t, { app: { takeInstanceLock: () => false } });
  assert.equal(calls.at(-1), 'quit');
  assert.equal(windows.length, 0);
  assert.deepEqual(readdirSync(join(root, 'AppData')), []);
});

test('a Setup face keeps away from the hub’s data and identity', t => {
  const { windows, calls, root, platform } = start(t, { app: { args: ['--brisvale-uninstall'] } });
  assert.deepEqual(calls, ['identity com.dunmarrow.zolvarin.setup']);
  assert.equal(platform.app.profileDir(), join(root, 'Temp/Zolvarin-Setup-Data'));
  assert.deepEqual(
    windows.map(({ calls }) => calls),
    [['load app/setup.html']],
  );
  assert.deepEqual(readdirSync(join(root, 'AppData')), []);
});

test('however its window is closed, the uninstall helper starts the script that removes it before it ends', async t => {
  const pc = freshPc(t);
  const args = ['--brisvale-uninstall-helper'];
  const { platform, appEvents, windows, started, calls } = runProgram(t, pc, downloadSetup(pc, '1.0.0'), { args });
  startHost(platform);
  appEvents.emit('ready');
  await until(() => windows.length);
  windows[0]?.close();
  appEvents.emit('allWindowsClosed');
  assert.ok(!calls.includes('quit'));
  await until(() => calls.includes('quit'));
  assert.deepEqual(
    started.map(({ program }) => program),
    ['wscript.exe'],
  );
});

test('the channel file decides which repository updates come from', async t => {
  const cases: [string, string, string][] = [
    ['{"channel":"alpha"}', 'alpha', 'zolvarin-alpha'],
    ['{"channel":"Alpha"}', 'personal', 'zolvarin'],
    ['null', 'personal', 'zolvarin'],
    ['{ broken', 'personal', 'zolvarin'],
  ];
  for (const [text, channel, updateRepo] of cases) {
    const pc = makeUpPlatform(t);
    writeFileSync(join(pc.root, 'App/channel.json'), text);
    startHost(pc.platform);
    assert.deepEqual(await pc.ask('getBuildInfo'), { channel, updateRepo });
    await pc.ask('openReleasePage');
    assert.match(pc.calls.at(-1) ?? '', new RegExp(`/${updateRepo}/releases/latest$`));
  }
});

test('what a handler throws reaches the page as an answer', async t => {
  const pc = start(t);
  pc.platform.system.openLink = async () => {
    throw new Error('No program opens web links.');
  };
  assert.deepEqual(await pc.ask('openRepoPage'), { ok: false, error: 'No program opens web links.' });
});

test('an installed hub moves its data in before it opens, and sweeps up after its Setups', t => {
  const cases: [MadeUpOptions, profile: string, temp: string[]][] = [
    [{ app: { packaged: true } }, 'Zolvarin', []],
    [{ app: { packaged: true }, env: { ZOLVARIN_SANDBOX_ROOT: 'box' } }, 'Zolvarin', ['Zolvarin-Uninstall-1']],
    [{}, 'Profile', []],
  ];
  for (const [options, profile, temp] of cases) {
    const { platform, root, appEvents } = makeUpPlatform(t, {
      ...options,
      env: { ...options.env, ZOLVARIN_SETUP_MODE: 'app' },
    });
    layIn(platform.blockingFiles, root, {
      'AppData/com.dunmarrow.zolvarin/library': 'mine',
      'Temp/Zolvarin-Uninstall-1/x': '',
    });
    startHost(platform);
    assert.equal(platform.app.profileDir(), join(root, 'AppData', profile));
    assert.equal(readdirSync(platform.app.profileDir()).includes('library'), profile === 'Zolvarin');
    appEvents.emit('ready');
    assert.deepEqual(readdirSync(join(root, 'Temp')), temp);
  }
});

test('a little after its start the hub finishes the last install, also one that Windows has forgotten', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { platform, root } = makeUpPlatform(t);
  const { blockingFiles: files } = platform;
  layVersions(files, join(root, 'Hub'), { folders: { '0.6.0': 'complete', '0.7.0': 'no marker' } });
  writeInstallOutcome(files, join(root, 'AppData/Zolvarin'), { ok: true });
  const app = { ...platform.app, exePath: join(root, 'Hub/versions/0.6.0/Zolvarin.exe') };
  const logged = new Promise(resolve =>
    tidyUpAfterSetups({ ...platform, os: 'other', app }, (_tag, line) => resolve(line)),
  );
  t.mock.timers.runAll();
  assert.equal(await logged, 'launch install passes: cleanup-deleted');
  assert.deepEqual(readdirSync(join(root, 'Hub/versions')), ['0.6.0']);
  assert.equal(readInstallOutcomes(files, join(root, 'AppData/Zolvarin')).last?.events?.length, 1);
});
