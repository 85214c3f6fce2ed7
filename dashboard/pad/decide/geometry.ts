// Points and boxes in window pixels, and which box lies in a direction.
import { clamp } from '../../../common/clamp.ts';
import { positiveOr } from './input.ts';

export interface Point {
  x: number;
  y: number;
}

export interface Rect {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const centreOf = ({ left, top, right, bottom }: Rect): Point => ({
  x: (left + right) / 2,
  y: (top + bottom) / 2,
});

export const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/** Edges count as inside. */
export const isInside = ({ x, y }: Point, { left, top, right, bottom }: Rect, marginPx = 0) =>
  x >= left - marginPx && x <= right + marginPx && y >= top - marginPx && y <= bottom + marginPx;

export const nearestPoint = ({ x, y }: Point, { left, top, right, bottom }: Rect): Point => ({
  x: clamp(x, left, right),
  y: clamp(y, top, bottom),
});

export const pointBetween = (from: Point, to: Point, fraction: number): Point => ({
  x: from.x + (to.x - from.x) * fraction,
  y: from.y + (to.y - from.y) * fraction,
});

export const rectAround = ({ x, y }: Point, width: number, height: number) => ({
  left: x - width / 2,
  top: y - height / 2,
  right: x + width / 2,
  bottom: y + height / 2,
  width,
  height,
});

export const ACQ_MIN_DEFAULT = 44;

/** A small control is aimed at as if each of its sides had the least size. */
export function effectiveRect(rect: Rect, minSize?: number) {
  const least = positiveOr(minSize, ACQ_MIN_DEFAULT);
  return rectAround(centreOf(rect), Math.max(rect.right - rect.left, least), Math.max(rect.bottom - rect.top, least));
}

export const distToRect = (x: number, y: number, rect: Rect) => distance({ x, y }, nearestPoint({ x, y }, rect));

export const acquisitionDistance = (x: number, y: number, rect: Rect, minSize?: number) =>
  distToRect(x, y, effectiveRect(rect, minSize));

/** How far a candidate may reach back over the edge that is being left. */
export const DIR_EDGE_TOL = 10;
/** How far beside the current row or column a candidate may lie. */
export const DIR_BAND_TOL = 6;
const SAME_GAP_PX = 0.5;

/** Turns a box so that the pressed direction points to the right. */
function facingRight({ left, top, right, bottom }: Rect, dx: number, dy: number): Rect {
  if (dx > 0) return { left, right, top, bottom };
  if (dx < 0) return { left: -right, right: -left, top, bottom };
  if (dy > 0) return { left: top, right: bottom, top: left, bottom: right };
  return { left: -bottom, right: -top, top: left, bottom: right };
}

interface NavItem {
  el: unknown;
  r: Rect;
}

/** The nearest candidate that really lies in the direction; with none, the focus stays. */
export function directionalPick<Item extends NavItem>(
  current: NavItem | null,
  candidates: readonly Item[],
  dx: number,
  dy: number,
): Item | null {
  if (!current || (!dx && !dy)) return null;
  const from = facingRight(current.r, dx, dy);
  const origin = centreOf(from);
  let best: { item: Item; gap: number; offset: number } | null = null;
  for (const item of candidates) {
    const to = facingRight(item.r, dx, dy);
    const centre = centreOf(to);
    const gap = to.left - from.right;
    if (item.el === current.el || gap < -DIR_EDGE_TOL || centre.x <= origin.x) continue;
    if (to.bottom < from.top - DIR_BAND_TOL || to.top > from.bottom + DIR_BAND_TOL) continue;
    const offset = Math.abs(centre.y - origin.y);
    if (!best || gap < best.gap - SAME_GAP_PX || (gap <= best.gap + SAME_GAP_PX && offset < best.offset)) {
      best = { item, gap, offset };
    }
  }
  return best?.item ?? null;
}
