// Moves the cursor: along a glide to the D-pad's focus, or freely by the stick.
import { clamp } from '../../../common/clamp.ts';
import { settings } from '../../core/stores/settings.ts';
import { centreOf, type Point, pointBetween } from '../decide/geometry.ts';
import { easeOut, type stickVector, velocityStep } from '../decide/motion.ts';
import { PAD_TUNE, state } from '../state.ts';
import { hasSize } from '../targets.ts';
import { padMagnet, padSnap } from './assist.ts';

const BRAKING = 3.5;
const REST_PX_PER_SECOND = 4;

type Stick = ReturnType<typeof stickVector>;

export function placeCursor({ x, y }: Point) {
  state.padPos = { x: clamp(x, 0, innerWidth - 1), y: clamp(y, 0, innerHeight - 1) };
}

/** While its element is being scrolled into view, the glide rides along and starts over. */
function glideOn(glide: NonNullable<typeof state.padGlide>, now: number) {
  // A control that has gone meanwhile has an empty box in the window's corner, where the cursor would scroll.
  const box = glide.el.getBoundingClientRect();
  if (hasSize(box)) glide.to = centreOf(box);
  const progress = Math.max(0, now - glide.t0) / PAD_TUNE.GLIDE_MS;
  placeCursor(pointBetween(glide.from, glide.to, easeOut(progress)));
  state.padVel = { x: 0, y: 0 };
  if (progress < 1) return;
  state.padGlide = state.padScrollAnim?.el === glide.el ? { ...glide, from: state.padPos, t0: now } : null;
}

function steer({ x, y, defl }: Stick, dt: number) {
  const { MAX_SPEED, DAMP } = PAD_TUNE;
  const length = Math.hypot(x, y);
  state.padDeflNow = defl;
  if (defl > 0) {
    state.padLastNav = 'cursor';
    state.padSteered = true;
  }
  if (length > 0.001) state.padStickDir = { x: x / length, y: y / length };

  const speed = velocityStep(
    state.padVel.x,
    state.padVel.y,
    x * MAX_SPEED,
    y * MAX_SPEED,
    defl > 0 ? DAMP : BRAKING * DAMP,
    dt,
  );
  const rests = defl === 0 && Math.max(Math.abs(speed.x), Math.abs(speed.y)) < REST_PX_PER_SECOND;
  state.padVel = rests ? { x: 0, y: 0 } : speed;
  placeCursor({ x: state.padPos.x + state.padVel.x * dt, y: state.padPos.y + state.padVel.y * dt });
  if (!settings.padSnap) return;
  padMagnet(defl);
  padSnap(defl);
}

export function moveCursor(stick: Stick, dt: number, now: number) {
  state.padSnapEl = null;
  state.padSnapPull = null;
  state.padMagnetPull = null;
  if (state.padGlide) glideOn(state.padGlide, now);
  else steer(stick, dt);
}
