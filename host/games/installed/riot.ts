// Riot's games, from the installs file of its client.

import type { GameRecord, LaunchWay } from '../../../bridge/games.ts';
import { uniqueBy } from '../../../common/lists.ts';
import { nameIdentity, normName, titleCaseName } from '../../../common/names.ts';
import { winBase, winDirname, withoutTrailingSeparators } from '../../../common/paths.ts';
import { isRecord } from '../../../common/records.ts';
import { joinPath } from '../../../platform/paths.ts';
import { findAppExe } from '../pc/executables.ts';
import { type Folder, folderAt, type Machine, readJson } from '../pc/machine.ts';
import { programData, startMenus } from '../pc/system-folders.ts';
import { walkJson } from './json.ts';

/** The program of each game by its plain name, the preferred one first. */
const RIOT_GAMES: ReadonlyMap<string, string[]> = new Map([
  ['valorant', ['live\\VALORANT.exe', 'VALORANT.exe']],
  ['league of legends', ['LeagueClient.exe']],
  ['legends of runeterra', ['Legends of Runeterra.exe']],
  ['teamfight tactics', ['LeagueClient.exe']],
  ['2xko', ['2XKO.exe']],
]);

export function riotExe(folder: Folder, gameName: string): string {
  const known = RIOT_GAMES.get(normName(gameName))?.find(folder.holds);
  return known ? folder.pathOf(known) : findAppExe(folder, gameName);
}

/** The client refuses a game that it has not started itself. Its shortcut asks it for one. */
export function riotShortcut({ env, blockingFiles: files }: Machine, gameName: string): LaunchWay | undefined {
  const exe = startMenus(env)
    .map(programs => joinPath(programs, `Riot Games\\${gameName}.lnk`))
    .find(files.exists);
  return exe ? { exe } : undefined;
}

const isClient = (name: string) => normName(name) === 'riot client';

/** The client notes its games as the keys of one record. A game with several builds has the public one in "live". */
function associatedInstalls(file: unknown) {
  const folders = isRecord(file) && isRecord(file.associated_client) ? Object.keys(file.associated_client) : [];
  return folders
    .map(folder => withoutTrailingSeparators(folder).replaceAll('/', '\\'))
    .map(folder => ({ path: winBase(folder).toLowerCase() === 'live' ? winDirname(folder) : folder }));
}

function gameFrom(machine: Machine, install: Record<string, unknown>): GameRecord | null {
  const { path, name: writtenName } = install;
  if (typeof path !== 'string' || !path || !machine.blockingFiles.exists(path)) return null;
  const name = titleCaseName(typeof writtenName === 'string' && writtenName ? writtenName : winBase(path));
  if (!name || isClient(name) || isClient(winBase(path))) return null;
  const exe = riotExe(folderAt(machine, path), name);
  if (!exe) return null;
  const launch = riotShortcut(machine, name);
  return { launcher: 'riot', name, appid: null, installDir: path, exe, launch, source: 'riot-client-installs' };
}

export function scanRiotGames(machine: Machine): GameRecord[] {
  const file = joinPath(programData(machine.env), 'Riot Games', 'RiotClientInstalls.json');
  const content = readJson(machine, file);
  // Whatever names a `path`, at any depth, is an install too.
  const records = Array.from(walkJson(content), ({ value }) => value).filter(isRecord);
  const installs = [...records, ...associatedInstalls(content)];
  const games = installs.map(install => gameFrom(machine, install)).filter(game => game !== null);
  return uniqueBy(games, ({ name }) => nameIdentity(name));
}
