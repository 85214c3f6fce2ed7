// The hub's registration and shortcuts as plain files: where there is no registry, and in the sandbox.
import { distinct } from '../../common/lists.ts';
import { isRecord } from '../../common/records.ts';
import { joinPath, parentPath } from '../../platform/paths.ts';
import { readJson, replaceJson } from '../disk/json-files.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_NAME, LEGACY_FOLDER_NAME } from '../names.ts';
import { type InstallRecord, type SetupAdapter, uninstallEntryOf } from './contract.ts';
import { dirFromPathValue } from './folder-value.ts';
import { LEGACY_KEY } from './keys.ts';
import { makeLinks } from './shortcuts.ts';

/**
 * The whole content of registry.json. Every field is optional, because a missing or damaged file
 * reads as an empty object.
 */
interface RegistryFile {
  installRecord?: InstallRecord;
  uninstallEntry?: Partial<ReturnType<typeof uninstallEntryOf>>;
  /** Which keys exist under the user's Software key; only a prepared file has them. */
  softwareKeys?: Record<string, boolean>;
  /**
   * The command to run at the next sign-in; here it is only stored.
   */
  cleanupAgent?: string;
}

const placeholderName = (product: string) => `${product}.lnk.json`;

/**
 * Keeps no copy in memory: each call reads registry.json afresh, and each change writes it back
 * whole. Changes made between two calls by other code are therefore seen, but two overlapping
 * writers could lose one.
 */
export function createFileAdapter(machine: SetupMachine, root: string): SetupAdapter {
  const { blockingFiles: files } = machine;
  const registryFile = joinPath(root, 'registry.json');
  const folders = {
    desktop: joinPath(root, 'desktop'),
    startMenu: joinPath(root, 'start-menu'),
    taskbarPinned: joinPath(root, 'taskbar-pinned'),
  };
  // One path for each of the three folders, whether or not a file is there.
  const placeholders = (product: string) =>
    Object.values(folders).map(folder => joinPath(folder, placeholderName(product)));

  function read(): RegistryFile {
    const stored = readJson(files, registryFile);
    return isRecord(stored) ? stored : {};
  }

  /** A field set to undefined is removed. */
  function change(fields: RegistryFile) {
    // Merges top-level fields only: a new installRecord replaces the old one entirely, while
    // fields not named, such as cleanupAgent, survive.
    replaceJson(files, registryFile, { ...read(), ...fields });
  }

  // Gives undefined when the file has no softwareKeys, so that change() does not invent the field.
  function softwareKeysWithout(...names: string[]) {
    const { softwareKeys } = read();
    return softwareKeys && Object.fromEntries(Object.entries(softwareKeys).filter(([name]) => !names.includes(name)));
  }

  // The record comes first, then the uninstall entry from its plain folder to the values that name
  // a program. UninstallString is a quoted path with a switch behind it, so the folder has to be
  // extracted.
  function readInstallCandidatesSync() {
    const { installRecord, uninstallEntry } = read();
    return distinct([
      installRecord?.installDir,
      uninstallEntry?.InstallLocation,
      dirFromPathValue(uninstallEntry?.UninstallString),
      dirFromPathValue(uninstallEntry?.DisplayIcon),
    ]);
  }

  // When only the uninstall entry is left, the first folder it names becomes a record with nothing
  // but installDir.
  function readRecordSync() {
    const [candidate] = readInstallCandidatesSync();
    return read().installRecord ?? (candidate ? { installDir: candidate } : null);
  }

  return {
    readInstallCandidatesSync,
    readRecordSync,

    async writeRecord(record, { version }) {
      // Both parts go into one write, so the record and the uninstall entry cannot come from
      // different installs.
      change({ installRecord: record, uninstallEntry: uninstallEntryOf(record, version) });
      return true;
    },

    // Reads the file again after the change, so the answer rests on what was stored. A registered
    // cleanup command is left alone.
    async removeRegistration() {
      const softwareKeys = softwareKeysWithout(APP_NAME, LEGACY_FOLDER_NAME);
      change({ installRecord: undefined, uninstallEntry: undefined, softwareKeys });
      const { installRecord, uninstallEntry } = read();
      return !installRecord && !uninstallEntry;
    },

    createShortcuts: (target, wishes) =>
      makeLinks(machine, wishes, {
        folders,
        fileName: placeholderName(APP_NAME),
        write(link) {
          // The identity is written straight into the placeholder, so hostToolPath is not needed
          // for it here.
          const stamp = wishes.stampAumid ? { appUserModelId: wishes.stampAumid, stamped: true } : {};
          // The folder may not exist yet, and the write below needs it.
          files.makeDir(parentPath(link));
          files.write(link, JSON.stringify({ target, ...stamp }));
        },
        poll: { timeoutMs: 1500, pollMs: 100 },
      }),

    registerCleanupAgent: async cleanupAgent => change({ cleanupAgent }),

    async unregisterCleanupAgent() {
      // Without this check, a call with nothing registered would still write the file, and create
      // it where there was none.
      if ('cleanupAgent' in read()) change({ cleanupAgent: undefined });
    },

    legacyShortcutPaths: async () => placeholders(LEGACY_FOLDER_NAME),
    // Two names in three folders give six paths, existing or not.
    allShortcutPaths: async () => [APP_NAME, LEGACY_FOLDER_NAME].flatMap(placeholders),

    async removeLegacyRegistry() {
      const { softwareKeys } = read();
      // With the current key absent or false, the old one stays and the answer is an empty list.
      // With both true, only the old one is dropped and its key is reported.
      if (!softwareKeys?.[APP_NAME] || !softwareKeys[LEGACY_FOLDER_NAME]) return [];
      change({ softwareKeys: softwareKeysWithout(LEGACY_FOLDER_NAME) });
      return [LEGACY_KEY];
    },
  };
}
