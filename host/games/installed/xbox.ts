// Games of the Xbox app: folders with its marker file, one or two levels below a few known roots.
import type { GameRecord } from '../../../bridge/games.ts';
import type { XboxScanDiagnostics } from '../../../bridge/scans.ts';
import { isGenericGameFolderName } from '../../../common/game-folders.ts';
import { uniqueBy } from '../../../common/lists.ts';
import { flatName, nameIdentity, titleCaseName } from '../../../common/names.ts';
import { normWinPath, withoutTrailingSeparators } from '../../../common/paths.ts';
import { xmlText } from '../../../common/xml.ts';
import { joinPath } from '../../../platform/paths.ts';
import { findXboxExe } from '../pc/executables.ts';
import { type Folder, folderAt, type Machine, readBytes, readText } from '../pc/machine.ts';
import { programFiles } from '../pc/system-folders.ts';
import { GAMES_FOLDER_LAUNCHER_NAMES } from './folder-names.ts';

export const XBOX_MARKER = 'MicrosoftGame.config';
const MOST_UNMATCHED = 8;

/** Many games of the Xbox app refuse to start unless this program beside them starts them. */
const LAUNCH_HELPER = 'gamelaunchhelper.exe';

type XboxProgram = Pick<GameRecord, 'exe' | 'launch'>;

/**
 * The marker names the game's own program, which may lie deep, and after it perhaps an editor.
 * Null for an add-on: it has no program, and its marker names the games that it extends.
 */
export function xboxProgram(machine: Machine, marked: Folder): XboxProgram | null {
  const marker = readText(machine, marked.pathOf(XBOX_MARKER)) ?? '';
  const isAddOn = /<(?:AllowedProducts|MainPackageDependency)\b/.test(marker) && marked.programs().length === 0;
  if (isAddOn) return null;
  const named = Array.from(marker.matchAll(/<Executable\b[^>]*?\bName="([^"]+)"/g), ([, path = '']) =>
    marked.pathOf(path.replaceAll('/', '\\')),
  );
  return {
    exe: named.find(machine.blockingFiles.exists) ?? findXboxExe(marked),
    launch: marked.holds(LAUNCH_HELPER) ? { exe: marked.pathOf(LAUNCH_HELPER) } : undefined,
  };
}

/** A folder's name can hold no colon: where only such signs are apart, the marker has the title as it is written. */
export function xboxTitle(machine: Machine, marked: Folder, folderName: string): string {
  const marker = readText(machine, marked.pathOf(XBOX_MARKER)) ?? '';
  const [, title = ''] = /<ShellVisuals\b[^>]*?\bDefaultDisplayName="([^"]+)"/.exec(marker) ?? [];
  const shown = xmlText(title);
  return nameIdentity(shown) === nameIdentity(folderName) ? shown : folderName;
}

interface XboxRoot {
  dir: string;
  source: 'xbox-windowsapps' | 'xbox-games-dir' | 'xbox-gamingroot';
  /** Store packages hold no game in their subfolders. */
  deep: boolean;
  /** In a folder of the Xbox app every folder should be a game, so the others are worth a note. */
  managed: boolean;
}

const storeRoot = (dir: string): XboxRoot => ({ dir, source: 'xbox-windowsapps', deep: false, managed: false });

/** "RGBX" and how many folders follow. */
const GAMING_ROOT_HEADER_BYTES = 8;
/** Each is looked into; a damaged file must not keep the disk busy. */
const MOST_GAMING_ROOTS = 100;

