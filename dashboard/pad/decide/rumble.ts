// How strong a pulse is, and by which way it reaches the controller.
import type { InputMode } from './input.ts';

export const RUMBLE_DURATION_MS = 70;
const RUMBLE_EDGE = 0.3;
const RUMBLE_OFFSIDE = 0.04;
const RUMBLE_MID = 0.19;

/** The strong motor is the left one: a pulse is felt on the side where its target is. */
export function rumblePan(centerX: number, viewW: number) {
  if (viewW > 0 && centerX < viewW / 3) return { strong: RUMBLE_EDGE, weak: RUMBLE_OFFSIDE };
  if (viewW > 0 && centerX > (2 * viewW) / 3) return { strong: RUMBLE_OFFSIDE, weak: RUMBLE_EDGE };
  return { strong: RUMBLE_MID, weak: RUMBLE_MID };
}

export function rumbleEffect(question?: {
  enabled?: boolean;
  mode: InputMode;
  newTarget: boolean;
  centerX: number;
  viewW: number;
}) {
  if (!question || question.enabled === false || question.mode !== 'pad' || !question.newTarget) return null;
  const { strong, weak } = rumblePan(question.centerX, question.viewW);
  return { duration: RUMBLE_DURATION_MS, strongMagnitude: strong, weakMagnitude: weak };
}

interface PadDescription {
  index?: number;
  /** This pad gave the input that is being answered. */
  active?: boolean;
  hasActuator?: boolean;
  id?: string;
}

export function padKind({ id = '' }: PadDescription) {
  if (/dualsense|dualshock|054c|wireless controller|playstation/i.test(id)) return 'dualsense';
  return /xbox|xinput|045e|360 controller/i.test(id) ? 'xinput' : '';
}

export const isDualSensePad = (pad: PadDescription) => padKind(pad) === 'dualsense';
export const isXInputPad = (pad: PadDescription) => padKind(pad) === 'xinput';

/** "renderer": the page pulses the pad itself. "xinput": the host does. */
type Route = { route: 'renderer'; index: number } | { route: 'xinput' } | { route: null; reason: string };

const WHY_NOT = {
  xinput: 'xinput-pad-no-actuator',
  dualsense: 'dualsense-no-actuator',
  '': 'active-pad-no-actuator',
};

/** No other pad ever rumbles in place of the one in use. */
export function rumbleRoute(pads: readonly PadDescription[] = [], platform = ''): Route {
  const active = pads.find(pad => pad.active);
  const eligible = active ? [active] : pads;
  const own = eligible.find(pad => pad.hasActuator);
  if (own) return { route: 'renderer', index: own.index ?? pads.indexOf(own) };
  if (platform.toLowerCase() === 'win32' && eligible.some(isXInputPad)) return { route: 'xinput' };
  if (active) return { route: null, reason: WHY_NOT[padKind(active)] };
  return { route: null, reason: pads.length > 0 ? 'no-actuator' : 'no-pads' };
}
