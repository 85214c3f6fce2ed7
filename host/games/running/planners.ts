// The decisions behind "Focus" and "Shut down": plain tables in, plain answers out.
import type { RunningMatch } from '../../../bridge/games.ts';
import { LAUNCH_BIG_MIN_H, LAUNCH_BIG_MIN_W } from './launch-overlay.ts';

/** One top-level window of the desktop, hidden ones included. */
export interface WindowRow {
  /** The handle in decimal. */
  hwnd: string;
  pid: number;
  visible: boolean;
  /** Minimised. */
  iconic: boolean;
  /** The length of its title. */
  title: number;
  /** In pixels, as if it were not minimised; 0 when unreadable. */
  area: number;
}

interface ShutdownPlan {
  gracefulOnly: boolean;
  /** The processes that may be ended, in order. */
  kill: number[];
}

const uniquePids = (pids: number[]) => [...new Set(pids)].filter(pid => pid > 0);

/** All processes of one running entry, and the one the page knows. */
export const familyPids = (matches: readonly Pick<RunningMatch, 'pid'>[], extraPid = 0): number[] =>
  uniquePids([...matches.map(({ pid }) => pid), extraPid]);

/** A window that shows something beats a hidden one, whatever their sizes. */
const windowScore = ({ visible, title, iconic, area }: WindowRow) =>
  (visible ? 100 : 0) +
  (title > 0 ? 40 + Math.min(20, title) : 0) +
  (iconic ? 0 : 6) +
  (area > 0 ? Math.min(30, Math.floor(area / 50_000)) : -60);

/** The handle of the family's window that a user means, or null when it has none at all. */
export function planFocusWindow(windows: readonly WindowRow[], family: readonly number[]): string | null {
  let best: WindowRow | null = null;
  for (const row of windows) {
    if (!row.hwnd || row.pid <= 0 || !family.includes(row.pid)) continue;
    if (!best || windowScore(row) > windowScore(best)) best = row;
  }
  return best?.hwnd ?? null;
}

const isGameSized = ({ area }: WindowRow) => area >= LAUNCH_BIG_MIN_W * LAUNCH_BIG_MIN_H;

/**
 * The window that "Focus" leads to. Of an app, the windows of its own programs come first. Of a game, the largest does:
 * its launcher may stay open behind it, and be the only one that is not minimised.
 */
export function planEntryWindow(windows: readonly WindowRow[], family: readonly number[], own?: readonly number[]) {
  // Every program has windows of no size, for Windows' own use.
  const usable = windows.filter(({ area }) => area > 0);
  const shown = usable.filter(({ visible, title }) => visible && title > 0);
  const large = shown.filter(row => isGameSized(row) && family.includes(row.pid));
  const meant = own ? planFocusWindow(shown, own) : large.toSorted((one, other) => other.area - one.area)[0]?.hwnd;
  return meant ?? planFocusWindow(usable, family);
}

/** An app that lives in the tray without any window shows itself when it is started again. */
export const planTrayRelaunch = (entry: { exe: string; familyPids: readonly number[]; hwnd: string | null }): boolean =>
  Boolean(entry.exe) && entry.familyPids.length > 0 && !entry.hwnd;

// Windows' idle and system processes have the ids up to this one.
const LAST_SYSTEM_PID = 4;

/** Without a folder to trust nothing is ended: the matches might be other people's programs. */
export function planShutdown(entry: { root: string; matchPids: readonly number[]; hubPid: number }): ShutdownPlan {
  if (!entry.root) return { gracefulOnly: true, kill: [] };
  const mayEnd = (pid: number) => pid > LAST_SYSTEM_PID && pid !== entry.hubPid;
  return { gracefulOnly: false, kill: uniquePids([...entry.matchPids]).filter(mayEnd) };
}
