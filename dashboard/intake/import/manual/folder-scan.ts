// Finds the games among the files below a picked folder: one for each game folder, with the exe that most likely starts it.
import type { InstalledSteamGame, LaunchWay } from '../../../../bridge/games.ts';
import { isBuildFolderName, isGenericGameFolderName } from '../../../../common/game-folders.ts';
import { bareName, bareTitleFor, flatName, isNamedAfter } from '../../../../common/names.ts';
import { isInFolder, normWinPath, winDirname, withoutTrailingSeparators } from '../../../../common/paths.ts';
import { isPartOfGame } from '../../../../common/side-programs.ts';
import {
  FOLDER_SCAN_BATTLENET_EXES,
  FOLDER_SCAN_CONTAINERS,
  FOLDER_SCAN_LAUNCHER_EXES,
  FOLDER_SCAN_MAX_DEPTH,
  FOLDER_SCAN_MAX_DEPTH_STEAM,
  FOLDER_SCAN_MAX_RESULTS,
  FOLDER_SCAN_PICK_CONTAINERS,
  FOLDER_SCAN_SKIP_DIRS,
  FOLDER_SCAN_SKIP_PREFIXES,
  FOLDER_SCAN_SKIP_SUBSTRINGS,
  FOLDER_SCAN_VERSION_EXE,
} from './folder-tables.ts';

export const FOLDER_SCAN_SOURCE = 'folder-scan';

/** A file as a folder picker gives it. `path` and `size` cost a look at the disk, so only a program's are read. */
export interface PickedFile {
  name: string;
  /** Begins with the picked folder's own name. */
  webkitRelativePath: string;
  /** Where it lies; the window shell adds this, a plain browser does not. */
  path?: string;
  size?: number;
}

interface FolderFind {
  name: string;
  launcher: 'steam' | 'xbox' | 'battlenet' | 'riot' | 'standalone';
  /** A Steam game's. */
  appid?: number;
  exe: string;
  installDir: string;
  /** An Xbox game's helper, where its own program may refuse to start. */
  launch?: LaunchWay;
  source: typeof FOLDER_SCAN_SOURCE;
}

interface Program {
  file: PickedFile;
  /** The folders on its way, the picked one first. */
  folders: string[];
  /** The first of these, down to its game's folder. */
  gameDir: string[];
  /** Its own name and its game folder's, both bare. */
  name: string;
  gameName: string;
}

const segmentsOf = (file?: PickedFile) => (file?.webkitRelativePath ?? '').split(/[\\/]/).filter(Boolean);
const lowered = (folders: string[]) => folders.map(folder => folder.toLowerCase());
const keyOf = (folders: string[]) => folders.join('/').toLowerCase();
const catalogTitleOf = ({ file }: Program) => FOLDER_SCAN_BATTLENET_EXES.get(file.name.toLowerCase());

export const pickedFolderName = (files: readonly PickedFile[]) => segmentsOf(files[0])[0] ?? '';

function folderScanGameDir(folders: string[], isContainerPicked: boolean): string[] {
  const names = lowered(folders);
  const common = names.indexOf('common');
  if (names[common - 1] === 'steamapps' && common + 1 < names.length) return folders.slice(0, common + 2);
  const [, first = ''] = names;
  // The picked folder is the game's own.
  if (isGenericGameFolderName(first) || (isBuildFolderName(first) && !isContainerPicked)) return folders.slice(0, 1);
  return folders.slice(0, FOLDER_SCAN_CONTAINERS.includes(first) ? 3 : 2);
}

function isOutOfReach(folders: string[]): boolean {
  const isInSteamLibrary = `/${keyOf(folders)}/`.includes('/steamapps/common/');
  const depth = folders.length - 1;
  return (
    depth > (isInSteamLibrary ? FOLDER_SCAN_MAX_DEPTH_STEAM : FOLDER_SCAN_MAX_DEPTH) ||
    folders.some(folder => FOLDER_SCAN_SKIP_DIRS.includes(flatName(folder)))
  );
}

const isTool = (name: string) =>
  FOLDER_SCAN_LAUNCHER_EXES.includes(name) ||
  FOLDER_SCAN_SKIP_PREFIXES.some(start => name.startsWith(start)) ||
  FOLDER_SCAN_SKIP_SUBSTRINGS.some(part => name.includes(part));

