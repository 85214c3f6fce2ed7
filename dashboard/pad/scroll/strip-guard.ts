// The strip selects the game that a user's scroll ends on. The controller's scroll into view must not count as one.
import { home } from '../../home/api.ts';
import { state } from '../state.ts';

const QUIET_MS = 200;

let padStripGuard: { sc: Element; lastLeft: number; quietSince: number } | null = null;

export function padStripGuardArm(sc: Element) {
  if (sc.id !== 'strip-viewport') return;
  home.ask.stripOwnScroll('app');
  padStripGuard = { sc, lastLeft: sc.scrollLeft, quietSince: 0 };
}

export function padStripGuardClear() {
  padStripGuard = null;
}

export function padStripGuardTick(now: number) {
  const guard = padStripGuard;
  if (!guard) return;
  const left = guard.sc.scrollLeft;
  const isScrolling = state.padScrollAnim?.sc === guard.sc;
  if (isScrolling) home.ask.noteAppStripWrite(left);
  if (isScrolling || left !== guard.lastLeft) Object.assign(guard, { lastLeft: left, quietSince: 0 });
  else if (!guard.quietSince) guard.quietSince = now;
  else if (now - guard.quietSince >= QUIET_MS) padStripGuardClear();
}