/** The folders that a drive's `.GamingRoot` names, in two-byte letters with a zero after each. */
export const parseGamingRoot = (bytes: Uint8Array): string[] =>
  new TextDecoder('utf-16le')
    .decode(bytes.subarray(GAMING_ROOT_HEADER_BYTES))
    .split('\0', MOST_GAMING_ROOTS)
    .map(name => withoutTrailingSeparators(name.trim().replace(/^\.[\\/]/, '')))
    .filter(name => name && !/[<>:"|?*\p{Cc}\ufffd]/u.test(name));

function rootsOf(machine: Machine, driveLetters: readonly string[], diagnostics: XboxScanDiagnostics): XboxRoot[] {
  const roots = [storeRoot(joinPath(programFiles(machine.env), 'WindowsApps'))];
  for (const drive of driveLetters) {
    roots.push(
      { dir: joinPath(drive, 'XboxGames'), source: 'xbox-games-dir', deep: true, managed: true },
      { dir: joinPath(drive, 'Games'), source: 'xbox-games-dir', deep: true, managed: false },
      storeRoot(joinPath(drive, 'WindowsApps')),
    );
  }
  for (const drive of driveLetters) {
    for (const folder of parseGamingRoot(readBytes(machine, joinPath(drive, '.GamingRoot')) ?? new Uint8Array())) {
      diagnostics.gamingRoots.push({ drive, folder });
      roots.push({ dir: joinPath(drive, folder), source: 'xbox-gamingroot', deep: true, managed: true });
    }
  }
  return uniqueBy(roots, ({ dir }) => normWinPath(dir));
}

/** A Store package folder reads "Publisher.Name_1.0.0.0_x64__id". */
const packageShortName = (folder: string) => folder.replace(/_.*$/, '').replace(/^.*\./, '');

export function scanXboxGames(
  machine: Machine,
  driveLetters: readonly string[],
): { games: GameRecord[]; diagnostics: XboxScanDiagnostics } {
  const diagnostics: XboxScanDiagnostics = {
    rootsChecked: [],
    markersSeen: 0,
    gamesFound: 0,
    dirsChecked: 0,
    gamingRoots: [],
    rootsUnreadable: [],
    subdirsUnreadable: 0,
    unmatched: [],
  };
  const games: GameRecord[] = [];
  const takenNames = new Set<string>();
  const gameFolders = new Set<string>();

  const noteUnmatched = ({ path }: Folder, reason: string) => {
    if (diagnostics.unmatched.length < MOST_UNMATCHED) diagnostics.unmatched.push({ folder: path, reason });
  };

  /** The marker was found one level deeper. */
  const dropNote = (folder: Folder | null) => {
    diagnostics.unmatched = diagnostics.unmatched.filter(note => note.folder !== folder?.path);
  };

  /** The first folder of a name wins, whichever root it lies under. */
  function take(game: Folder, writtenName: string, program: XboxProgram, root: XboxRoot): boolean {
    const name = titleCaseName(writtenName);
    if (!name || takenNames.has(nameIdentity(name))) return false;
    takenNames.add(nameIdentity(name));
    gameFolders.add(game.path);
    games.push({
      launcher: 'xbox',
      name,
      appid: null,
      installDir: game.path,
      ...program,
      source: root.source,
    });
    return true;
  }

  const canOwnContent = ({ name, path }: Folder) =>
    !isGenericGameFolderName(name) &&
    !GAMES_FOLDER_LAUNCHER_NAMES.has(flatName(name)) &&
    !['games', 'windowsapps'].includes(flatName(name)) &&
    !gameFolders.has(path);

  function examine(folder: Folder, parent: Folder | null, root: XboxRoot): void {
    diagnostics.dirsChecked++;
    if (!folder.holds(XBOX_MARKER)) {
      if (root.managed) noteUnmatched(folder, `no ${XBOX_MARKER}`);
      return;
    }
    diagnostics.markersSeen++;
    const program = xboxProgram(machine, folder);
    if (!program) {
      dropNote(parent);
    } else if (isGenericGameFolderName(folder.name)) {
      // The marker lies in a "Content" folder or the like: the game is the folder around it.
      if (parent && canOwnContent(parent) && take(parent, xboxTitle(machine, folder, parent.name), program, root)) {
        dropNote(parent);
      } else {
        noteUnmatched(folder, `generic folder name ("${folder.name}" is not a game)`);
      }
    } else if (parent && gameFolders.has(parent.path)) {
      noteUnmatched(folder, 'subfolder of an already-found game');
    } else {
      const name = root.source === 'xbox-windowsapps' ? packageShortName(folder.name) : folder.name;
      take(folder, xboxTitle(machine, folder, name), program, root);
    }
  }

  for (const root of rootsOf(machine, driveLetters, diagnostics)) {
    diagnostics.rootsChecked.push(root.dir);
    const rootFolder = folderAt(machine, root.dir);
    const error = rootFolder.problem();
    if (error) diagnostics.rootsUnreadable.push({ dir: root.dir, error });
    for (const folder of rootFolder.folders()) {
      if (root.deep && folder.problem()) diagnostics.subdirsUnreadable++;
      examine(folder, null, root);
      if (root.deep) for (const inner of folder.folders()) examine(inner, folder, root);
    }
  }
  diagnostics.gamesFound = games.length;
  return { games, diagnostics };
}
