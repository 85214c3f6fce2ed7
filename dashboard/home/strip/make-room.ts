// The covers spring aside for the selected one. The row is laid out once, with everything in its new place;
// the movement is a transform, so that its frames need no layout.
import { settlesAtOnce } from '../../core/motion/motion.ts';
import { tiles } from './camera.ts';

/** As the style sheet gives it, in parts of a cover's width. */
const MARGIN = 0.075;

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

/** The selected cover has a margin on each side: how many of the two lie to the left of a tile. */
const marginsBefore = (index: number, selected: number) => (index < selected ? 0 : index === selected ? 1 : 2);

export function makeRoom(from: number, to: number) {
  if (settlesAtOnce() || Math.abs(to - from) > MOST_TILES) return;
  const margin = MARGIN * ((tiles()[to] as HTMLElement | undefined)?.offsetWidth ?? 0);
  for (let index = Math.min(from, to); index <= Math.max(from, to); index++) {
    const tile = tiles()[index];
    if (!tile) continue;
    const px = stillToGo(tile) + margin * (marginsBefore(index, from) - marginsBefore(index, to));
    ways.set(tile, { px, animation: tile.animate([{ translate: `${px}px` }, {}], SPRING) });
  }
}
