// Measures how evenly a page draws.
import type { Page } from 'puppeteer-core';

/** The 95th percentile of the time from frame to frame while something happens, in ms. */
export async function frameTime(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const times: number[] = [];
    Object.assign(globalThis, { frameTimes: times });
    const note = (now: number) => {
      times.push(now);
      if (Reflect.get(globalThis, 'frameTimes') === times) requestAnimationFrame(note);
    };
    requestAnimationFrame(note);
  });
  await act();
  const times = (await page.evaluate('frameTimes')) as number[];
  const gaps = times.slice(1).map((time, index) => time - (times[index] ?? 0));
  return gaps.sort((a, b) => a - b)[Math.floor(0.95 * gaps.length)] ?? 0;
}
