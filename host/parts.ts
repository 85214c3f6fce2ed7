// What every host service may ask for; each takes only what it uses.
import type { DesktopPushes } from '../bridge/desktop.ts';
import type { Platform, ShellWindow } from '../platform/platform.ts';

export interface HostParts {
  platform: Platform;
  /** Writes one line of the host diagnostics log: the feature's tag and what happened. */
  mainDiag(tag: string, message: string): void;
  /** The hub's main window, else the focused window, else none. */
  getWindow(): ShellWindow | null;
  /** Sends news to the dashboard; dropped while the main window does not exist. */
  push<Name extends keyof DesktopPushes>(name: Name, news: DesktopPushes[Name]): void;
}
