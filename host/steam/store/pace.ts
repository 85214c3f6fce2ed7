// The store limits bursts of app-details requests, so those who share a pace ask 350 ms apart.
import type { Clock } from '../../../platform/platform.ts';

const APPDETAILS_MIN_GAP_MS = 350;

/** Await it before every such request. */
export function createAppdetailsPace({ now, sleep }: Clock) {
  let lastAppdetailsAt = 0;
  return async function paceAppdetails() {
    const wait = APPDETAILS_MIN_GAP_MS - (now() - lastAppdetailsAt);
    if (wait > 0) await sleep(wait);
    lastAppdetailsAt = now();
  };
}
