// The hub's registration in the Windows registry. All it writes is per user, so it needs no administrator.
import { distinct } from '../../common/lists.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_ID, APP_NAME, CLEANUP_RUNONCE_VALUE, NSIS_GUID, RUNONCE_KEY_PATH } from '../names.ts';
import { type InstallRecord, type SetupAdapter, uninstallEntryOf } from './contract.ts';
import { dirFromPathValue } from './folder-value.ts';
import {
  allOwnRegistryKeys,
  guardedRegDelete,
  HIVES,
  LEGACY_KEY,
  UNINSTALL_KEY_NAMES,
  UNINSTALL_PATH,
} from './keys.ts';
import { readKey, readKeySync } from './reg.ts';
import { createWindowsShortcuts } from './windows-shortcuts.ts';

const OWN_KEY = `HKCU\\Software\\${APP_NAME}`;
const UNINSTALL_KEY = `HKCU\\${UNINSTALL_PATH}\\${APP_ID}`;

/**
 * Reading blocks and writing does not. The records are written below HKCU, while the search for
 * older copies and the removal cover HKLM as well.
 */
export function createWindowsAdapter(machine: SetupMachine): SetupAdapter {
  const { commands } = machine;

  /** Texts become REG_SZ, numbers REG_DWORD; a value without data is left as it is. Whether all landed. */
  async function regAdd(key: string, values: Record<string, string | number | undefined>) {
    let isWritten = true;
    for (const [name, data] of Object.entries(values)) {
      const type = typeof data === 'number' ? 'REG_DWORD' : 'REG_SZ';
      const args = ['add', key, '/v', name, '/t', type, '/d', String(data), '/f'];
      // A failed value does not stop the others. The test skips undefined and "", and would skip
      // the number 0 too, which is why writeRecord passes StubDeferred as the text "0" or "1".
      if (data && !(await commands.run('reg', args)).ok) isWritten = false;
    }
    return isWritten;
  }

  // Without /f, reg would ask for confirmation and wait for an answer.
  const regDeleteKey = (key: string) => commands.run('reg', ['delete', key, '/f']);
  const regQueryValue = async (key: string, name: string) => (await readKey(commands, key))(name);

  // The order is a ranking, since readRecordSync takes the first entry: the product key, then the
  // installer's key, then the uninstall entries, each with HKCU before HKLM. It costs twelve
  // blocking runs of reg: two, two, and four names in each of two hives.
  function readInstallCandidatesSync() {
    function uninstallFolders(hive: string) {
      return UNINSTALL_KEY_NAMES.flatMap(name => {
        const value = readKeySync(commands, `${hive}\\${UNINSTALL_PATH}\\${name}`);
        // InstallLocation already is a folder; the other two name a file, from which the folder
        // has to be derived.
        return [
          value('InstallLocation'),
          dirFromPathValue(value('UninstallString')),
          dirFromPathValue(value('DisplayIcon')),
        ];
      });
    }
    return distinct([
      ...HIVES.map(hive => readKeySync(commands, `${hive}\\Software\\${APP_NAME}`)('InstallDir')),
      ...HIVES.map(hive => readKeySync(commands, `${hive}\\Software\\${NSIS_GUID}`)('InstallLocation')),
      ...HIVES.flatMap(uninstallFolders),
    ]);
  }

  function readRecordSync(): InstallRecord | null {
    const value = readKeySync(commands, OWN_KEY);
    const installDir = value('InstallDir');
    // The costly search runs only when our own key names no folder. With neither, the answer is
    // null: no installed copy is known.
    if (!installDir) {
      const [candidate] = readInstallCandidatesSync();
      return candidate ? { installDir: candidate } : null;
    }
    const [layout, currentVersion, versionDir, stubDeferred] = [
      'Layout',
      'CurrentVersion',
      'VersionDir',
      'StubDeferred',
    ].map(value);
    // Empty values are left out, so a missing one cannot be told from an empty one. StubDeferred
    // is true only for "1".
    return {
      installDir,
      ...(layout && { layout }),
      ...(currentVersion && { currentVersion }),
      ...(versionDir && { versionDir }),
      ...(stubDeferred && { stubDeferred: stubDeferred === '1' }),
    };
  }

  return {
    readInstallCandidatesSync,
    readRecordSync,
    ...createWindowsShortcuts(machine),

    async writeRecord(record, { version }) {
      const isRecorded = await regAdd(OWN_KEY, {
        InstallDir: record.installDir,
        Layout: record.layout,
        CurrentVersion: record.currentVersion,
        VersionDir: record.versionDir,
        StubDeferred: record.stubDeferred === undefined ? undefined : String(Number(record.stubDeferred)),
      });
      const entry = uninstallEntryOf(record, version);
      const listing = { ...entry, QuietUninstallString: entry.UninstallString, NoModify: 1, NoRepair: 1 };
      // The listing is written even when the record failed, because regAdd stands first in the
      // condition. True needs both.
      return (await regAdd(UNINSTALL_KEY, listing)) && isRecorded;
    },

    /** Most of the keys do not exist, so only reading back tells whether it worked. */
    async removeRegistration() {
      for (const key of allOwnRegistryKeys()) await guardedRegDelete(key, regDeleteKey);
      // The two values looked up are ones that writeRecord sets, one for each of its keys.
      return !(await regQueryValue(OWN_KEY, 'InstallDir')) && !(await regQueryValue(UNINSTALL_KEY, 'DisplayName'));
    },

    async registerCleanupAgent(command) {
      const isWritten = await regAdd(RUNONCE_KEY_PATH, { [CLEANUP_RUNONCE_VALUE]: command });
      // Unlike writeRecord this throws, so a caller cannot take the clean-up for scheduled by
      // overlooking an answer; scheduleRemoval then never reaches its true.
      if (!isWritten) throw new Error('The clean-up could not be registered.');
    },

    async unregisterCleanupAgent() {
      // /v limits the deletion to our value; the key is shared with other programs. The result is
      // not looked at, as there is often nothing to remove.
      await commands.run('reg', ['delete', RUNONCE_KEY_PATH, '/v', CLEANUP_RUNONCE_VALUE, '/f']);
    },

    async removeLegacyRegistry() {
      // The old key goes only once the new one names a folder. Before that it may be the only
      // trace of the installed copy.
      if (!(await regQueryValue(OWN_KEY, 'InstallDir'))) return [];
      return (await guardedRegDelete(LEGACY_KEY, regDeleteKey)).ok ? [LEGACY_KEY] : [];
    },
  };
}
