// Names and identities of the product: its programs, folders, registry keys and Windows identities.
import { createHash } from 'node:crypto';

export const APP_NAME = 'Zolvarin';
export const PUBLISHER = 'Dunmarrow';

export const APP_EXE_NAME = 'Zolvarin.exe';
export const UNINSTALL_EXE_NAME = 'Uninstall Zolvarin.exe';
export const HOST_EXE_NAME = 'brisvale-host.exe';
export const LEGACY_EXE_NAME = 'BrisvaleGamesHUB.exe';
/** The hub's own processes and old installs are known by these, in this order. */
export const APP_EXE_NAMES = [APP_EXE_NAME, LEGACY_EXE_NAME];

/** Windows groups windows and shortcuts by identity: a Setup must never join the hub's group. */
export const APP_USER_MODEL_ID = 'com.dunmarrow.zolvarin';
export const SETUP_APP_USER_MODEL_ID = 'com.dunmarrow.zolvarin.setup';
/** Name of the uninstall entry. It stays although the product was renamed, or old installs would be lost. */
export const APP_ID = 'com.dunmarrow.brisvalegamehub';

/** The old installer named its registry keys by a name-based UUID of the product. */
export const NSIS_GUID = uuidV5(APP_ID, '50e065bc-3134-11e6-9bab-38c9862bdaf3');

/** Data folders, all directly under the user's application data. */
export const DATA_DIRNAME = 'Zolvarin';
export const PREV_DATA_DIRNAME = 'com.dunmarrow.zolvarin';
const LEGACY_DATA_DIRNAME = 'com.dunmarrow.brisvalegamehub';
export const PACKAGE_DATA_DIRNAME = 'zolvarin-hub';
/** The same folder in its second role: beside old data it holds only graphics caches. */
export const HUB_DATA_DIRNAME = PACKAGE_DATA_DIRNAME;
/** The folders of older versions, the most recent first. */
export const OLDER_DATA_DIRNAMES = [PREV_DATA_DIRNAME, LEGACY_DATA_DIRNAME, PACKAGE_DATA_DIRNAME];
/** In the oldest versions the library lay in this folder beside the program. */
export const FLAT_DATA_DIRNAME = 'data';
export const DATA_LOCATION_MARKER = 'data-location.txt';
/** Entries that do not make a folder a data folder. */
export const NON_DATA_ENTRIES = [DATA_LOCATION_MARKER, 'SingletonLock', 'SingletonSocket', 'SingletonCookie'];

/** Where the updater puts its downloads, below the user's local application data. */
export const UPDATER_CACHE_DIR_NAME = 'zolvarin-hub-updater';

export const DEFAULT_INSTALL_DIR = 'C:\\Dunmarrow';
export const CANONICAL_FOLDER_NAME = 'Zolvarin';
export const LEGACY_FOLDER_NAME = 'BrisvaleGamesHUB';

/** The install folder holds one folder per version and a pointer to the current one. */
export const VERSIONS_DIR_NAME = 'versions';
export const POINTER_FILE_NAME = 'current.json';
export const PAYLOAD_COMPLETE_NAME = 'payload-complete.json';
export const CLEANUP_MANIFEST_NAME = '.zolvarin-cleanup.json';
export const CLEANUP_RUNONCE_VALUE = 'Zolvarin-Cleanup';
export const RUNONCE_KEY_PATH = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\RunOnce';
export const STUB_VERSION = '1.0.0';
export const LAYOUT_VERSIONED = 'versioned';

/** The window shell's own files, by the names of its distribution. Releases differ, and absent names are skipped. */
const SHELL_FILES = [
  'locales',
  'swiftshader',
  'chrome_100_percent.pak',
  'chrome_200_percent.pak',
  'resources.pak',
  'icudtl.dat',
  'snapshot_blob.bin',
  'v8_context_snapshot.bin',
  'ffmpeg.dll',
  'd3dcompiler_47.dll',
  'dxcompiler.dll',
  'Zolvarin_wer.dll',
  'dxil.dll',
  'electron_runtime.dll',
  'libEGL.dll',
  'libGLESv2.dll',
  'vk_swiftshader.dll',
  'vk_swiftshader_icd.json',
  'vulkan-1.dll',
  'LICENSE.electron.txt',
  'LICENSES.chromium.html',
];

/** Everything an install lays down and may remove again: nothing else in its folder is ever touched. */
export const INSTALL_PAYLOAD_ENTRIES = [
  APP_EXE_NAME,
  'resources',
  ...SHELL_FILES,
  'uninstallerIcon.ico',
  HOST_EXE_NAME,
];
export const HELPER_PAYLOAD_ENTRIES = INSTALL_PAYLOAD_ENTRIES;
/** What the old installer left beside its program. */
export const STALE_NSIS_PAYLOAD = [
  ...INSTALL_PAYLOAD_ENTRIES.filter(name => name !== APP_EXE_NAME && name !== HOST_EXE_NAME),
  LEGACY_EXE_NAME,
  UNINSTALL_EXE_NAME,
  'Uninstall BrisvaleGamesHUB.exe',
];

/** The Setup's own profile folder, in the system's temp folder. */
export const SETUP_DATA_DIRNAME = 'Zolvarin-Setup-Data';

/** Our own leftovers in the system's temp folder; whole names, letter case included. */
export const TEMP_LEFTOVER_DIR_PATTERNS = [/^Zolvarin-Uninstall-\d+$/, /^Zolvarin-\d+\.\d+\.\d+([-+][A-Za-z0-9.-]+)?$/];
export const TEMP_LEFTOVER_DIRS = ['Zolvarin', SETUP_DATA_DIRNAME];
export const TEMP_LEFTOVER_FILE_PATTERNS = [/^Zolvarin-SelfDelete-\d+\.vbs$/];

export const LAUNCH_HELPER_CAP_MS = 30_000;
/** A younger lock means that a launch helper is still at work. */
export const LAUNCH_HELPER_LOCK_STALE_MS = LAUNCH_HELPER_CAP_MS + 15_000;

function uuidV5(name: string, namespace: string) {
  const bytes = createHash('sha1')
    .update(Buffer.from(namespace.replaceAll('-', ''), 'hex'))
    .update(name)
    .digest()
    .subarray(0, 16);
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x50;
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80;
  return bytes.toString('hex').replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
}
