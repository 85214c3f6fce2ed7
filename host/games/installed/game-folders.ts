// Games in the "Games" folder of each drive, where users and launchers alike keep them.
// A subfolder must show that it is a game; launchers' and publishers' folders are passed over.
import type { GameRecord } from '../../../bridge/games.ts';
import type { BattleNetFolderCounts, UnreadableFolder } from '../../../bridge/scans.ts';
import { isBuildFolderName, isGenericGameFolderName } from '../../../common/game-folders.ts';
import { uniqueBy } from '../../../common/lists.ts';
import { agExeBaseName, flatName, nameIdentity, titleCaseName } from '../../../common/names.ts';
import { normWinPath } from '../../../common/paths.ts';
import { joinPath } from '../../../platform/paths.ts';
import { isGenericUtilityApp } from '../apps/filters.ts';
import { findAppExe, holdsItsProgram } from '../pc/executables.ts';
import { type Folder, folderAt, type Machine } from '../pc/machine.ts';
import {
  BUILD_INFO,
  battleNetGameByFolder,
  battleNetGameInDir,
  battleNetLaunch,
  isNamedLikeBattleNetGame,
} from './battlenet-catalog.ts';
import { GAMES_FOLDER_LAUNCHER_NAMES } from './folder-names.ts';
import { riotGame } from './riot.ts';
import { XBOX_MARKER, xboxProgram, xboxTitle } from './xbox.ts';

interface GamesFolderDiagnostics {
  rootsChecked: string[];
  rootsUnreadable: UnreadableFolder[];
  battleNetBuildInfo: BattleNetFolderCounts;
}

const MOST_UNMATCHED = 8;

const GAMES_FOLDER_LAUNCHER_EXES: ReadonlySet<string> = new Set(
  (
    'eaapp eadesktop ubisoftconnect upc battlenet riotclient riotclientservices steam epicgameslauncher goggalaxy ' +
    'galaxyclient origin xboxapp minecraftlauncher playnite itch amazongamesapp'
  ).split(' '),
);

const isLauncherExe = (exe: string) => GAMES_FOLDER_LAUNCHER_EXES.has(flatName(agExeBaseName(exe)));

/** What a folder turned out to be. */
type Find = Pick<GameRecord, 'launcher' | 'name' | 'exe' | 'launch' | 'source'>;

function xboxGame(machine: Machine, folder: Folder): Find | null {
  const program = folder.holds(XBOX_MARKER) ? xboxProgram(machine, folder) : null;
  return (
    program && {
      launcher: 'xbox',
      name: xboxTitle(machine, folder, folder.name),
      ...program,
      source: 'games-folder-xbox',
    }
  );
}

/** Whatever else starts here, unless it is a launcher under another folder name. */
function standaloneGame(folder: Folder): Find | null {
  const exe = findAppExe(folder, folder.name);
  return exe && !isLauncherExe(exe)
    ? { launcher: 'standalone', name: folder.name, exe, source: 'games-folder-standalone' }
    : null;
}

/** How one game names the folders of its programs, next to the general names. */
const GAME_PARTS = ['boot', 'client', 'game', 'launcher', 'server'];

/** Nothing starts in the folder itself, but several of its folders have programs of their own, as in "Emulators". */
function holdsSeveralGames(folder: Folder): boolean {
  if (folder.programs().length > 0) return false;
  const isPart = ({ name }: Folder) =>
    isGenericGameFolderName(name) ||
    isBuildFolderName(name) ||
    GAME_PARTS.includes(flatName(name)) ||
    nameIdentity(name).startsWith(nameIdentity(folder.name));
  return folder.folders().filter(inner => !isPart(inner) && holdsItsProgram(inner)).length > 1;
}

function recordOf({ path }: Folder, find: Find | null): GameRecord[] {
  // Some installers put underscores where the title has blanks.
  const name = titleCaseName((find?.name ?? '').replaceAll('_', ' '));
  return find && name ? [{ ...find, name, appid: null, installDir: path }] : [];
}

export function scanGamesFolders(
  machine: Machine,
  driveLetters: readonly string[],
  battleNetClient = '',
): { games: GameRecord[]; diagnostics: GamesFolderDiagnostics } {
  const rootsChecked = uniqueBy(
    driveLetters.map(letter => joinPath(letter, 'Games')),
    normWinPath,
  );
  const rootsUnreadable: UnreadableFolder[] = [];
  const battleNetBuildInfo: BattleNetFolderCounts = { checked: 0, found: 0, unmatched: [] };

  function noteBattleNetCandidate(folder: Folder, matched: boolean): void {
    if (!isNamedLikeBattleNetGame(folder)) return;
    battleNetBuildInfo.checked++;
    if (matched) battleNetBuildInfo.found++;
    else if (battleNetBuildInfo.unmatched.length < MOST_UNMATCHED) {
      const reason = folder.holds(BUILD_INFO)
        ? 'has .build.info but no launchable exe'
        : 'no .build.info marker and no catalog exe';
      battleNetBuildInfo.unmatched.push({ folder: folder.name, reason });
    }
  }

  function battleNetGame(folder: Folder): Find | null {
    const proven = battleNetGameInDir(folder) ?? battleNetGameByFolder(folder);
    noteBattleNetCandidate(folder, proven !== null);
    if (!proven) return null;
    const { product, exe, viaBuildInfo } = proven;
    // A copy from before the client, or from elsewhere, is unknown to it.
    const launch = folder.holds(BUILD_INFO) ? battleNetLaunch(battleNetClient, product) : undefined;
    const source = viaBuildInfo ? 'games-folder-battlenet-buildinfo' : 'games-folder-battlenet';
    return { launcher: 'battlenet', name: product.name, exe, launch, source };
  }

  /** Folders that launchers fill with their games: how a subfolder proves itself there. */
  const containers: Record<string, (folder: Folder) => Find | null> = {
    riotgames(folder) {
      const game = isGenericGameFolderName(folder.name) ? null : riotGame(machine, folder);
      return game && { launcher: 'riot', ...game, source: 'games-folder-riot' };
    },
    xboxgames: folder => (isGenericGameFolderName(folder.name) ? null : xboxGame(machine, folder)),
    battlenet: battleNetGame,
  };

  function noteUnreadable(folder: Folder): void {
    const error = folder.problem();
    if (error) rootsUnreadable.push({ dir: folder.path, error });
  }

  function gamesAt(folder: Folder, isAmongSeveral = false): GameRecord[] {
    const flat = flatName(folder.name);
    if (GAMES_FOLDER_LAUNCHER_NAMES.has(flat)) {
      const prove = containers[flat];
      if (flat === 'battlenet') noteUnreadable(folder);
      return prove ? folder.folders().flatMap(inner => recordOf(inner, prove(inner))) : [];
    }
    if (isGenericUtilityApp(folder.name) || isGenericGameFolderName(folder.name)) return [];
    if (!isAmongSeveral && holdsSeveralGames(folder)) return folder.folders().flatMap(inner => gamesAt(inner, true));
    return recordOf(folder, xboxGame(machine, folder) ?? battleNetGame(folder) ?? standaloneGame(folder));
  }

  const found = rootsChecked.flatMap(dir => {
    const root = folderAt(machine, dir);
    noteUnreadable(root);
    return root.folders().flatMap(folder => gamesAt(folder));
  });
  return {
    games: uniqueBy(found, ({ name }) => nameIdentity(name)),
    diagnostics: { rootsChecked, rootsUnreadable, battleNetBuildInfo },
  };
}
