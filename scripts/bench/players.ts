// What the players cost: how soon a trailer shows, how the strip glides beside it, and what is left after many selections.
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { GAMES } from '../../platform/standin/catalog.ts';
import { frameTime } from '../../tests/frames.ts';
import { openHub } from '../../tests/hub.ts';

const PINS = 60;
const ROUNDS = 3;
const RESTS_PER_ROUND = 12;

/** All pinned, and each matched to a made-up game, so some have a stream and some an embed. */
function pinned(): Record<string, unknown> {
  const games = Array.from({ length: PINS }, (_, index) => {
    const { name, appid } = GAMES[index % RESTS_PER_ROUND] ?? {};
    return { id: `g${index}`, name, steamAppid: appid };
  });
  return { 'zolvarin-custom-games-v1': games, 'zolvarin-pins-v1': games.map(({ id }) => `custom-${id}`) };
}

const select = (page: Page, index: number) => page.evaluate(`document.querySelectorAll('.gicon')[${index}].click()`);

const trailerRuns = (page: Page) =>
  page.waitForFunction(
    `document.querySelector('#trailer-frame > :is(video, iframe)') && document.querySelector('#trailer-spin.hidden')`,
    { timeout: 60_000 },
  );

const playersStarted = async (page: Page) =>
  Number(await page.evaluate(`__playbackDiag().filter(line => line.startsWith('[trailers] playing the')).length`));

/** In the page, so that a slow connection to the browser does not slow the race. */
const race = (page: Page) =>
  page.evaluate(async () => {
    for (const tile of [...document.querySelectorAll<HTMLElement>('.gicon')].slice(1)) {
      tile.click();
      await new Promise(resolve => setTimeout(resolve, 40));
    }
  });

/** By the wheel, which moves the strip and keeps the selection. */
async function glide(page: Page) {
  await page.hover('#strip-viewport');
  for (let step = 0; step < 24; step++) {
    await page.mouse.wheel({ deltaX: step < 12 ? 240 : -240 });
    await sleep(120);
  }
}

/** Rests on each game until its trailer runs, then leaves Home and counts what the page still holds. */
async function round(page: Page) {
  await page.click('#tab-home');
  for (let index = 0; index < RESTS_PER_ROUND; index++) {
    await select(page, index);
    await trailerRuns(page);
  }
  await page.click('#tab-collections');
  await sleep(2000);
  await (await page.createCDPSession()).send('HeapProfiler.collectGarbage');
  const { JSHeapUsedSize = 0, Nodes, JSEventListeners } = await page.metrics();
  return `${(JSHeapUsedSize / 2 ** 20).toFixed(1)} MB, ${Nodes} nodes, ${JSEventListeners} listeners`;
}

export async function report(): Promise<[string, string][]> {
  const { page, close } = await openHub({ storage: pinned(), screen: { width: 1920, height: 1080 } });
  const rows: [string, string][] = [];
  const addMs = (what: string, ms: number) => rows.push([what, `${ms.toFixed(1)} ms`]);
  try {
    await page.keyboard.press('Shift');
    await trailerRuns(page);
    const before = await playersStarted(page);
    await race(page);
    await trailerRuns(page);
    rows.push([`trailers started by a race through ${PINS} games`, String((await playersStarted(page)) - before)]);

    for (let count = 1; count <= ROUNDS; count++) {
      rows.push([`held after ${count * RESTS_PER_ROUND} trailers and songs`, await round(page)]);
    }

    await page.click('#tab-home');
    const start = performance.now();
    await select(page, 0);
    await trailerRuns(page);
    addMs('from a selection to its stream playing, with the 400 ms settle', performance.now() - start);
    await page.evaluate(`document.querySelector('#trailer-frame video').loop = true`);
    // In turns, and the best of each: a busy moment of the machine would otherwise decide the comparison.
    const best = { play: Infinity, pause: Infinity };
    for (let count = 0; count < ROUNDS; count++) {
      for (const order of ['play', 'pause'] as const) {
        await page.evaluate(`document.querySelector('#trailer-frame video').${order}()`);
        best[order] = Math.min(best[order], await frameTime(page, () => glide(page)));
      }
    }
    addMs('frame time of the gliding strip, trailer playing', best.play);
    addMs('frame time of the gliding strip, trailer paused', best.pause);
  } finally {
    await close();
  }
  return rows;
}
