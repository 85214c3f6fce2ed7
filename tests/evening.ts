// What every journey through the whole hub waits for, whatever it is steered with.
import type { Page } from 'puppeteer-core';

/**
 * The user sees the trailer: Steam's stream, or the video site's where a busy PC has not started the stream in time.
 * Without a network only a stored stream can play.
 */
export const filmRuns = (page: Page) =>
  page.waitForFunction(() => {
    const part = (selector: string) => document.querySelector(`#trailer-frame > ${selector}`);
    const stream = part('video') as HTMLVideoElement | null;
    return stream
      ? stream.currentTime > 0.3
      : part('iframe') && !part(':is(#trailer-spin, #trailer-retry):not(.hidden)');
  });

/** Moves the page's clock on until the screensaver shows a game. */
export async function leaveAlone(page: Page) {
  await page.evaluate('{ const { now } = Date; Date.now = () => now() + 16 * 60_000; }');
  await page.waitForSelector('#screensaver.on .ss-art.on');
}
