// What counts as input, which device has the page, and when a held button repeats.

export type InputMode = 'pad' | 'mouse';

export const DEFAULT_DEADZONE = 0.15;

/** A tuning value, unless it is missing or makes no sense. */
export const positiveOr = (value: number | undefined, otherwise: number) => (value && value > 0 ? value : otherwise);

/** `lmag` and `rmag` are how far the left and the right stick are pushed. */
export function isRealPadInput(sample?: { anyBtn?: boolean; lmag?: number; rmag?: number }, deadzone?: number) {
  const { anyBtn = false, lmag = 0, rmag = 0 } = sample ?? {};
  const least = positiveOr(deadzone, DEFAULT_DEADZONE);
  return anyBtn || lmag > least || rmag > least;
}

/** The device that was used last has the page, at once. */
export function nextInputMode(current: InputMode, kind: string, isSupported: boolean): InputMode {
  if (!isSupported || ['mouse', 'key', 'wheel'].includes(kind)) return 'mouse';
  return kind === 'pad' ? 'pad' : current;
}

export const REPEAT_DELAY_MS = 350;
/** As long as a hop's glide, so that each has ended when the next begins. */
export const REPEAT_INTERVAL_MS = 130;

interface Repeat {
  /** The held button; 0 for none. */
  dir: number;
  since: number;
  /** When the next repeat is due; 0 until that was first worked out. */
  next: number;
}

export const NO_REPEAT: Repeat = { dir: 0, since: 0, next: 0 };

/** A late frame gets every step that fell due meanwhile. A released direction never resumes by itself. */
export function repeatDue(state: Repeat | undefined, heldDir: number, now: number): { state: Repeat; steps: number } {
  if (!state?.dir || heldDir !== state.dir) return { state: NO_REPEAT, steps: 0 };
  const due = state.next || state.since + REPEAT_DELAY_MS;
  const steps = now < due ? 0 : Math.floor((now - due) / REPEAT_INTERVAL_MS) + 1;
  return { state: { ...state, next: due + steps * REPEAT_INTERVAL_MS }, steps };
}

interface TabLayer {
  id: string;
  open: boolean;
  tabCount: number;
  z?: number;
}

/** The topmost open layer that has tabs; the earlier of two equals. */
export function bumperOwner(layers: readonly (TabLayer | null)[] = []): string | null {
  let owner: TabLayer | null = null;
  for (const layer of layers) {
    if (layer?.open && layer.tabCount >= 2 && (!owner || (layer.z ?? 0) > (owner.z ?? 0))) owner = layer;
  }
  return owner?.id ?? null;
}

export const SCROLL_INPUT_QUIET_MS = 500;
export const SCROLL_SETTLE_MS = 200;

/** A resting cursor must not pull a card back into view while the user scrolls it away. A time of 0 is "never". */
export function ensureVisibleAllowed(question?: {
  viaHop?: boolean;
  now?: number;
  lastUserScrollAt?: number;
  lastScrollMoveAt?: number;
}) {
  if (!question) return false;
  const { viaHop = false, now = 0, lastUserScrollAt = 0, lastScrollMoveAt = 0 } = question;
  const isRecent = (at: number, withinMs: number) => at !== 0 && now - at < withinMs;
  return viaHop || !(isRecent(lastUserScrollAt, SCROLL_INPUT_QUIET_MS) || isRecent(lastScrollMoveAt, SCROLL_SETTLE_MS));
}
