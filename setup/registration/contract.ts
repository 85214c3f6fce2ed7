// What a registration of the hub holds, and what the Setup does with it wherever it is kept.
import { joinPath } from '../../platform/paths.ts';
import { APP_EXE_NAME, APP_NAME, PUBLISHER } from '../names.ts';

export interface InstallRecord {
  installDir: string;
  version?: string;
  layout?: string;
  currentVersion?: string;
  versionDir?: string;
  /** The launcher stub could not take its place yet: the next launch owes it. */
  stubDeferred?: boolean;
  uninstallExe?: string;
  displayIcon?: string;
}

export type ShortcutLocation = 'Desktop' | 'Start Menu';

export interface ShortcutWishes {
  desktop: boolean;
  startMenu: boolean;
  /** The Windows identity to stamp on each link, and the tool that can. */
  stampAumid?: string;
  hostToolPath?: string;
}

export interface ShortcutOutcome {
  created: string[];
  failed: { path: string; location: ShortcutLocation; error: string }[];
  stampFailures: { path: string; error: string }[];
}

export interface SetupAdapter {
  /** Folders that registrations name, strongest evidence first. */
  readInstallCandidatesSync(): string[];
  readRecordSync(): InstallRecord | null;
  /** Whether all of it was written. */
  writeRecord(record: InstallRecord, meta: { version: string }): Promise<boolean>;
  /** Whether the record and the uninstall entry are gone afterwards. */
  removeRegistration(): Promise<boolean>;
  createShortcuts(exePath: string, wishes: ShortcutWishes): Promise<ShortcutOutcome>;
  /** Has the command run once, at the user's next sign-in. Rejects when that cannot be arranged. */
  registerCleanupAgent(command: string): Promise<void>;
  unregisterCleanupAgent(): Promise<void>;
  /** Every link that an uninstall removes, taskbar pins included. */
  allShortcutPaths(): Promise<string[]>;
  legacyShortcutPaths(): Promise<string[]>;
  /** Removes the key of the old product name, once the current one exists. */
  removeLegacyRegistry(): Promise<string[]>;
}

/** What Windows shows and runs in its list of installed programs. */
export function uninstallEntryOf({ installDir, displayIcon, uninstallExe }: InstallRecord, version: string) {
  const appExe = joinPath(installDir, APP_EXE_NAME);
  return {
    DisplayName: APP_NAME,
    DisplayVersion: version,
    Publisher: PUBLISHER,
    InstallLocation: installDir,
    DisplayIcon: displayIcon || appExe,
    UninstallString: `"${uninstallExe || appExe}" --brisvale-uninstall`,
  };
}
