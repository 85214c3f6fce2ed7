// How the gold particles of the launch move: in from the window's edges, breathing as the logo, and away again.
// Plain numbers in, plain numbers out; `particles.ts` draws them.
import { between } from '../../../common/random.ts';

export interface Point {
  x: number;
  y: number;
}

/** The logo's place in the window. */
interface Stage {
  width: number;
  height: number;
  centre: Point;
  logoSize: number;
}

export interface Particle extends Point {
  /** Where it belongs in the logo. */
  target: Point;
  from: Point;
  /** Bends its way in. */
  control: Point;
  delayMs: number;
  flightMs: number;
  radius: number;
  /** An index into the palette. */
  shade: number;
  /** In radians; keeps neighbours from swaying as one. */
  phase: number;
  alpha: number;
  /** On the way out: pixels per second, and the alpha that it had when it left. */
  drift: Point;
  leftWith: number;
}

export const SHADES = ['#fff3cf', '#f9e7ae', '#f0d48a', '#e6c56e', '#d9b45b', '#c9a24a'];

const OUTSIDE_PX = 12;
const BREATH_MS = 2400;
const SWELL = 0.045;
const FADE_MS = 500;

export function stageOf(width: number, height: number): Stage {
  const smaller = Math.min(width, height);
  return {
    width,
    height,
    centre: { x: width / 2, y: height / 2 - Math.min(20, 0.02 * height) },
    logoSize: Math.min(300, 0.52 * smaller),
  };
}

/** A random point just outside one of the four edges. */
function pointOutside({ width, height }: Stage): Point {
  const along = Math.random();
  const edges = [
    { x: along * width, y: -OUTSIDE_PX },
    { x: width + OUTSIDE_PX, y: along * height },
    { x: along * width, y: height + OUTSIDE_PX },
    { x: -OUTSIDE_PX, y: along * height },
  ] as const;
  return edges[Math.floor(4 * Math.random()) as 0 | 1 | 2 | 3];
}

/** `spot` is its place in the logo, each side counted from 0 to 1. */
export function spawn(spot: Point, stage: Stage, formed: boolean): Particle {
  const { centre, logoSize } = stage;
  const target = { x: centre.x + (spot.x - 0.5) * logoSize, y: centre.y + (spot.y - 0.5) * logoSize };
  const from = pointOutside(stage);
  const swirl = between(0.14, 0.44) * (Math.random() < 0.5 ? -1 : 1);
  return {
    ...(formed ? target : from),
    target,
    from,
    control: {
      x: (from.x + target.x) / 2 - (target.y - from.y) * swirl,
      y: (from.y + target.y) / 2 + (target.x - from.x) * swirl,
    },
    delayMs: formed ? 0 : between(0, 300),
    flightMs: between(1250, 1900),
    radius: between(1.1, 2.6),
    shade: Math.floor(SHADES.length * Math.random()),
    phase: between(0, 2 * Math.PI),
    alpha: formed ? 0.9 : 0,
    drift: { x: 0, y: 0 },
    leftWith: 0,
  };
}

/** Answers whether it has arrived. */
export function fly(particle: Particle, sinceStartMs: number): boolean {
  const progress = Math.min(1, (sinceStartMs - particle.delayMs) / particle.flightMs);
  if (progress < 0) {
    particle.alpha = 0;
    return false;
  }
  const left = (1 - progress) ** 4;
  const done = 1 - left;
  const { from, control, target } = particle;
  particle.x = left * left * from.x + 2 * left * done * control.x + done * done * target.x;
  particle.y = left * left * from.y + 2 * left * done * control.y + done * done * target.y;
  particle.alpha = Math.min(0.92, 3 * progress);
  return progress === 1;
}

/** How much larger than itself the logo is now. */
export const breathAt = (sinceFormedMs: number) =>
  1 + SWELL * (0.5 - 0.5 * Math.cos((2 * Math.PI * sinceFormedMs) / BREATH_MS));

export function breathe(particle: Particle, { centre }: Stage, breath: number, now: number) {
  const { target, phase } = particle;
  particle.x = centre.x + (target.x - centre.x) * breath + 0.7 * Math.sin(0.0016 * now + phase);
  particle.y = centre.y + (target.y - centre.y) * breath + 0.7 * Math.cos(0.0013 * now + 1.7 * phase);
  particle.alpha = 0.8 + 0.18 * Math.sin(0.0011 * now + 2.3 * phase);
}

/** Straight away from the logo's centre, from wherever it is. */
export function leave(particle: Particle, { centre }: Stage) {
  const [dx, dy] = [particle.x - centre.x, particle.y - centre.y];
  const speed = between(16, 46) / (Math.hypot(dx, dy) || 1);
  particle.drift = { x: dx * speed, y: dy * speed };
  particle.leftWith = Math.max(0.15, particle.alpha);
}

/** 0 when it sets out, 1 when nothing is left to see. */
export const fadeAt = (sinceLeavingMs: number) => Math.min(1, sinceLeavingMs / FADE_MS);

export function driftAway(particle: Particle, fade: number, stepMs: number) {
  particle.x += (particle.drift.x * stepMs) / 1000;
  particle.y += (particle.drift.y * stepMs) / 1000;
  particle.alpha = particle.leftWith * (1 - fade);
}
