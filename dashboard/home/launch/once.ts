// Keeps a double click from starting a program twice.
import { sleep } from '../../../common/sleep.ts';

/** Windows' own time for a double click. */
const DOUBLE_CLICK_MS = 500;

const underWay = new WeakSet<object>();

/** Does nothing while the same game or app is being started. */
export async function startOnce(target: object, start: () => Promise<void>) {
  if (underWay.has(target)) return;
  underWay.add(target);
  try {
    await Promise.all([start(), sleep(DOUBLE_CLICK_MS)]);
  } finally {
    underWay.delete(target);
  }
}
