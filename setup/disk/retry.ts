// Virus scanners and closing programs hold files for a moment, so a refused step is tried again for a while.
import type { Clock } from '../../platform/platform.ts';

interface RetryOutcome {
  ok: boolean;
  attempts: number;
  elapsedMs: number;
  /** The last failure; null on success. */
  lastErr: unknown;
}

interface Patience {
  budgetMs: number;
  pauseMs: number | (() => number);
}

/** Always makes one attempt; the budget is looked at only after a failed one. */
export async function retry(clock: Clock, { budgetMs, pauseMs }: Patience, step: () => void): Promise<RetryOutcome> {
  const start = clock.now();
  for (let attempts = 1; ; attempts++) {
    try {
      step();
      return { ok: true, attempts, elapsedMs: clock.now() - start, lastErr: null };
    } catch (lastErr) {
      const elapsedMs = clock.now() - start;
      if (elapsedMs >= budgetMs) return { ok: false, attempts, elapsedMs, lastErr };
    }
    await clock.sleep(typeof pauseMs === 'number' ? pauseMs : pauseMs());
  }
}

/** Looks again after each pause, until nothing is left or the budget is spent. Answers what is left. */
export async function waitUntilNone<Item>(
  clock: Clock,
  { budgetMs, pauseMs }: { budgetMs: number; pauseMs: number },
  first: Item[],
  stillLeft: (items: Item[]) => Item[] | Promise<Item[]>,
): Promise<Item[]> {
  const deadline = clock.now() + budgetMs;
  let left = first;
  while (left.length && clock.now() < deadline) {
    await clock.sleep(pauseMs);
    left = await stillLeft(left);
  }
  return left;
}
