// Playing on a real hub: the game is a process of its own, and the hub follows it.
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { installApp } from '../platform/standin/pc/install/apps.ts';
import { installStandaloneGame, installSteamGame } from '../platform/standin/pc/install/games.ts';
import { openHub } from './hub.ts';
import { until } from './until.ts';

/**
 * These paths link the stored entries to the processes that processOf looks up, so both sides must
 * spell them alike.
 */
const orbit = 'C:\\Games\\Orbit\\Orbit.exe';
const gone = 'C:\\Games\\Gone\\Gone.exe';
const quill = 'C:\\Program Files\\Quill\\Quill.exe';

/**
 * All tests share this one hub and run in order, so each starts from what the one before has left.
 * The pins fix the places of the icons: the second is Gone, the third Harrow Fen and the fourth
 * Straggler.
 */
const { page, platform, close } = await openHub({
  storage: {
    'zolvarin-setup-done-v1': '1',
    'zolvarin-custom-games-v1': [
      { id: 'orbit', name: 'Orbit', exe: orbit },
      { id: 'gone', name: 'Gone', exe: gone },
      { id: 'straggler', name: 'Straggler', exe: 'C:\\Games\\Straggler\\Straggler.exe' },
    ],
    'zolvarin-steam-sync-v1': { hours: {}, added: [{ title: 'Harrow Fen', appid: 7_770_010, hours: '' }] },
    'zolvarin-pins-v1': ['custom-orbit', 'custom-gone', '7770010', 'custom-straggler'],
    'zolvarin-apps-v1': [{ title: 'Quill', exe: quill }],
  },
  // Gone is stored and pinned above but deliberately not installed here, which gives the failing
  // launch its case.
  prepare({ pc }) {
    installStandaloneGame(pc, { name: 'Orbit', loadingMs: 200, single: false });
    installStandaloneGame(pc, { name: 'Straggler', opensBehind: true });
    installSteamGame(pc, { name: 'Harrow Fen', appid: 7_770_010 });
    installApp(pc, { name: 'Quill' });
  },
});
after(() => close());

const { pc } = platform;
/**
 * Finds the first process with exactly this path, and undefined once none is left, which the tests
 * use as proof that a program has ended.
 */
const processOf = (path: string) => pc.processes.list().find(running => running.path === path);
const text = (selector: string) => page.$eval(selector, element => element.textContent?.trim());
const showHub = () => pc.desktop.toFront(pc.desktop.list().find(({ title }) => title === 'Zolvarin')?.handle ?? 0);
const isCovered = () => page.$eval('#launch-overlay', overlay => overlay.checkVisibility());

test('a game plays until its player closes it', async () => {
  // Click and check happen in one script, with no timer or later task between them, so the cover
  // has to appear within the click itself.
  const covers = await page.$eval('#play-btn', button => {
    (button as HTMLElement).click();
    return document.getElementById('launch-overlay')?.checkVisibility();
  });
  assert.equal(covers, true);
  await until(() => pc.desktop.front()?.title === 'Orbit');
  const { pid = 0 } = processOf(orbit) ?? {};
  process.kill(pid, 0); // throws unless there is such a process on this machine

  await until(async () => !(await isCovered()));
  await until(async () => (await text('#play-label')) === 'Playing');

  // Back in the hub, Play leads to the same game.
  showHub();
  await page.click('#play-btn');
  await until(() => pc.desktop.front()?.title === 'Orbit');
  // The same pid shows that Play brought the running game forward and did not start a second one.
  assert.equal(processOf(orbit)?.pid, pid);

  // It crashes, and the next press starts it anew though the hub has not noticed yet.
  showHub();
  // page.click presses at the button's place on the screen, so a cover still lying there would
  // take the click.
  await until(async () => !(await isCovered()));
  pc.processes.end(pid);
  await page.click('#play-btn');
  await until(() => pc.desktop.front()?.title === 'Orbit');
  await until(async () => !(await isCovered()));
  // A new pid proves a fresh start, which the window's title alone could not tell from the old
  // game.
  assert.notEqual(processOf(orbit)?.pid, pid);

  pc.desktop.askToClose(pc.desktop.front()?.handle ?? 0);
  await until(async () => (await text('#play-label')) === 'Play Game');
  // The label has changed back by now, so the process must already be gone and needs no wait.
  assert.equal(processOf(orbit), undefined);
});

test('a game whose window opens behind the hub is brought forward', async () => {
  // The hub is shared, so this first waits until no launch from the test before covers the icons.
  await until(async () => !(await isCovered()));
  await page.click('.gicon:nth-child(4)');
  await page.click('#play-btn');
  await until(() => pc.desktop.front()?.title === 'Straggler');
  await until(async () => !(await isCovered()));
  // Closes the game so that it does not stay in front during the tests that follow.
  pc.desktop.askToClose(pc.desktop.front()?.handle ?? 0);
});

test('Play leads back to a game that Steam has started and would not start again', async () => {
  await until(async () => !(await isCovered()));
  await page.click('.gicon:nth-child(3)');
  await page.click('#play-btn');
  await until(() => pc.desktop.front()?.title === 'Harrow Fen');
  // The hub has to know that the game runs before it is brought forward, or the next press would
  // test a launch in progress.
  await until(async () => (await text('#play-label')) === 'Playing');
  showHub();
  await until(async () => !(await isCovered()));
  await page.click('#play-btn');
  await until(() => pc.desktop.front()?.title === 'Harrow Fen');

  // Its end is news to Steam for some seconds. Play starts it again at once all the same.
  const { pid, handle = 0 } = pc.desktop.front() ?? {};
  pc.desktop.askToClose(handle);
  // Only the cover is waited for, not the label, so Play is pressed while Steam may still count
  // the game as running.
  await until(async () => !(await isCovered()));
  await page.click('#play-btn');
  await until(() => pc.desktop.front()?.title === 'Harrow Fen');
  assert.notEqual(pc.desktop.front()?.pid, pid);
  await until(async () => !(await isCovered()));
  pc.desktop.askToClose(pc.desktop.front()?.handle ?? 0);
});

test('a game that is no longer there leaves the hub as it was', async () => {
  await until(async () => !(await isCovered()));
  await page.click('.gicon:nth-child(2)');
  await page.click('#play-btn');
  // Only the beginning is compared, because the reason after the colon comes from the failed
  // start.
  await until(async () => (await text('#toast'))?.startsWith("Couldn't launch Gone: "));
  await until(async () => !(await isCovered()));
  // Shows that the hub still reacts after the failure. It also leaves the Apps view open, which
  // the next test needs, as it clicks a tile without changing the view.
  await page.click('#tab-apps');
  assert.equal(await page.$eval('#view-apps', view => view.checkVisibility()), true);
});

test('a program opens from the Apps view and is shut down there', async () => {
  await page.click('.app-tile');
  await until(() => processOf(quill));
  await page.waitForSelector('.run-chip .dots');
  await page.click('.run-chip .dots');
  await page.click('#rm-close');
  await until(async () => (await text('#toast')) === 'Quill shut down.');
  // Checked without a wait: the message may appear only after the process has really ended.
  assert.equal(processOf(quill), undefined);
  // The chip may outlast the message for a moment, so its removal is waited for.
  await until(async () => (await page.$('.run-chip')) === null);
});
