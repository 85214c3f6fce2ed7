// Scrolling by the right stick, and by the cursor at the window's edges.
import { topWindow } from '../../core/ui/windows.ts';
import { PAD_TUNE, state } from '../state.ts';
import { elementAt } from '../targets.ts';
import { advanceScroll } from './into-view.ts';
import { inScrollUnits, padScroller, padScrollerX } from './scrollers.ts';

/** The user scrolls: a scroll into view gives way. */
export function padNoteUserScroll() {
  state.padLastUserScrollAt = performance.now();
  state.padScrollAnim = null;
}

function edgeDirection(position: number, size: number) {
  if (state.padGlide) return 0;
  if (position <= PAD_TUNE.EDGE_PX) return -1;
  return position >= size - PAD_TUNE.EDGE_PX - 1 ? 1 : 0;
}

/** From a window's heading or buttons, the stick scrolls what the window shows. */
const verticalScroller = (source: Element | null) =>
  padScroller(source) ?? (topWindow() && padScroller(elementAt({ x: innerWidth / 2, y: innerHeight / 2 })));

/** `stick` is the right stick's shaped tilt, from −1 to 1. */
export function scrollStep(stick: number, dt: number, now: number) {
  const source = () => state.padTargetEl ?? state.padHoverEl ?? elementAt(state.padPos);
  const scroll = (scroller: Element | null, offset: 'scrollTop' | 'scrollLeft', speed: number) => {
    if (!scroller) return;
    scroller[offset] += inScrollUnits(speed * PAD_TUNE.SCROLL_SPEED * dt, scroller);
    padNoteUserScroll();
  };

  const down = stick || edgeDirection(state.padPos.y, innerHeight);
  if (down) scroll(verticalScroller(source()), 'scrollTop', down);
  else advanceScroll(now);
  const right = stick ? 0 : edgeDirection(state.padPos.x, innerWidth);
  if (right) scroll(padScrollerX(source()), 'scrollLeft', right);
}
