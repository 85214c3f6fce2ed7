// Which of Steam's games run. Steam itself names only what it has started last, be it a tool or a helper of another
// launcher: the folder that a program lies in tells more.
import type { RunningMatch } from '../../../bridge/games.ts';
import { normWinPath } from '../../../common/paths.ts';
import { steamGamesIn } from '../installed/steam.ts';
import type { Machine } from '../pc/machine.ts';
import type { ProcessRow } from './matching.ts';

/** The folder of the Steam game that a program belongs to, and the library that holds it; "" for any other program. */
export function steamFolder(path = '') {
  const [folder = '', library = ''] = /^(.+)\\steamapps\\common\\[^\\]+/i.exec(path) ?? [];
  return { folder, library };
}

export type SteamMatcher = ReturnType<typeof createSteamMatcher>;

export function createSteamMatcher(machine: Machine) {
  /** By folder. A library's records are read when a program first runs in a folder that is not here yet. */
  const appids = new Map<string, string>();

  return ({ path, pid }: ProcessRow): RunningMatch[] => {
    const { folder, library } = steamFolder(path);
    if (!folder) return [];
    const known = normWinPath(folder);
    if (!appids.has(known)) {
      appids.set(known, '');
      for (const game of steamGamesIn(machine, [library])) appids.set(normWinPath(game.installDir), String(game.appid));
    }
    const key = appids.get(known);
    return key ? [{ key, pid, kind: 'steam' }] : [];
  };
}