/** Null for a file that cannot be a game's program. */
function programOf(file: PickedFile, isContainerPicked: boolean): Program | null {
  if (!/\.exe$/i.test(file.name)) return null;
  const folders = segmentsOf(file).slice(0, -1);
  const baseName = file.name.slice(0, -'.exe'.length);
  const gameDir = folderScanGameDir(folders, isContainerPicked);
  const isLoose = isContainerPicked && gameDir.length <= 1;
  if (isLoose || isOutOfReach(folders) || FOLDER_SCAN_VERSION_EXE.test(baseName.trim())) return null;
  const name = bareName(baseName);
  const gameName = bareTitleFor(name, gameDir.at(-1) ?? '');
  if (name !== gameName && isTool(name)) return null;
  return { file, folders, gameDir, name, gameName };
}

function scoreOf(program: Program): number {
  const { name, gameName, folders, gameDir } = program;
  const forName = isNamedAfter(name, gameName) ? (name === gameName ? 100 : 40) : 0;
  const forPlace = folders.length === gameDir.length ? 30 : 0;
  return forName + (catalogTitleOf(program) ? 60 : 0) + forPlace - (isPartOfGame(name) ? 1 : 0);
}

const beats = (one: Program, other: Program) =>
  (scoreOf(one) - scoreOf(other) || (one.file.size ?? 0) - (other.file.size ?? 0)) > 0;

const displayNameOf = (program: Program) =>
  (catalogTitleOf(program) ?? program.gameDir.at(-1) ?? '')
    .replaceAll('_', ' ')
    .replace(/([a-z0-9])([A-Z])/g, '$1 $2')
    .replace(/\s+/g, ' ')
    .trim();

function launcherOf(program: Program): FolderFind['launcher'] {
  if (catalogTitleOf(program)) return 'battlenet';
  return lowered(program.folders).includes('riot games') ? 'riot' : 'standalone';
}

/** `xboxHelpers` has each folder with the Xbox app's marker, and the path of its helper. */
function findOf(program: Program, xboxHelpers: ReadonlyMap<string, string | undefined>): FolderFind {
  const exe = program.file.path ?? '';
  // The program may lie deep below the marker.
  const marked = program.folders
    .map((_, depth) => keyOf(program.folders.slice(0, depth + 1)))
    .find(folder => xboxHelpers.has(folder));
  const helper = xboxHelpers.get(marked ?? '');
  return {
    name: displayNameOf(program),
    launcher: marked === undefined ? launcherOf(program) : 'xbox',
    exe,
    ...(helper && { launch: { exe: helper } }),
    installDir: exe ? withoutTrailingSeparators(winDirname(exe)) : program.folders.join('/'),
    source: FOLDER_SCAN_SOURCE,
  };
}

/** Sorted by name. */
export function folderScanFromFiles(files: readonly PickedFile[]): FolderFind[] {
  const filesNamed = (wanted: string) => files.filter(({ name }) => name.toLowerCase() === wanted);
  const folderOf = (file: PickedFile) => keyOf(segmentsOf(file).slice(0, -1));
  const helpers = new Map(filesNamed('gamelaunchhelper.exe').map(file => [folderOf(file), file.path]));
  const markedFolders = filesNamed('microsoftgame.config').map(folderOf);
  const xboxHelpers = new Map(markedFolders.map(folder => [folder, helpers.get(folder)]));
  const isContainerPicked = FOLDER_SCAN_PICK_CONTAINERS.includes(pickedFolderName(files).toLowerCase());

  const bestByGameDir = new Map<string, Program>();
  for (const file of files) {
    const program = programOf(file, isContainerPicked);
    if (!program) continue;
    const best = bestByGameDir.get(keyOf(program.gameDir));
    if (!best || beats(program, best)) bestByGameDir.set(keyOf(program.gameDir), program);
  }

  return [...bestByGameDir.values()]
    .filter(displayNameOf)
    .slice(0, FOLDER_SCAN_MAX_RESULTS)
    .map(program => findOf(program, xboxHelpers))
    .sort((a, b) => a.name.toLowerCase().localeCompare(b.name.toLowerCase()));
}

/** Steam knows its games by id and title, whatever their folders are called. */
export function nameSteamGames(finds: FolderFind[], installed: readonly InstalledSteamGame[]): FolderFind[] {
  // One without a folder of its own stands for the whole library.
  const placed = installed.filter(({ installDir }) => normWinPath(installDir).includes('\\common\\'));
  return finds.map(find => {
    const game = placed.find(({ installDir }) => isInFolder(find.exe, installDir));
    return game ? { ...find, launcher: 'steam', appid: game.appid, name: game.name || find.name } : find;
  });
}
