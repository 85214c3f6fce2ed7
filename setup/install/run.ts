// What one install is asked, what it answers, and what its steps share.
import type { CloseVerdict } from '../closing/close.ts';
import type { Detection } from '../closing/snapshot.ts';
import type { DeleteGuard } from '../disk/delete-guard.ts';
import type { SetupMachine } from '../machine.ts';
import type { InstallEvent } from '../records/events.ts';
import type { UpdateHandoff } from '../records/handoff.ts';
import type { SetupAdapter, ShortcutOutcome, ShortcutWishes } from '../registration/contract.ts';

export interface InstallRequest {
  installDir: string;
  adapter: SetupAdapter;
  /** Also the name of the new version folder. */
  version: string;
  /** The program tree to lay down. */
  sourceDir?: string;
  /** Copied by itself when there is no tree. */
  sourceExe?: string;
  createDesktop?: boolean;
  createStartMenu?: boolean;
  onProgress?(percent: number, text: string): void;
  handoff?: UpdateHandoff | null;
  hostToolPath?: string;
  /** Whose processes are closed; the install folder and its parent when there are none. */
  watchDirs?: string[] | null;
}

export interface InstallResult {
  ok: true;
  installDir: string;
  /** What shortcuts and the Launch button start. */
  exePath: string;
  uninstallerExe: string | null;
  removedStale: string[];
  /** What could not be removed. */
  sweepLeftovers: string[];
  shortcuts: ShortcutOutcome;
  shortcutFailures: ShortcutOutcome['failed'];
  deleteRefusals: string[];
  renamedFrom: string | null;
  /** The folder of the old product name could not be renamed this time. */
  renameFallback: boolean;
  removedStray: string | null;
  retiredNames: Record<'shortcuts' | 'registryKeys' | 'refusals', string[]>;
  layout: 'versioned' | 'single-file';
  payloadEntries: string[];
  events: InstallEvent[];
  closeVerdict: CloseVerdict | null;
  ladder: {
    close: { result: CloseVerdict['result']; processesSeen: number; detection: Detection } | null;
    oldTree: Record<'deletedNow' | 'scheduledReboot' | 'deferred', string[]>;
  };
  stub: { placed: 'now' | 'deferred' | 'unchanged' | 'absent'; version: string };
  stubDeferred: boolean;
  pointerFlipped: boolean;
  fromVersion: string | null;
  versionDir: string | null;
}

export interface InstallRun extends InstallRequest {
  machine: SetupMachine;
  guard: DeleteGuard;
  wishes: ShortcutWishes;
  progress(percent: number, text: string): void;
  /** Filled in as the steps go. */
  result: InstallResult;
}
