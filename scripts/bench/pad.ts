// The controller in a large Library: frame times while the stick moves and while the D-pad is held,
// and what one hop costs there and in a small one.
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { frameTime } from '../../tests/frames.ts';
import { plugGamepad, type ScriptedPad } from '../../tests/gamepad.ts';
import { libraryOf } from '../../tests/library.ts';
import { closeBrowser, openPage } from '../../tests/page.ts';

const WATCH_MS = 4000;

async function inLibrary(games: number, padSnap = false) {
  const settings = { 'zolvarin-settings-v1': { expReset052: true, padSnap } };
  const { page, close } = await openPage({ storage: { ...libraryOf(games), ...settings } });
  const pad = await plugGamepad(page);
  await pad.press('r1', 'r1', 'r1');
  await page.waitForFunction(`document.getElementById('lib-grid').childElementCount === ${games}`);
  await sleep(1500);
  await pad.press('down');
  return { page, pad, close };
}

async function circle(pad: ScriptedPad) {
  for (let step = 0; step < WATCH_MS / 100; step++) {
    await pad.sticks(0.5 * Math.cos(step / 3), 0.5 * Math.sin(step / 3));
    await sleep(100);
  }
  await pad.sticks(0, 0);
}

async function holdDown(pad: ScriptedPad) {
  await pad.hold('down');
  await sleep(WATCH_MS);
  await pad.release('down');
}

/** Finding the candidates is all of a hop that could grow with the library. */
const hopCost = (page: Page) =>
  page.evaluate(`(() => {
    const start = performance.now();
    for (let hop = 0; hop < 50; hop++) __padTest.candidates();
    return (performance.now() - start) / 50;
  })()`) as Promise<number>;

export async function report() {
  const rows: [string, string][] = [];
  const add = (what: string, ms: number) => rows.push([what, `${ms.toFixed(1)} ms`]);

  const empty = await openPage({ code: 'document.title = ""' });
  add('frame time, 95th percentile: an empty page', await frameTime(empty.page, () => sleep(WATCH_MS)));
  await empty.close();

  for (const padSnap of [false, true]) {
    const { page, pad, close } = await inLibrary(3000, padSnap);
    add(
      `  the stick moves over 3,000 games${padSnap ? ', with snapping' : ''}`,
      await frameTime(page, () => circle(pad)),
    );
    if (!padSnap) {
      add('  the D-pad is held', await frameTime(page, () => holdDown(pad)));
      add('a hop among 3,000 games', await hopCost(page));
    }
    await close();
  }

  // Long enough for the held D-pad to end among as many tiles as in the large one.
  const small = await inLibrary(300);
  await holdDown(small.pad);
  add('a hop among 300 games', await hopCost(small.page));
  await closeBrowser();
  return rows;
}
