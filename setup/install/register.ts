// Tells Windows about an installed version.
import { joinPath } from '../../platform/paths.ts';
import { APP_EXE_NAME, APP_USER_MODEL_ID, HOST_EXE_NAME, LAYOUT_VERSIONED, UNINSTALL_EXE_NAME } from '../names.ts';
import type { SetupAdapter, ShortcutWishes } from '../registration/contract.ts';

interface InstalledVersion {
  installDir: string;
  version: string;
  versionDir: string;
  stubDeferred: boolean;
}

export const registerVersion = (adapter: SetupAdapter, installed: InstalledVersion) =>
  adapter.writeRecord(
    {
      ...installed,
      layout: LAYOUT_VERSIONED,
      currentVersion: installed.version,
      uninstallExe: joinPath(installed.versionDir, UNINSTALL_EXE_NAME),
      displayIcon: joinPath(installed.installDir, APP_EXE_NAME),
    },
    { version: installed.version },
  );

/** With the hub's identity on the link, a taskbar pin made from it stays the hub's through every update. */
export const createStampedShortcuts = (
  adapter: SetupAdapter,
  exePath: string,
  versionDir: string,
  wishes: ShortcutWishes,
) =>
  adapter.createShortcuts(exePath, {
    ...wishes,
    stampAumid: APP_USER_MODEL_ID,
    hostToolPath: joinPath(versionDir, HOST_EXE_NAME),
  });
