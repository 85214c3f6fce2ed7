// Chooses the one target of a frame, and lets snapping pull the cursor toward it.
import { settings } from '../../core/stores/settings.ts';
import { centreOf, isInside } from '../decide/geometry.ts';
import { SCROLL_INPUT_QUIET_MS } from '../decide/input.ts';
import { cappedPull } from '../decide/motion.ts';
import { nextLock } from '../decide/target-lock.ts';
import { PAD_TUNE, state } from '../state.ts';
import { controlAt, drivingFocus, isCursorAtFocus, padTargetValid } from '../targets.ts';
import { placeCursor } from './travel.ts';

const PULL_PX_PER_SECOND = 1100;

const ifValid = (element: HTMLElement | null) => (padTargetValid(element) ? element : null);

function lockOn(locked: HTMLElement | null, now: number) {
  const under = ifValid(controlAt(state.padPos));
  const isNear = locked !== null && isInside(state.padPos, locked.getBoundingClientRect(), PAD_TUNE.TARGET_HYST);
  const lock = nextLock(
    { target: locked, challenger: state.padCandEl, challengerSince: state.padCandSince },
    {
      aimedAt: ifValid(state.padSnapEl) ?? under,
      holds: isNear && (!under || under === locked),
      now,
      dwellMs: PAD_TUNE.TARGET_DWELL_MS,
    },
  );
  state.padTargetEl = lock.target;
  state.padCandEl = lock.challenger;
  state.padCandSince = lock.challengerSince;
}

function pull(home: HTMLElement | null, dt: number) {
  const { padPos, padCandEl, padSnapPull, padMagnetPull } = state;
  if (home && isInside(padPos, home.getBoundingClientRect())) return;
  const toward = [padSnapPull, padMagnetPull].find(point => point && (!padCandEl || point.el === padCandEl));
  if (toward) placeCursor(cappedPull(padPos.x, padPos.y, toward.x, toward.y, Math.max(4, PULL_PX_PER_SECOND * dt)));
}

/** The focus is no longer under the cursor. When the page has moved it, as its own press may do, the cursor goes after it. */
function followFocus(focus: HTMLElement, now: number) {
  const to = centreOf(focus.getBoundingClientRect());
  const movedByPage = state.padLastNav === 'dpad' && now - state.padLastUserScrollAt > SCROLL_INPUT_QUIET_MS;
  if (movedByPage && controlAt(to) === focus) state.padGlide = { from: state.padPos, to, t0: now, el: focus };
  else state.padFocusEl = null;
}

/** The D-pad's focus comes first; the free cursor has a target only with snapping. A resting stick is never pulled. */
export function chooseTarget(defl: number, dt: number, now: number) {
  if (state.padFocusEl && !isCursorAtFocus(state.padFocusEl)) followFocus(state.padFocusEl, now);
  const focus = drivingFocus();
  if (focus || !settings.padSnap) {
    state.padTargetEl = focus;
    state.padCandEl = null;
    return;
  }
  const locked = ifValid(state.padTargetEl);
  state.padTargetEl = locked;
  if (now < state.padViewSettleUntil) return;
  lockOn(locked, now);
  if (defl > 0 && !state.padGlide) pull(state.padTargetEl ?? locked, dt);
}
