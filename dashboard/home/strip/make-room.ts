// The covers spring aside for the selected one. The row is laid out once, with everything in its new place;
// the way there is only shown, so that no frame of it lays out the row again.
import { settlesAtOnce } from '../../core/motion/motion.ts';
import { tiles } from './camera.ts';

/** As the style sheet gives it, in parts of a cover's width. */
const ROOM = 0.075;

/** On a longer way the whole row glides, and nobody sees single covers move aside. */
const MOST_TILES = 12;

const SPRING = { duration: 500, easing: 'cubic-bezier(0.34, 1.4, 0.5, 1)' };

/** How far each cover had to go when it last set out, in px. */
const ways = new WeakMap<Element, { px: number; animation: Animation }>();

function stillToGo(tile: Element) {
  const way = ways.get(tile);
  const progress = way?.animation.effect?.getComputedTiming().progress;
  way?.animation.cancel();
  return way && typeof progress === 'number' ? way.px * (1 - progress) : 0;
}

/** How many rooms of the selected cover lie before a tile. */
const roomsBefore = (index: number, selected: number) => (index < selected ? 0 : index === selected ? 1 : 2);

export function makeRoom(from: number, to: number) {
  if (settlesAtOnce() || Math.abs(to - from) > MOST_TILES) return;
  const room = ROOM * ((tiles()[to] as HTMLElement | undefined)?.offsetWidth ?? 0);
  for (let index = Math.min(from, to); index <= Math.max(from, to); index++) {
    const tile = tiles()[index];
    if (!tile) continue;
    const px = stillToGo(tile) + room * (roomsBefore(index, from) - roomsBefore(index, to));
    ways.set(tile, { px, animation: tile.animate([{ translate: `${px}px` }, {}], SPRING) });
  }
}
