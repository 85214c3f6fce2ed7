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
  /** "" for a missing key, a missing value and an empty one alike. */
  function querySync(key: string, name: string) {
    const { ok, stdout } = commands.runBlocking('reg', ['query', key, '/v', name]);
    const value = stdout.match(new RegExp(`${escapeRegExp(name)}[ \\t]+REG_\\w+[ \\t]+(.*)`))?.[1];
    return ok && value ? value.trim() : '';
  }

  function readInstallCandidatesSync() {
    const uninstallFolders = (hive: string) =>
      UNINSTALL_KEY_NAMES.flatMap(name => {
        const key = `${hive}\\${UNINSTALL_PATH}\\${name}`;
        return [
          querySync(key, 'InstallLocation'),
          dirFromPathValue(querySync(key, 'UninstallString')),
          dirFromPathValue(querySync(key, 'DisplayIcon')),
        ];
      });
    return distinctFolders([
      ...HIVES.map(hive => querySync(`${hive}\\Software\\${APP_NAME}`, 'InstallDir')),
      ...HIVES.map(hive => querySync(`${hive}\\Software\\${NSIS_GUID}`, 'InstallLocation')),
      ...HIVES.flatMap(uninstallFolders),
    ]);
  }

  function readRecordSync(): InstallRecord | null {
    const installDir = querySync(OWN_KEY, 'InstallDir');
    if (!installDir) {
      const [candidate] = readInstallCandidatesSync();
      return candidate ? { installDir: candidate } : null;
    }
    const [layout, currentVersion, versionDir, stubDeferred] = [
      'Layout',
      'CurrentVersion',
      'VersionDir',
      'StubDeferred',
    ].map(name => querySync(OWN_KEY, name));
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
