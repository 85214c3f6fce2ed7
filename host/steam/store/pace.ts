// The store limits bursts, so requests that share a pace start some time apart.
import type { Clock } from '../../../platform/platform.ts';

/** Await it before every such request. */
export function createPace({ now, sleep }: Clock, gapMs: number) {
  let lastStartAt = 0;
  return async function pace() {
    // When the PC's clock is set back, the last start lies in the future.
    const wait = Math.min(gapMs, lastStartAt + gapMs - now());
    if (wait > 0) await sleep(wait);
    lastStartAt = now();
  };
}
