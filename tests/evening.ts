// What every journey through the whole hub waits for, whatever it is steered with.
import type { Page } from 'puppeteer-core';

export const filmRuns = (page: Page) =>
  page.waitForFunction(`document.querySelector('#trailer-frame video')?.currentTime > 0.3`);

/** Moves the page's clock on until the screensaver shows a game. */
export async function leaveAlone(page: Page) {
  await page.evaluate('{ const { now } = Date; Date.now = () => now() + 16 * 60_000; }');
  await page.waitForSelector('#screensaver.on .ss-art.on');
}
