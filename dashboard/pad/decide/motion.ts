// How the stick moves the cursor, and how the highlight takes a target's shape. Times are in seconds.
import { distance, type Point, pointBetween } from './geometry.ts';
import { DEFAULT_DEADZONE, positiveOr } from './input.ts';

export const USUAL_FRAME_SECONDS = 0.016;

export const easeOut = (progress: number) => 1 - (1 - Math.min(1, progress)) ** 3;

/** The part of the remaining way that one step covers; the same travel at every frame rate. */
const approach = (rate: number, dt?: number) => 1 - Math.exp(-rate * positiveOr(dt, USUAL_FRAME_SECONDS));

/** The dead zone is round and the curve acts along the stick's direction, so a diagonal push keeps its angle. */
export function stickVector(lx = 0, ly = 0, deadzone?: number, curve?: number) {
  const least = positiveOr(deadzone, DEFAULT_DEADZONE);
  const mag = Math.hypot(lx, ly);
  if (mag <= least) return { x: 0, y: 0, defl: 0, mag };
  const defl = Math.min(1, (mag - least) / (1 - least));
  const shaped = defl ** positiveOr(curve, 1.6);
  return { x: (lx / mag) * shaped, y: (ly / mag) * shaped, defl, mag };
}

export const velocityStep = (vx: number, vy: number, toX: number, toY: number, damp?: number, dt?: number) =>
  pointBetween({ x: vx, y: vy }, { x: toX, y: toY }, approach(positiveOr(damp, 14), dt));

/** Assistance never moves the cursor further than `maxStep` at a time. */
export function cappedPull(px: number, py: number, x: number, y: number, maxStep?: number): Point {
  const from = { x: px, y: py };
  const way = distance(from, { x, y });
  const cap = positiveOr(maxStep, 0);
  return way <= cap ? { x, y } : pointBetween(from, { x, y }, cap / way);
}

const MORPH_FIELDS = ['x', 'y', 'w', 'h', 'rad'] as const;

export type MorphBox = Record<(typeof MORPH_FIELDS)[number], number>;

/** The free cursor's own size. */
export const MORPH_SEED_SIZE = 28;
const MORPH_REST_PX = 0.6;

export function morphSeed(x: number, y: number): MorphBox {
  const rad = MORPH_SEED_SIZE / 2;
  return { x: x - rad, y: y - rad, w: MORPH_SEED_SIZE, h: MORPH_SEED_SIZE, rad };
}

/** Close to the wanted box it takes it exactly, so that it comes to rest. */
export function morphStepRect(current: MorphBox, wanted: MorphBox, rate?: number, dt?: number): MorphBox {
  const part = approach(positiveOr(rate, 16), dt);
  const next = { ...current };
  for (const field of MORPH_FIELDS) next[field] += (wanted[field] - current[field]) * part;
  return MORPH_FIELDS.every(field => Math.abs(wanted[field] - next[field]) <= MORPH_REST_PX) ? { ...wanted } : next;
}
