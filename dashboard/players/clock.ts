// Time as the players see it. Tests bring a clock of their own; every wait ends with the signal that it was given.

export interface Clock {
  /** Monotonic, in ms. */
  now(): number;
  after(ms: number, act: () => void, signal?: AbortSignal): void;
  nextFrame(act: () => void, signal: AbortSignal): void;
}

function wait(begin: (due: () => void) => number, cancel: (id: number) => void, act: () => void, signal?: AbortSignal) {
  if (signal?.aborted) return;
  const giveUp = () => cancel(id);
  const id = begin(() => {
    signal?.removeEventListener('abort', giveUp);
    act();
  });
  signal?.addEventListener('abort', giveUp);
}

export const pageClock: Clock = {
  now: () => performance.now(),
  after: (ms, act, signal) => wait(due => window.setTimeout(due, ms), clearTimeout, act, signal),
  nextFrame: (act, signal) => wait(requestAnimationFrame, cancelAnimationFrame, act, signal),
};

export function every(clock: Clock, ms: number, act: () => void, signal: AbortSignal) {
  const tick = () => {
    clock.after(ms, tick, signal);
    act();
  };
  clock.after(ms, tick, signal);
}
