// Every decision of the controller layer that plain numbers settle. No clock, page, device or setting is read here.
export {
  ACQ_MIN_DEFAULT,
  acquisitionDistance,
  DIR_BAND_TOL,
  DIR_EDGE_TOL,
  directionalPick,
  distToRect,
  effectiveRect,
} from './geometry.ts';
export {
  bumperOwner,
  ensureVisibleAllowed,
  isRealPadInput,
  nextInputMode,
  REPEAT_DELAY_MS,
  REPEAT_INTERVAL_MS,
  repeatDue,
  SCROLL_INPUT_QUIET_MS,
  SCROLL_SETTLE_MS,
} from './input.ts';
export { cappedPull, MORPH_SEED_SIZE, morphSeed, morphStepRect, stickVector, velocityStep } from './motion.ts';
export {
  isDualSensePad,
  isXInputPad,
  padKind,
  RUMBLE_DURATION_MS,
  rumbleEffect,
  rumblePan,
  rumbleRoute,
} from './rumble.ts';
