// Brings the user's data from where an older version kept it into the current data folder.
// The source goes only after its copy is proved; until then the hub runs on the source itself.
import { attempt } from '../../common/attempt.ts';
import { messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { replaceText } from '../../platform/replace-file.ts';
import { createDeleteGuard } from '../disk/delete-guard.ts';
import { samePath } from '../disk/paths.ts';
import { installRootAround } from '../layout/install-dir.ts';
import { verifyTreeCopy } from '../layout/trees.ts';
import {
  APP_EXE_NAME,
  DATA_DIRNAME,
  FLAT_DATA_DIRNAME,
  HUB_DATA_DIRNAME,
  NON_DATA_ENTRIES,
  OLDER_DATA_DIRNAMES,
} from '../names.ts';
import { UPDATE_HANDOFF_FILE } from '../records/handoff.ts';
import { INSTALL_HISTORY_FILE, INSTALL_OUTCOME_FILE } from '../records/outcomes.ts';
import { isOurLibrary, namesIn, PAGE_STORAGE, readDataLocationMarker } from './folder.ts';

interface DataMigrationReport {
  /** False when the current data folder cannot be used. */
  ok: boolean;
  error?: string;
  /** The folder to run on. */
  dataDir: string;
  migratedFrom: string | null;
  migrationError?: string;
  fellBackToPrevious?: true;
  /** Whether each of the older folders is absent afterwards. */
  retiredPrevious?: boolean;
  retiredLegacy: boolean;
  retiredPackageFolder?: boolean;
  retiredHubFolder?: boolean;
  deleteRefusals?: string[];
}

/** Lies in the current folder, and names the source, for as long as a copy into it is unproved. */
const UNFINISHED_COPY_MARKER = 'data-move-unfinished.txt';

/** The Setup writes its records here before the new hub has ever started. */
const SETUP_RECORDS = [INSTALL_OUTCOME_FILE, INSTALL_HISTORY_FILE, UPDATE_HANDOFF_FILE];

const NO_DATA = [...NON_DATA_ENTRIES, ...SETUP_RECORDS, UNFINISHED_COPY_MARKER];

/** A process that was stopped while it replaced one of these files has left it with an ending more. */
const isData = (name: string) => !NO_DATA.includes(name.replace(/\.tmp$/, ''));

const dirHasRealData = (names: string[]) => !names.includes(UNFINISHED_COPY_MARKER) && names.some(isData);

function findSource(files: BlockingFiles, appDataDir: string, exeDir: string | null, current: string) {
  // What cannot be read just now is not passed over: the hub would begin anew, and the next start delete it as superseded.
  const mayBe = (folder: string, isMeant: () => boolean) => attempt(isMeant, files.exists(folder));
  const mayHold = (folder: string, isMeant: (names: string[]) => boolean) =>
    mayBe(folder, () => isMeant(namesIn(files, folder)));
  function besideProgram(dir: string | null) {
    const folder = dir && joinPath(dir, FLAT_DATA_DIRNAME);
    return folder && mayBe(folder, () => isOurLibrary(files, folder)) ? folder : null;
  }

  const sources = [
    attempt(() => files.readText(joinPath(current, UNFINISHED_COPY_MARKER))),
    readDataLocationMarker(files, appDataDir),
    besideProgram(exeDir),
    ...OLDER_DATA_DIRNAMES.map(name => joinPath(appDataDir, name)),
    // An update moves the program into a version folder, away from a library beside it.
    besideProgram(exeDir && installRootAround(joinPath(exeDir, APP_EXE_NAME))),
  ];
  const found = sources.flatMap(folder =>
    folder && !samePath(folder, current) && mayHold(folder, dirHasRealData) ? folder : [],
  );
  // Some may hold no more than caches.
  return found.find(folder => mayHold(folder, names => names.includes(PAGE_STORAGE))) ?? found[0] ?? null;
}

function removeRemains(files: BlockingFiles, current: string) {
  const guard = createDeleteGuard(files, { dirs: [current] });
  const remains = namesIn(files, current).filter(isData);
  const held = remains.filter(name => !guard.delete(joinPath(current, name)).ok);
  if (held.length) throw new Error(`${held[0]} of an earlier copy could not be removed`);
}

function copyData(files: BlockingFiles, source: string, current: string) {
  const marker = joinPath(current, UNFINISHED_COPY_MARKER);
  replaceText(files, marker, source);
  try {
    removeRemains(files, current);
    // Entry by entry, because either folder may be a link to another drive. The links of an instance lock stay behind.
    for (const { name, kind } of files.list(source)) {
      if (kind !== 'link' || isData(name)) files.copy(joinPath(source, name), joinPath(current, name));
    }
    if (!verifyTreeCopy(files, source, current)) throw new Error(`copy from ${source} could not be verified`);
  } catch (error) {
    attempt(() => removeRemains(files, current));
    throw error;
  }
  files.remove(marker);
}

function retireOlderFolders(files: BlockingFiles, appDataDir: string, isInPlace: boolean) {
  const inAppData = (name: string) => joinPath(appDataDir, name);
  const guard = createDeleteGuard(files, { dirs: OLDER_DATA_DIRNAMES.map(inAppData) });
  const retire = (name: string) => !files.exists(inAppData(name)) || guard.delete(inAppData(name)).ok;
  const [retiredPrevious, retiredLegacy = false, retiredPackageFolder] = isInPlace
    ? OLDER_DATA_DIRNAMES.map(retire)
    : [];
  return {
    ...(isInPlace && { retiredPrevious, retiredPackageFolder }),
    retiredLegacy,
    retiredHubFolder: retire(HUB_DATA_DIRNAME),
    ...(guard.refusals.length > 0 && { deleteRefusals: guard.refusals }),
  };
}

/** Runs at every start of an installed hub, before anything opens its profile. Never throws. */
export function migrateDataFolder(
  files: BlockingFiles,
  appDataDir: string,
  exeDir: string | null,
): DataMigrationReport {
  const current = joinPath(appDataDir, DATA_DIRNAME);
  const report = { ok: true, dataDir: current, migratedFrom: null, retiredLegacy: false };
  let source: string | null = null;
  try {
    files.makeDir(current);
    const isInPlace = dirHasRealData(namesIn(files, current));
    source = isInPlace ? null : findSource(files, appDataDir, exeDir, current);
    if (source) copyData(files, source, current);
    // With the source gone, what an unfinished copy left is all there is, and the hub is about to add to it.
    else if (!isInPlace) files.remove(joinPath(current, UNFINISHED_COPY_MARKER));
    // A link may lead to one of the older folders.
    const mayRetire = attempt(() => files.stat(current).kind) === 'folder';
    return {
      ...report,
      migratedFrom: source,
      ...(mayRetire && retireOlderFolders(files, appDataDir, isInPlace || source !== null)),
    };
  } catch (error) {
    if (source) return { ...report, dataDir: source, migrationError: messageOf(error), fellBackToPrevious: true };
    return { ...report, ok: false, error: messageOf(error) };
  }
}
