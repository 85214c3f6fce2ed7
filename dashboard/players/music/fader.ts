// Moves a level between 0 and 1 by the clock, so that a late frame lands where the fade should be.
import type { Clock } from '../clock.ts';
import { createGuard } from '../guard.ts';

export const FADE_IN_MS = 1500;
/** Each half of a song's return to its start. */
export const FADE_LOOP_MS = 2000;
export const FADE_SWITCH_MS = 800;

export function makeFader(clock: Clock, apply: (level: number) => void, level = 0) {
  const fade = createGuard();

  function set(next: number) {
    level = next;
    apply(level);
  }

  /** Replaces a running fade, whose `done` is then never called. */
  function toLevel(to: number, ms: number, done?: () => void) {
    const [from, start, signal] = [level, clock.now(), fade.raise()];
    const step = () => {
      const share = ms > 0 && from !== to ? (clock.now() - start) / ms : 1;
      set(share < 1 ? from + (to - from) * share : to);
      if (share < 1) clock.nextFrame(step, signal);
      else done?.();
    };
    step();
  }

  return { toLevel, snap: (to: number) => toLevel(to, 0), render: () => apply(level) };
}
