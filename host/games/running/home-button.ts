// What a press of the controller's logo button does: the hub comes forward, or the user returns to
// the window they came from. Several observers report the same press, so one press must act once.
import type { WindowTarget } from './foreground.ts';

/** A press that comes sooner after the last one that acted is the same press, reported again. */
export const DEBOUNCE_MS = 350;

type HomePressResult =
  | 'disabled'
  | 'debounced'
  | 'busy'
  | 'no-memory'
  | 'restored'
  | 'restore-failed'
  | 'no-foreground'
  | 'raise-failed'
  | 'raised';

export interface HomeFocusDeps {
  isEnabled(): boolean;
  /** Whether the hub has the keyboard. */
  hubFocused(): Promise<boolean>;
  /** The window in front, unless it is the hub's. */
  foreground(): Promise<WindowTarget | null>;
  /** False when Windows refused. */
  focusHub(): Promise<boolean>;
  focusWindow(target: WindowTarget): Promise<boolean>;
  /** The last window of another program that was seen in front. */
  previousExternal(): WindowTarget | null;
  now(): number;
}

export function createHomeFocusToggle(deps: HomeFocusDeps) {
  /** Where the user came from. */
  let remembered: WindowTarget | null = null;
  let lastAcceptedAt = 0;
  let busy = false;

  async function goBack(pressedAt: number): Promise<HomePressResult> {
    const target = remembered ?? deps.previousExternal();
    remembered = null;
    if (!target?.hwnd) return 'no-memory';
    lastAcceptedAt = pressedAt;
    return (await deps.focusWindow(target).catch(() => false)) ? 'restored' : 'restore-failed';
  }

  async function raiseHub(pressedAt: number): Promise<HomePressResult> {
    const front = await deps.foreground().catch(() => null);
    if (!front?.hwnd) return 'no-foreground';
    // After a refused raise the user is still in the other window: the next press must try again.
    remembered = null;
    if (!(await deps.focusHub().catch(() => false))) return 'raise-failed';
    remembered = front;
    lastAcceptedAt = pressedAt;
    return 'raised';
  }

  return {
    async press(): Promise<HomePressResult> {
      if (!deps.isEnabled()) return 'disabled';
      const pressedAt = deps.now();
      if (pressedAt - lastAcceptedAt < DEBOUNCE_MS) return 'debounced';
      if (busy) return 'busy';
      busy = true;
      try {
        return (await deps.hubFocused()) ? await goBack(pressedAt) : await raiseHub(pressedAt);
      } finally {
        busy = false;
      }
    },
    state: () => ({ remembered: remembered && { hwnd: remembered.hwnd, pid: remembered.pid }, lastAcceptedAt }),
    forget() {
      remembered = null;
    },
  };
}
