// How things appear: they rise into place.
import { settlesAtOnce } from './motion.ts';

const EASE = 'cubic-bezier(0.22, 1, 0.36, 1)';

const entrances = new WeakMap<Element, Animation>();

/** Plays anew at each call. */
export function enter(element: Element, { risePx, ms, delayMs = 0 }: { risePx: number; ms: number; delayMs?: number }) {
  if (settlesAtOnce()) return;
  entrances.get(element)?.cancel();
  const timing = { duration: ms, delay: delayMs, easing: EASE, fill: 'backwards' } as const;
  entrances.set(element, element.animate([{ opacity: 0, translate: `0 ${risePx}px` }, {}], timing));
}
