import { setTimeout as sleep } from 'node:timers/promises';

/** Waits for what will happen soon; a test that waits in vain says for what. */
export async function until(condition: () => unknown, limitMs = 5000) {
  for (const end = Date.now() + limitMs; !(await condition()); await sleep(5)) {
    if (Date.now() > end) throw new Error(`This did not happen in time: ${condition}`);
  }
}
