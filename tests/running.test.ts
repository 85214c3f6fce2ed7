import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Desktop } from '../bridge/desktop.ts';
import { programFile } from '../platform/standin/pc/programs.ts';
import { openHub } from './hub.ts';
import { until } from './until.ts';

declare const desktop: Desktop;

const GAME = { exe: 'D:\\Games\\Orbit\\Orbit.exe', dir: 'D:\\Games\\Orbit', title: 'Orbit' };
/** Hides when it is asked to close. */
const CHAT = { exe: 'C:\\Program Files\\Chatter\\Chatter.exe', dir: 'C:\\Program Files', title: 'Chatter' };

const { page, platform, close } = await openHub();
after(() => close());
const { pc } = platform;
for (const [{ exe }, closing] of [[GAME, 'ends'] as const, [CHAT, 'hides'] as const]) {
  pc.blockingFiles.makeDir(exe.slice(0, exe.lastIndexOf('\\')));
  pc.blockingFiles.write(exe, programFile({ closing }));
}
const front = () => pc.desktop.front()?.title;

test('a game is started, found running, brought forward and shut down from the page', async () => {
  assert.equal(front(), 'Zolvarin');
  assert.deepEqual(await page.evaluate(({ exe }) => desktop.launchGame({ exe }), GAME), { ok: true });
  assert.deepEqual(await page.evaluate(({ exe }) => desktop.launchApp({ exe }), CHAT), { ok: true });

  const query = { dirs: [GAME.dir], exes: [CHAT.exe] };
  const matches = async () => (await page.evaluate(asked => desktop.getRunningState(asked), query)).matches;
  const [game, app] = await matches();
  assert.deepEqual([game?.kind, app?.kind], ['dir', 'exe']);

  assert.equal(front(), 'Chatter');
  const focus = (entry: object) => page.evaluate(target => desktop.focusRunning(target), entry);
  assert.deepEqual(await focus({ pid: game?.pid, ...GAME }), { ok: true });
  assert.equal(front(), 'Orbit');

  const shutDown = (entry: object) => page.evaluate(target => desktop.closeRunning(target), entry);
  assert.deepEqual(await shutDown(GAME), { ok: true, result: 'shutdown', via: 'graceful' });
  assert.deepEqual(await shutDown(CHAT), { ok: true, result: 'shutdown', via: 'family' });
  assert.deepEqual(await matches(), []);
});

test('the launch transition ends when the game shows, and a reload gives Escape back', async () => {
  const reason = await page.evaluate(async exe => {
    const dismissed = new Promise(resolve => desktop.onLaunchOverlayDismiss(payload => resolve(payload.reason)));
    await desktop.launchOverlayOpen();
    await desktop.launchGame({ exe });
    return dismissed;
  }, GAME.exe);
  assert.equal(reason, 'focus');
  assert.equal(pc.pressKey('Escape'), true);
  await page.reload();
  await until(() => !pc.pressKey('Escape'));
});

test('the Guide button leads to the hub and back, and pulses reach the controller', async () => {
  pc.desktop.toFront(pc.desktop.list().find(({ title }) => title === 'Orbit')?.handle ?? 0);
  await page.evaluate(() => desktop.setHomeButtonEnabled(true));
  pc.gamepad.pressGuide();
  await until(() => front() === 'Zolvarin');

  // The way back is seen by the hidden page that reads the controllers. Pressed at once, it would count as the same press.
  const hidden = platform.windows.all().at(-1);
  await until(() => hidden?.runScript('typeof desktop === "object"'));
  await hidden?.runScript(`const pressedAt = Date.now() + 400; navigator.getGamepads = () => [{
    id: 'Xbox', mapping: 'standard', connected: true, buttons: Array(17).fill({ pressed: Date.now() > pressedAt }),
  }]`);
  await until(() => front() === 'Orbit');

  await until(async () => (await page.evaluate(() => desktop.rumble({ strong: 1, duration: 40 }))).ok);
  assert.deepEqual(pc.gamepad.pulses, [{ left: 65_535, right: 0, ms: 40 }]);
});
