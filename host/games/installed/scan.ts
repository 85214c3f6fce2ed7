// The game scan: every launcher's own data, then the "Games" folders. One launcher's trouble stays its own.
import type { GameRecord, GameScanResult, LauncherId } from '../../../bridge/games.ts';
import type { GameScanDiagnostics } from '../../../bridge/scans.ts';
import { uniqueBy } from '../../../common/lists.ts';
import { nameIdentity } from '../../../common/names.ts';
import { isInFolder } from '../../../common/paths.ts';
import { messageOf } from '../../../common/words.ts';
import { joinPath } from '../../../platform/paths.ts';
import { listDrives } from '../pc/drives.ts';
import type { Machine } from '../pc/machine.ts';
import { programData } from '../pc/system-folders.ts';
import { findBattleNetClient, scanBattleNet } from './battlenet.ts';
import { scanEpic } from './epic.ts';
import { scanEpicJournal } from './epic-journal.ts';
import { scanGamesFolders } from './game-folders.ts';
import { scanRegistryLaunchers } from './registry-launchers.ts';
import { scanRiotGames } from './riot.ts';
import { scanSteam, steamRoots } from './steam.ts';
import { scanUbisoftGamesFolder } from './ubisoft.ts';
import { scanXboxGames } from './xbox.ts';

const epicManifests = ({ env }: Machine) =>
  joinPath(programData(env), 'Epic', 'EpicGamesLauncher', 'Data', 'Manifests');

const identitiesOf = ({ appid, name }: GameRecord) => [...(appid ? [`id:${appid}`] : []), `name:${nameIdentity(name)}`];

/** Everything that every source found, repeats included. */
async function scanLauncherRecords(machine: Machine): Promise<GameScanResult> {
  const games: GameRecord[] = [];
  const errors: string[] = [];
  const diagnostics: GameScanDiagnostics = { gamesFolderRoots: [], battleNet: null, xbox: null };
  const sources: Record<LauncherId, number> = {
    steam: 0,
    epic: 0,
    gog: 0,
    ubisoft: 0,
    ea: 0,
    xbox: 0,
    battlenet: 0,
    riot: 0,
    standalone: 0,
  };

  const noteFailure = (label: string, error: unknown) => void errors.push(`${label}: ${messageOf(error)}`);

  /** Takes in what one source found; when it fails, the others still run. */
  async function add(
    label: string,
    scan: () => GameRecord[] | Promise<GameRecord[]>,
    isCounted: (game: GameRecord) => boolean = () => true,
  ): Promise<void> {
    try {
      for (const game of await scan()) {
        if (isCounted(game)) sources[game.launcher]++;
        games.push(game);
      }
    } catch (error) {
      noteFailure(label, error);
    }
  }

  let drives: ReturnType<typeof listDrives> | undefined;
  /** Without the drives a source goes on with the folders that it knows, but has not seen all. */
  async function driveLettersFor(label: string): Promise<string[]> {
    drives ??= listDrives(machine);
    const list = await drives;
    if (list.ok) return list.drives.map(({ letter }) => letter);
    noteFailure(label, new Error(list.error));
    return [];
  }

  /** A game that its launcher has reported counts there, and not again for the folder it lies in. */
  const counted = new Set<string>();
  function isNew(game: GameRecord): boolean {
    const identities = identitiesOf(game);
    const known = identities.some(identity => counted.has(identity));
    if (!known) for (const identity of identities) counted.add(identity);
    return !known;
  }

  /** A folder with an earlier source's game in it is that game again, or a shelf of several. */
  function withoutKnownFolders(found: GameRecord[]): GameRecord[] {
    const known = games.map(({ installDir }) => installDir);
    return found.filter(({ installDir }) => !known.some(folder => isInFolder(folder, installDir)));
  }

  // The order breaks ties: of two records for one game, the first stays.
  await add('steam', async () => scanSteam(machine, await steamRoots(machine)));
  // Both of Epic's launchers may be in use, and only the new one knows where it has moved a game since.
  await add('epic', async () => withoutKnownFolders(await scanEpicJournal(machine)));
  await add('epic', () => withoutKnownFolders(scanEpic(machine, epicManifests(machine))));
  // Copies from Steam and Epic register with Ubisoft and EA too, often under another name.
  await add('registry', async () =>
    withoutKnownFolders(await scanRegistryLaunchers(machine, error => noteFailure('registry', error))),
  );
  await add('ubisoft-folder', () => withoutKnownFolders(scanUbisoftGamesFolder(machine)));
  const battleNetClient = await findBattleNetClient(machine);
  await add('battlenet', () => {
    const found = scanBattleNet(machine, battleNetClient);
    diagnostics.battleNet = found.diagnostics;
    return found.games;
  });
  await add('xbox', async () => {
    const found = scanXboxGames(machine, await driveLettersFor('xbox'));
    diagnostics.xbox = found.diagnostics;
    return found.games;
  });
  await add('riot', () => scanRiotGames(machine));
  for (const identity of games.flatMap(identitiesOf)) counted.add(identity);
  await add(
    'games-folders',
    async () => {
      const found = scanGamesFolders(machine, await driveLettersFor('games-folders'), battleNetClient);
      const { rootsChecked, rootsUnreadable, battleNetBuildInfo } = found.diagnostics;
      diagnostics.gamesFolderRoots = rootsChecked;
      diagnostics.gamesFolderRootsUnreadable = rootsUnreadable;
      if (diagnostics.battleNet) diagnostics.battleNet.buildInfo = battleNetBuildInfo;
      return withoutKnownFolders(found.games);
    },
    isNew,
  );
  return { games, sources, errors, diagnostics };
}

/** Every installed game once. */
export async function scanLauncherGames(machine: Machine): Promise<GameScanResult> {
  const found = await scanLauncherRecords(machine);
  // The registry may remember a game that was deleted by hand; it must not hide the one that is there.
  const isOnDisk = ({ source, installDir }: GameRecord) =>
    !source.startsWith('registry-') || (installDir !== '' && machine.blockingFiles.exists(installDir));
  const real = found.games.filter(game => game.name && isOnDisk(game));
  const games = uniqueBy(
    uniqueBy(real, game => game.appid || game),
    ({ name }) => nameIdentity(name),
  );
  return { ...found, games };
}
