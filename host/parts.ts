// What every host service may ask for; each takes only what it uses.
import type { DesktopPushes } from '../bridge/desktop.ts';
import type { Platform, ShellWindow } from '../platform/platform.ts';

export interface HostParts {
  platform: Platform;
  /** Writes one line of the host diagnostics log: the feature's tag and what happened. */
  mainDiag(tag: string, message: string): void;
  /** The hub's main window, else the focused window, else none. */
  getWindow(): ShellWindow | null;
  /**
   * False while the dashboard runs on another port than the usual one, or from disk. Its library is then
   * not the user's, so what its lists leave out must not be deleted.
   */
  pageHasUserStorage(): boolean;
  /** Pushes to the dashboard; dropped while the main window does not exist. */
  push<Name extends keyof DesktopPushes>(name: Name, payload: DesktopPushes[Name]): void;
}
