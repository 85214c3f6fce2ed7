// The hub's registration in the Windows registry, read through `reg`.
import type { Commands } from '../../platform/platform.ts';
import { APP_ID, APP_NAME, LEGACY_FOLDER_NAME, NSIS_GUID } from '../names.ts';
import { distinctFolders, type InstallRecord, type SetupAdapter } from './contract.ts';
import { dirFromPathValue } from './folder-value.ts';

const OWN_KEY = `HKCU\\Software\\${APP_NAME}`;
const UNINSTALL_PATH = 'Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall';
const UNINSTALL_KEY_NAMES = [NSIS_GUID, APP_ID, APP_NAME, LEGACY_FOLDER_NAME];
const HIVES = ['HKCU', 'HKLM'];

const escapeRegExp = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

export function createWindowsAdapter(commands: Commands): SetupAdapter {
  /** One run for all values of a key. "" for a missing key, a missing value and an empty one alike. */
  function readKeySync(key: string): (name: string) => string {
    const { ok, stdout } = commands.runBlocking('reg', ['query', key]);
    const rows = ok ? stdout : '';
    return name =>
      new RegExp(`^[ \\t]+${escapeRegExp(name)}[ \\t]+REG_\\w+[ \\t]+(.*)`, 'm').exec(rows)?.[1]?.trim() ?? '';
  }

  function readInstallCandidatesSync() {
    function uninstallFolders(hive: string) {
      return UNINSTALL_KEY_NAMES.flatMap(name => {
        const value = readKeySync(`${hive}\\${UNINSTALL_PATH}\\${name}`);
        return [
          value('InstallLocation'),
          dirFromPathValue(value('UninstallString')),
          dirFromPathValue(value('DisplayIcon')),
        ];
      });
    }
    return distinctFolders([
      ...HIVES.map(hive => readKeySync(`${hive}\\Software\\${APP_NAME}`)('InstallDir')),
      ...HIVES.map(hive => readKeySync(`${hive}\\Software\\${NSIS_GUID}`)('InstallLocation')),
      ...HIVES.flatMap(uninstallFolders),
    ]);
  }

  function readRecordSync(): InstallRecord | null {
    const value = readKeySync(OWN_KEY);
    const installDir = value('InstallDir');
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
    return {
      installDir,
      ...(layout && { layout }),
      ...(currentVersion && { currentVersion }),
      ...(versionDir && { versionDir }),
      ...(stubDeferred && { stubDeferred: stubDeferred === '1' }),
    };
  }

  return { readInstallCandidatesSync, readRecordSync };
}
