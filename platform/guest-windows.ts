// Where a window stands that a guest view has opened, whichever shell runs.
import type { WindowBounds } from './platform.ts';

/** The hub's top bar stays free: it leads back. */
const BAR_PX = 100;
const GAP_PX = 16;
const MOST = { width: 1000, height: 760 };

/** In the middle of the window below it, as far as there is room. */
export function placeGuestWindow(below: WindowBounds): WindowBounds {
  const width = Math.min(MOST.width, below.width - 2 * GAP_PX);
  const height = Math.min(MOST.height, below.height - BAR_PX - GAP_PX);
  return {
    x: Math.round(below.x + (below.width - width) / 2),
    y: Math.round(below.y + Math.max(BAR_PX, (below.height - height) / 2)),
    width,
    height,
  };
}
