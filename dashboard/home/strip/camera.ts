// The strip's camera: where the row of covers is scrolled to, and who moves it.
// It follows the user's attention only. Background work never moves it.
import { clamp } from '../../../common/clamp.ts';
import { byId, zoomOf } from '../../core/ui/dom.ts';
import type { ScrollOwner } from '../api.ts';
import { state } from '../state.ts';

export const viewport = () => byId('strip-viewport');
export const tiles = () => byId('strip-track').children;

// ---- who owns the scroll position

/** Every naming of an owner begins a new generation: a scroll that settles in an older one means nothing. */
export const scroll = { owner: 'app' as ScrollOwner, generation: 0 };

export function stripOwnScroll(owner: ScrollOwner) {
  scroll.owner = owner;
  scroll.generation += 1;
}

const MOST_WRITES = 64;
/** Positions that the app itself wrote. Their scroll events come late, when they could be taken for the user's. */
const appWrites: number[] = [];

export function noteAppStripWrite(left: number) {
  appWrites.push(left);
  if (appWrites.length > MOST_WRITES) appWrites.shift();
}

/** The browser may round a position to a part of a pixel. */
export const isAppWrite = (left: number) => appWrites.some(written => Math.abs(written - left) < 1);

// ---- the glide

const SHORTEST_GLIDE_MS = 240;
const LONGEST_GLIDE_MS = 720;
const GLIDE_MS_PER_PX = 0.22;

let glide: object | null = null;

export const isGliding = () => glide !== null;

/** The row stays where the glide has brought it. */
export function stripAnimCancel() {
  if (!glide) return;
  glide = null;
  updateStripFade();
}

const easeInOut = (t: number) => (t < 0.5 ? 2 * t * t : 1 - (2 - 2 * t) ** 2 / 2);

function write(left: number) {
  viewport().scrollLeft = left;
  noteAppStripWrite(left);
}

/** A glide under way is replaced. */
function stripAnimTo(target: number) {
  const from = viewport().scrollLeft;
  const distance = target - from;
  if (Math.abs(distance) < 2) return write(target);

  const mine = {};
  glide = mine;
  viewport().classList.remove('at-start', 'at-end');
  const startedAt = performance.now();
  const durationMs = Math.min(SHORTEST_GLIDE_MS + GLIDE_MS_PER_PX * Math.abs(distance), LONGEST_GLIDE_MS);

  const step = () => {
    if (glide !== mine) return;
    const passed = (performance.now() - startedAt) / durationMs;
    if (passed >= 1) {
      write(target);
      stripAnimCancel();
      return;
    }
    write(Math.round(from + distance * easeInOut(passed)));
    requestAnimationFrame(step);
  };
  step();
}

// ---- bringing a tile into comfortable view, the selected one unless told

/** Room on each side for the selected cover's growth. */
const GROWTH_PX = 12;

/** How far the camera must move; 0 while the tile can be seen well enough. */
function distanceToComfort(left: number, right: number, width: number, position: number) {
  const edge = 0.07 * width;
  const inset = Math.max(28, 0.1 * width);
  // The first two tiles stand near the left edge by nature.
  const isAtHome = position <= 0 && state.sel <= 1 && left >= 0 && right <= width;
  if (left < edge) return isAtHome ? 0 : left - inset;
  if (right > width - edge) return right - (width - inset);
  return 0;
}

const furthest = (view: HTMLElement) => Math.max(0, view.scrollWidth - view.clientWidth);

export function centerStrip(tile = tiles()[state.sel]) {
  if (!state.visible.length || !tile) return;
  const view = viewport();
  const tileBox = tile.getBoundingClientRect();
  const viewBox = view.getBoundingClientRect();
  if (!tileBox.width || !viewBox.width) return;

  const zoom = zoomOf(view);
  const left = (tileBox.left - viewBox.left) / zoom - GROWTH_PX;
  const right = left + tileBox.width / zoom + 2 * GROWTH_PX;
  const distance = distanceToComfort(left, right, view.clientWidth, view.scrollLeft);
  if (Math.abs(distance) < 2) return;
  const target = clamp(Math.round(view.scrollLeft + distance), 0, furthest(view));
  if (Math.abs(target - view.scrollLeft) < 2) return;
  stripOwnScroll('app');
  stripAnimTo(target);
}

/**
 * After the window changed its size. A position beyond the row's new end has been moved back by the browser,
 * which must not count as the user's own scroll.
 */
export function clampStrip() {
  const view = viewport();
  const last = furthest(view);
  if (view.scrollLeft < last) return;
  stripAnimCancel();
  stripOwnScroll('app');
  write(last);
}

/** The row fades out only towards covers that cannot be seen. */
export function updateStripFade() {
  const view = viewport();
  const { scrollLeft, scrollWidth, clientWidth, classList } = view;
  classList.toggle('at-start', scrollLeft <= 1);
  classList.toggle('at-end', scrollLeft >= scrollWidth - clientWidth - 1);
}
