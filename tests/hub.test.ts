import assert from 'node:assert/strict';
import { existsSync, rmSync } from 'node:fs';
import { test } from 'node:test';
import { DESKTOP } from '../bridge/desktop.ts';
import { startHost } from '../host/start/start.ts';
import { joinPath } from '../platform/paths.ts';
import { createStandIn } from '../platform/standin/index.ts';
import { leaveOldStorage, openHub } from './hub.ts';
import { libraryOf } from './library.ts';
import { application } from './page.ts';
import { until } from './until.ts';

test('the dashboard alone has the bridge, and the host answers it', async () => {
  const hub = await openHub();
  assert.deepEqual(await hub.page.evaluate('Object.keys(desktop)'), Object.keys(DESKTOP));
  assert.equal(await hub.page.evaluate('desktop.getVersion()'), hub.platform.app.version);
  assert.equal(await hub.page.evaluate('desktop.mainDiag().then(log => log.ok)'), true);

  const inFrame = await hub.page.evaluate(async () => {
    const frame = document.createElement('iframe');
    frame.src = '/app/dashboard.html';
    const loaded = new Promise(resolve => frame.addEventListener('load', resolve));
    document.body.append(frame);
    await loaded;
    return typeof (frame.contentWindow as Window & { desktop?: unknown }).desktop;
  });
  assert.equal(inFrame, 'undefined');
  await hub.close();
});

test('the page comes back with its bridge after its process has crashed', async () => {
  const { page, platform, close } = await openHub();
  const crashed = new Promise<void>(resolve => platform.windows.all()[0]?.on('crashed', resolve));
  const session = await page.createCDPSession();
  session.send('Page.crash').catch(() => {}); // nobody is left to answer
  await crashed;
  await page.waitForFunction('desktop.getVersion() && document.querySelector(".topbar")');
  await close();
});

test('what the page stores is there at the next start', async () => {
  const first = await openHub();
  await first.page.evaluate(() => localStorage.setItem('test-note', 'kept'));
  await first.close({ keepPc: true });
  const second = await openHub({ pcFolder: first.pcFolder });
  assert.equal(await second.page.evaluate(() => localStorage.getItem('test-note')), 'kept');
  await second.close();
});

test('a library comes back when the engine has lost its storage', async () => {
  const first = await openHub({ storage: libraryOf(3) });
  const { pc, app } = first.platform;
  const inProfile = (name: string) => pc.locate(joinPath(app.profileDir(), name));
  await until(() => existsSync(inProfile('page-storage.json')));
  await first.close({ keepPc: true });
  rmSync(inProfile('Default\\Local Storage'), { recursive: true });
  const second = await openHub({ pcFolder: first.pcFolder });
  await second.page.waitForFunction(`document.querySelectorAll('.lib-tile').length === 3`);
  await second.close();
});

test('the library of a version that ran from disk comes over', async () => {
  const pcFolder = await leaveOldStorage({ 'test-note': 'old ♥', 'zolvarin-pins-v1': '["a","b"]' });
  const hub = await openHub({ pcFolder });
  assert.equal(await hub.page.evaluate(() => localStorage.getItem('test-note')), 'old ♥');
  assert.equal(await hub.page.evaluate(() => localStorage.getItem('zolvarin-pins-v1')), '["a","b"]');
  await hub.close();
});

test('a second start brings the first to the front and ends', async () => {
  const hub = await openHub();
  const woken = new Promise<void>(resolve => hub.platform.app.on('secondInstance', resolve));
  hub.platform.windows.all()[0]?.minimize();
  const exitCode = await new Promise(exit => {
    startHost(createStandIn({ appDir: application, pcFolder: hub.pcFolder, unseen: true, exit }));
  });
  assert.equal(exitCode, 0);
  await woken;
  assert.equal(hub.platform.windows.all()[0]?.isMinimized(), false);
  await hub.close();
});
