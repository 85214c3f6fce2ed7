// Cursor snapping: the magnet nudges the free cursor toward a near control, the snap lands it there.
// Both only work out a pull; the frame step decides whether it acts.
import {
  centreOf,
  distance,
  effectiveRect,
  isInside,
  nearestPoint,
  type Point,
  pointBetween,
  type Rect,
} from '../decide/geometry.ts';
import { type Candidate, padCandidates } from '../focus/candidates.ts';
import { PAD_TUNE, type Pull, state } from '../state.ts';
import { controlAt, padTargetExcluded } from '../targets.ts';

const { ACQ_MIN, MAGNET_PULL, MAGNET_RADIUS, SNAP_PULL, SNAP_RADIUS } = PAD_TUNE;

const STEERING = 0.02;
const ALIGN_BONUS_PX = 16;

/** 1 when the stick points at the box's centre, −1 when it points away; 0 while it rests. */
function alignment(box: Rect) {
  const { padPos, padStickDir, padDeflNow } = state;
  const centre = centreOf(box);
  const way = distance(padPos, centre);
  if (padDeflNow <= STEERING || way < 1) return 0;
  return ((centre.x - padPos.x) * padStickDir.x + (centre.y - padPos.y) * padStickDir.y) / way;
}

/** Of two neighbours, the one that the stick points at counts as nearer. */
const padAlignBonus = (box: Rect) => ALIGN_BONUS_PX * Math.max(0, alignment(box));

/** Nothing pulls back into the target that the stick steers out of. */
function padLeaving(element: HTMLElement) {
  if (element !== state.padTargetEl) return false;
  const box = element.getBoundingClientRect();
  return !isInside(state.padPos, box) && alignment(box) < 0;
}

/** A control, its point nearest to the cursor, the way there, and that way less the bonus. */
type Near = Pull & { d: number; score: number };

function measure(el: HTMLElement, box: Rect): Near {
  const point = nearestPoint(state.padPos, box);
  const d = distance(state.padPos, point);
  return { el, ...point, d, score: d - padAlignBonus(box) };
}

/** The first of equals. */
const bestOf = (all: Near[]) =>
  all.reduce<Near | null>((best, near) => (!best || near.score < best.score ? near : best), null);

// ---- small controls, which slip between the probes

const SCAN_EVERY_MS = 250;
const SCAN_EVERY_PX = 24;

let padAcqCache: { small: Candidate[]; at: number; from: Point } | null = null;

const padLaneScan = () => padCandidates().filter(({ r }) => r.width < ACQ_MIN || r.height < ACQ_MIN);

function padAcqLane(radius: number) {
  const now = performance.now();
  if (
    !padAcqCache ||
    now - padAcqCache.at > SCAN_EVERY_MS ||
    distance(padAcqCache.from, state.padPos) > SCAN_EVERY_PX
  ) {
    padAcqCache = { small: padLaneScan(), at: now, from: state.padPos };
  }
  const small = padAcqCache.small
    .filter(({ el }) => !padLeaving(el))
    .map(({ el, r }) => measure(el, effectiveRect(r, ACQ_MIN)));
  return bestOf(small.filter(({ d }) => d < radius));
}

// ---- probing around the cursor

type Offset = readonly [number, number];

const cross = (px: number): Offset[] => [
  [0, 0],
  [px, 0],
  [-px, 0],
  [0, px],
  [0, -px],
];
const corners = (px: number): Offset[] => [
  [px, px],
  [-px, px],
  [px, -px],
  [-px, -px],
];

const MAGNET_PROBES = cross(26);
const SNAP_PROBES = [...cross(0.62 * SNAP_RADIUS), ...corners(0.44 * SNAP_RADIUS)];

function nearestControl(probes: Offset[], radius: number, beyondPx: number) {
  const hits = probes.flatMap(([dx, dy]) => controlAt({ x: state.padPos.x + dx, y: state.padPos.y + dy }) ?? []);
  const measured = hits
    .filter(hit => !padTargetExcluded(hit) && !padLeaving(hit))
    .map(hit => measure(hit, hit.getBoundingClientRect()));
  const probed = bestOf(measured.filter(({ score }) => score > beyondPx && score < radius));
  const small = padAcqLane(radius);
  return small && small.d > beyondPx && small.d < (probed?.score ?? radius) ? small : probed;
}

const pullToward = (near: Near | null, fraction: number): Pull | null =>
  near && { el: near.el, ...pointBetween(state.padPos, near, fraction) };

/** A hard push always wins. */
export function padMagnet(defl: number) {
  const near = defl > 0.85 ? null : nearestControl(MAGNET_PROBES, MAGNET_RADIUS, 0.5);
  state.padMagnetPull = pullToward(near, MAGNET_PULL * (1 - defl) * 0.35);
}

export function padSnap(defl: number) {
  const near = defl > 0.55 ? null : nearestControl(SNAP_PROBES, SNAP_RADIUS, Number.NEGATIVE_INFINITY);
  const pull = pullToward(near, SNAP_PULL * (1 - defl));
  state.padSnapPull = pull;
  if (!pull) return;
  const landing = effectiveRect(pull.el.getBoundingClientRect(), ACQ_MIN);
  if (isInside(pull, landing) || isInside(state.padPos, landing)) state.padSnapEl = pull.el;
}
