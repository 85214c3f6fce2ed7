// What the players' tests share: a clock that they turn by hand, and the log. Import it before the page's modules.
import { setImmediate as settled } from 'node:timers/promises';
import { answers } from '../../tests/made-up-host.ts';
import { storageOf, useStorage } from '../../tests/storage.ts';
import { diagLines } from '../core/diag.ts';
import type { Clock } from './clock.ts';

useStorage(storageOf({}));
console.info = () => {};
// Whoever asks finds that there is a network, and does not go on asking.
answers.fetchText = () => ({ ok: true, status: 200 });

const FRAME_MS = 20;

export function handClock() {
  let now = 0;
  const waits = new Set<{ at: number; act(): void }>();

  function after(ms: number, act: () => void, signal?: AbortSignal) {
    if (signal?.aborted) return;
    const giveUp = () => waits.delete(wait);
    const wait = {
      at: now + ms,
      act() {
        signal?.removeEventListener('abort', giveUp);
        act();
      },
    };
    waits.add(wait);
    signal?.addEventListener('abort', giveUp);
  }

  /** Runs what falls due, and lets promises settle in between. */
  async function pass(ms = 0) {
    const end = now + ms;
    for (;;) {
      await settled();
      const [next] = [...waits].filter(({ at }) => at <= end).sort((a, b) => a.at - b.at);
      if (!next) break;
      now = next.at;
      waits.delete(next);
      next.act();
    }
    now = end;
  }

  const clock: Clock = { now: () => now, after, nextFrame: (act, signal) => after(FRAME_MS, act, signal) };
  return { clock, pass, waiting: () => waits.size };
}

/** Answers a reader of the lines that are logged from now on, without their tags. */
export function watchLog() {
  const start = diagLines().length;
  return () =>
    diagLines()
      .slice(start)
      .map(line => line.replace(/^\[\w+\] /, ''));
}

export const video = (id: string, title: string, channel = 'Forge Studio', duration = '3:00') => ({
  id,
  title,
  channel,
  duration,
  thumb: '',
});
