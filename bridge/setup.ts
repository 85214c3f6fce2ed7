// The `setupApi` bridge of the Setup pages: one row per member, in the page's order.
import { type Answer, type HostSide, type PageSide, push, requestOf, requestWhole } from './contract.ts';

const nothing = () => ({});

interface SetupInfo {
  /** The face of this launch. */
  mode: string;
  version: string;
  installDir: string;
  alreadyInstalled: boolean;
}

export interface SetupProgress {
  percent: number;
  /** May be empty. */
  text: string;
}

export interface InstallOptions {
  installDir?: string;
  desktop?: boolean;
  startMenu?: boolean;
}

export interface InstallDone {
  installDir: string;
  exePath: string;
  renamedFrom: string | null;
  renameFallback: boolean;
  sweepLeftovers: string[];
  shortcutFailures: { location: string }[];
  notes: string[];
}

/** What the completion page reads of an uninstall's report. */
export interface UninstallResult {
  ok: boolean;
  installDirRemoved: boolean;
  dataKept: boolean;
  error?: string;
  /** What remained, in the user's words. */
  stragglerLabels: string[];
}

/** Stands among the stragglers when the data was to be deleted and is still there. */
export const DATA_FOLDER_LABEL = 'Your library and settings folder';

export const SETUP_API = {
  getInfo: requestOf<SetupInfo>()(nothing),
  install: requestWhole<InstallOptions, Answer<InstallDone>>(),
  chooseInstallDir: requestOf<Answer<{ path: string }> | { ok: false; canceled: true }>()(
    (startAt?: string) => startAt ?? '',
  ),
  launchInstalled: requestOf<
    { ok: true; exePath: string; deferred?: true } | { ok: false; error: string; exePath?: string }
  >()(nothing),
  beginUninstall: requestWhole<{ keepData?: boolean }, Answer<{ dryRun?: true }>>(),
  saveInstallReport: requestOf<Answer<{ fileName: string; path: string }>>()(nothing),
  /** The report of this helper's run, or null while there is none. */
  getUninstallResult: requestOf<UninstallResult | null>()(nothing),
  finishUninstall: requestOf<{ ok: true }>()(nothing),
  close: requestOf<{ ok: true }>()(nothing),
  onProgress: push<SetupProgress>(),
} as const;

export type SetupApi = PageSide<typeof SETUP_API>;
export type SetupHandlers = HostSide<typeof SETUP_API>;
