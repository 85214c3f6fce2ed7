// The registry keys that are ours. No other key is ever deleted.
import { messageOf } from '../../common/words.ts';
import { APP_ID, APP_NAME, LEGACY_FOLDER_NAME, NSIS_GUID } from '../names.ts';

export const HIVES = ['HKCU', 'HKLM'];
export const UNINSTALL_PATH = 'Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall';
export const UNINSTALL_KEY_NAMES = [NSIS_GUID, APP_ID, APP_NAME, LEGACY_FOLDER_NAME];
export const LEGACY_KEY = `HKCU\\Software\\${LEGACY_FOLDER_NAME}`;

/** Every key that counts as evidence of an install, so that none is left after an uninstall. */
const OWN_REGISTRY_SUFFIXES = [
  ...[APP_NAME, NSIS_GUID, LEGACY_FOLDER_NAME].map(name => `Software\\${name}`),
  ...UNINSTALL_KEY_NAMES.map(name => `${UNINSTALL_PATH}\\${name}`),
];

export const allOwnRegistryKeys = () =>
  HIVES.flatMap(hive => OWN_REGISTRY_SUFFIXES.map(suffix => `${hive}\\${suffix}`));

/** The key itself only: neither what lies below it nor above. */
function isOwnedRegistryKey(key: string): boolean {
  const plain = key.replaceAll('/', '\\').toLowerCase();
  const rest = /^(?:hkcu|hklm|hkey_current_user|hkey_local_machine)\\(.+?)\\*$/.exec(plain)?.[1];
  return OWN_REGISTRY_SUFFIXES.some(suffix => suffix.toLowerCase() === rest);
}

export async function guardedRegDelete(key: string, deleteFn: (key: string) => unknown, refusals?: string[]) {
  if (!isOwnedRegistryKey(key)) {
    refusals?.push(key);
    return { ok: false, refused: true, key };
  }
  try {
    await deleteFn(key);
    return { ok: true, key };
  } catch (error) {
    return { ok: false, refused: false, key, error: messageOf(error) };
  }
}
