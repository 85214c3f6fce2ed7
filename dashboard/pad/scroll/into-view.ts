// Scrolls the controller's target into view. The controller's own frames move it, so the cursor can ride along
// and the stick can stop it.
import { clamp } from '../../../common/clamp.ts';
import { easeOut } from '../decide/motion.ts';
import { type ScrollAnim, state } from '../state.ts';
import { padFaceEl } from '../targets.ts';
import { inScrollUnits, padScroller, padScrollerX } from './scrollers.ts';
import { padStripGuardArm } from './strip-guard.ts';

const START_INSET_PX = 6;
const END_INSET_PX = 8;
const TOP_BAR_PX = 96;

/** How far to scroll so that a stretch lies between two bounds; of one that is too long, its start. */
function shiftInto(start: number, end: number, least: number, most: number) {
  if (end - start > most - least || start < least) return start - least;
  return Math.max(0, end - most);
}

function scrollBy(sc: Element, shift: number, el: HTMLElement, axis?: 'x'): ScrollAnim | null {
  const from = axis ? sc.scrollLeft : sc.scrollTop;
  const to = Math.max(0, from + inScrollUnits(shift, sc));
  const way = Math.abs(to - from);
  return way < 1 ? null : { sc, axis, from, to, start: performance.now(), dur: clamp(0.55 * way, 160, 420), el };
}

function sideways(element: HTMLElement) {
  const scroller = padScrollerX(element);
  if (!scroller) return null;
  const [face, view] = [padFaceEl(element).getBoundingClientRect(), scroller.getBoundingClientRect()];
  const shift = shiftInto(face.left, face.right, view.left + START_INSET_PX, view.right - END_INSET_PX);
  return scrollBy(scroller, shift, element, 'x');
}

/** What shows of a scroller; of the page, what lies below the top bar. */
function visibleBand(scroller: Element) {
  if (scroller === document.documentElement) {
    const barBottom = document.querySelector('.topbar')?.getBoundingClientRect().bottom ?? 0;
    return { top: Math.max(TOP_BAR_PX, barBottom + START_INSET_PX), bottom: innerHeight };
  }
  const { top, bottom } = scroller.getBoundingClientRect();
  return { top: top + START_INSET_PX, bottom };
}

function shiftIntoBand(top: number, bottom: number, scroller: Element) {
  const band = visibleBand(scroller);
  return shiftInto(top, bottom, band.top, band.bottom - END_INSET_PX);
}

/** It stays where it is in the window, however far the scroller moves. */
function floatsOver(element: Element | null, scroller: Element | null): boolean {
  if (!element || element === scroller) return false;
  return getComputedStyle(element).position === 'fixed' || floatsOver(element.parentElement, scroller);
}

/** What scrolls an element up and down. */
function movingScroller(element: Element | null) {
  const scroller = element && padScroller(element);
  return floatsOver(element, scroller) ? null : scroller;
}

export function padEnsureVisible(element: HTMLElement) {
  if (!element.isConnected || element.closest('.topbar')) return;
  const along = sideways(element);
  if (along) {
    state.padScrollAnim = along;
    return padStripGuardArm(along.sc);
  }
  const scroller = movingScroller(element);
  if (!scroller) return;
  const { top, bottom } = element.getBoundingClientRect();
  const shift = shiftIntoBand(top, bottom, scroller);
  const within = scrollBy(scroller, shift, element);
  // A list may itself stand half out of the window or page that scrolls around it.
  const outer = movingScroller(scroller.parentElement);
  const around = outer && scrollBy(outer, shiftIntoBand(top - shift, bottom - shift, outer), element);
  if (within && around) scroller.scrollTop = within.to;
  state.padScrollAnim = around ?? within;
}

export function advanceScroll(now: number) {
  if (!state.padScrollAnim) return;
  const { sc, axis, from, to, start, dur } = state.padScrollAnim;
  const progress = Math.max(0, now - start) / dur;
  sc[axis ? 'scrollLeft' : 'scrollTop'] = from + (to - from) * easeOut(progress);
  if (progress >= 1) state.padScrollAnim = null;
}
