// Bounds the cache's loads. What the page waits for goes before every pre-fetch.

const MAX_FETCHES = 16;

export function createFetchPool() {
  const waiting = { demand: [] as (() => void)[], warm: [] as (() => void)[] };
  let running = 0;

  /** Runs the task once a slot is free; the slot is held until the task ends. */
  return async function pooled<Result>(queue: keyof typeof waiting, task: () => Promise<Result>): Promise<Result> {
    if (running < MAX_FETCHES) running++;
    else await new Promise<void>(start => waiting[queue].push(start));
    try {
      return await task();
    } finally {
      const next = waiting.demand.shift() ?? waiting.warm.shift();
      if (next) next();
      else running--;
    }
  };
}
