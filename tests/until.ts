// Waits for conditions, so that no test depends on the machine's speed.
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';

/** Waits for what will happen soon; a test that waits in vain says for what. */
export async function until(condition: () => unknown, limitMs = 30_000) {
  for (const end = Date.now() + limitMs; !(await condition()); await sleep(5)) {
    if (Date.now() > end) throw new Error(`This did not happen in time: ${condition}`);
  }
}

/**
 * For a page that the host loads: the test's own connection learns of the new document later than the host does,
 * and what it asks meanwhile goes to the old one and fails.
 */
export const untilLoaded = (page: Page) =>
  until(
    () => page.evaluate(`/^http:.*[/]$/.test(location.href) && document.readyState === 'complete'`).catch(() => false),
    90_000,
  );
