// Reads the connected controllers: which one is in use, and which buttons went down since the last frame.
import { isButtonDown, listedPads } from '../core/gamepads.ts';

/** In the standard mapping. */
export const BUTTON = {
  cross: 0,
  circle: 1,
  triangle: 3,
  l1: 4,
  r1: 5,
  select: 8,
  up: 12,
  down: 13,
  left: 14,
  right: 15,
  guide: 16,
} as const;

export const padDown = ({ buttons }: Gamepad, index: number) => isButtonDown(buttons[index]);

export function padAxis({ axes }: Gamepad, index: number) {
  const value = axes?.[index] ?? 0;
  return Number.isFinite(value) ? value : 0;
}

export const downButtons = (pad: Gamepad) => [...pad.buttons.keys()].filter(index => padDown(pad, index));

const identityOf = ({ index, id }: Pick<Gamepad, 'index' | 'id'>) => `${index} ${id}`;

/** The pad that last showed fresh input. */
export const activePad = { index: -1, id: '' };

const FRESH_INPUT = 2;
/** Keeps the choice from flapping between two pads that are both in use. */
const ACTIVE_BONUS = 0.5;

function padActivity(pad: Gamepad) {
  const pushes = Array.from(pad.axes ?? [], Math.abs).filter(push => push > 0.4);
  return 2 * downButtons(pad).length + pushes.reduce((sum, push) => sum + push, 0);
}

/** The pad to read: the busiest one, else the one that was used last. */
export function padFirst(pads = listedPads()): Gamepad | null {
  const scores = pads.map(pad => padActivity(pad) + (identityOf(pad) === identityOf(activePad) ? ACTIVE_BONUS : 0));
  const best = Math.max(...scores);
  const pad = pads[scores.indexOf(best)] ?? null;
  if (pad && best >= FRESH_INPUT) Object.assign(activePad, { index: pad.index, id: pad.id });
  return pad;
}

/** Each pad's buttons that were down at the last frame. */
let padPrev = new Map<string, number[]>();

/** After a pause, whatever is held counts as held already. */
export const forgetButtons = () => padPrev.clear();

/**
 * The buttons of `active` that went down since the last call. Every pad is followed, so a button that is held
 * on a pad that has just come, or has just become the active one, is no press.
 */
export function takePresses(pads: Gamepad[], active: Gamepad | null): number[] {
  const before = active && padPrev.get(identityOf(active));
  padPrev = new Map(pads.map(pad => [identityOf(pad), downButtons(pad)]));
  return active && before ? downButtons(active).filter(button => !before.includes(button)) : [];
}
