// The store limits bursts of app-details requests, so the whole host asks at one pace.
import type { Clock } from '../../platform/platform.ts';

const APPDETAILS_MIN_GAP_MS = 350;

/** Make one for the host and await it before every such request. */
export function createAppdetailsPace({ now, sleep }: Clock) {
  let lastAppdetailsAt = 0;
  return async function paceAppdetails() {
    const wait = APPDETAILS_MIN_GAP_MS - (now() - lastAppdetailsAt);
    if (wait > 0) await sleep(wait);
    lastAppdetailsAt = now();
  };
}
