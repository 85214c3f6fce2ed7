// Where the user's data lives. A Setup runs on a profile of its own and finds the place by this marker.
import { attempt } from '../../common/attempt.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles, Platform } from '../../platform/platform.ts';
import { replaceText } from '../../platform/replace-file.ts';
import type { SetupMachine } from '../machine.ts';
import {
  DATA_DIRNAME,
  DATA_LOCATION_MARKER,
  FLAT_DATA_DIRNAME,
  PACKAGE_DATA_DIRNAME,
  PREV_DATA_DIRNAME,
} from '../names.ts';

/** The window shell keeps the page's storage here, and with it the library. */
export const PAGE_STORAGE = 'Local Storage';

/** All keys of our page storage begin like this, and its files hold them as plain text. */
const OUR_KEYS = /game-dashboard-|zolvarin-/;

/** Throws for a folder that is there but cannot be listed: that is no proof that it is empty. */
export function namesIn(files: BlockingFiles, folder: string): string[] {
  try {
    return files.list(folder).map(({ name }) => name);
  } catch (error) {
    if (['ENOENT', 'ENOTDIR'].includes(String((error as { code?: string }).code))) return [];
    throw error;
  }
}

/** Whether this is our library and not another program's profile, which looks alike. Throws when it cannot be read. */
export function isOurLibrary(files: BlockingFiles, folder: string): boolean {
  const database = joinPath(folder, PAGE_STORAGE, 'leveldb');
  // The engine keeps its lock to itself while it runs.
  const names = namesIn(files, database).filter(name => name !== 'LOCK');
  return names.some(name => OUR_KEYS.test(files.readText(joinPath(database, name))));
}

/** The library that the oldest versions kept beside their program; null also when that cannot be told. */
export function libraryBeside(files: BlockingFiles, installDir: string): string | null {
  const folder = joinPath(installDir, FLAT_DATA_DIRNAME);
  return attempt(() => isOurLibrary(files, folder), false) ? folder : null;
}

/** Markers of older versions lie in the folders those versions used. */
const MARKER_HOMES = [DATA_DIRNAME, PREV_DATA_DIRNAME, PACKAGE_DATA_DIRNAME];

/** The data folder the first usable marker names, if that folder exists. */
export function readDataLocationMarker(files: BlockingFiles, appDataDir: string): string | null {
  for (const home of MARKER_HOMES) {
    try {
      const folder = files.readText(joinPath(appDataDir, home, DATA_LOCATION_MARKER)).trim();
      if (folder && files.stat(folder).kind === 'folder') return folder;
    } catch {
      // no marker here, or it names a folder that is gone
    }
  }
  return null;
}

/** Install outcomes and the update hand-off lie here; read afresh, for an install may have moved the data. */
export const installOutcomeDataDir = ({ blockingFiles, app }: Platform) =>
  readDataLocationMarker(blockingFiles, app.folders.appData) ?? joinPath(app.folders.appData, DATA_DIRNAME);

/** The folder that an uninstall removes when the user wants everything deleted. */
export const realDataDir = ({ app }: Pick<SetupMachine, 'app'>) => joinPath(app.folders.appData, DATA_DIRNAME);

const dataLocationMarkerPath = (appDataDir: string) => joinPath(appDataDir, DATA_DIRNAME, DATA_LOCATION_MARKER);

export function writeDataLocationMarker(files: BlockingFiles, appDataDir: string, dataDir: string) {
  attempt(() => {
    const marker = dataLocationMarkerPath(appDataDir);
    if (attempt(() => files.readText(marker)) === dataDir) return;
    replaceText(files, marker, dataDir);
  });
}
