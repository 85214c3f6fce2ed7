// Riot's games, from the installs file of its client.

import type { GameRecord, LaunchWay } from '../../../bridge/games.ts';
import { uniqueBy } from '../../../common/lists.ts';
import { flatName, nameIdentity, normName, titleCaseName } from '../../../common/names.ts';
import { winBase, winDirname, withoutTrailingSeparators } from '../../../common/paths.ts';
import { isRecord, textOf } from '../../../common/records.ts';
import { joinPath } from '../../../platform/paths.ts';
import { findAppExe } from '../pc/executables.ts';
import { type Folder, folderAt, type Machine, readJson } from '../pc/machine.ts';
import { programData, startMenus } from '../pc/system-folders.ts';
import { walkJson } from './json.ts';

/** The program of each game by its plain name, the preferred one first. */
const RIOT_GAMES: ReadonlyMap<string, string[]> = new Map([
  ['valorant', ['live\\VALORANT.exe', 'VALORANT.exe']],
  ['league of legends', ['LeagueClient.exe']],
  ['legends of runeterra', ['live\\Game\\LoR.exe', 'Legends of Runeterra.exe']],
  ['teamfight tactics', ['LeagueClient.exe']],
  ['2xko', ['2XKO.exe']],
]);

function riotExe(folder: Folder, gameName: string): string {
  const known = RIOT_GAMES.get(normName(gameName))?.find(folder.holds);
  return known ? folder.pathOf(known) : findAppExe(folder, gameName);
}

/** Its folder is called by its initials. */
const titleOfFolder = ({ name }: Folder) => (name.toLowerCase() === 'lor' ? 'Legends of Runeterra' : name);

/** The client refuses a game that it has not started itself. Its shortcut asks it for one. */
function riotShortcut({ env, blockingFiles: files }: Machine, title: string): LaunchWay | undefined {
  const exe = startMenus(env)
    .map(programs => joinPath(programs, `Riot Games\\${title}.lnk`))
    .find(files.exists);
  return exe ? { exe } : undefined;
}

const isClient = (name: string) => flatName(name) === 'riotclient';

/** The game in this folder, which may be told by name; null when nothing here starts it, or only the client. */
export function riotGame(machine: Machine, folder: Folder, toldName = '') {
  const name = titleCaseName(toldName || titleOfFolder(folder));
  if (!name || isClient(name) || isClient(folder.name)) return null;
  const exe = riotExe(folder, name);
  return exe ? { name, exe, launch: riotShortcut(machine, name) } : null;
}

/** The client notes its games as the keys of one record. A game with several builds has the public one in "live". */
function associatedInstalls(file: unknown) {
  const folders = isRecord(file) && isRecord(file.associated_client) ? Object.keys(file.associated_client) : [];
  return folders
    .map(folder => withoutTrailingSeparators(folder).replaceAll('/', '\\'))
    .map(folder => ({ path: winBase(folder).toLowerCase() === 'live' ? winDirname(folder) : folder }));
}

function gameFrom(machine: Machine, { path, name }: Record<string, unknown>): GameRecord | null {
  if (typeof path !== 'string' || !path || !machine.blockingFiles.exists(path)) return null;
  const game = riotGame(machine, folderAt(machine, path), textOf(name));
  return game && { launcher: 'riot', ...game, appid: null, installDir: path, source: 'riot-client-installs' };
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
