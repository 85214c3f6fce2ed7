// Which of Steam's games run. Steam itself names only what it has started last, be it a tool or a helper of another
// launcher: the folder that a program lies in tells more.
import type { RunningMatch } from '../../../bridge/games.ts';
import { normWinPath } from '../../../common/paths.ts';
import { isRecent, MINUTE_MS } from '../../../common/units.ts';
import type { Platform } from '../../../platform/platform.ts';
import { steamGamesIn } from '../installed/steam.ts';
import type { Machine } from '../pc/machine.ts';
import type { ProcessRow } from './matching.ts';

/**
 * Until a folder without a record is looked up again: the record may have been in the middle of a change. Reading all
 * those of a large library holds the hub up.
 */
const READ_AGAIN_MS = 5 * MINUTE_MS;

interface Library {
  readAt: number;
  games: { appid: number; folder: string }[];
}

/** The folder of the Steam game that a program belongs to, and the library that holds it; "" for any other program. */
export function steamFolder(path = '') {
  const [folder = '', library = ''] = /^(.+)\\steamapps\\common\\[^\\]+/i.exec(path) ?? [];
  return { folder, library };
}

export type SteamMatcher = ReturnType<typeof createSteamMatcher>;

export function createSteamMatcher(machine: Machine & Pick<Platform, 'clock'>) {
  const { clock } = machine;
  const libraries = new Map<string, Library>();

  /** The games in a folder, which comes normalised: usually one. */
  function appidsIn(folder: string, library: string): number[] {
    const known = libraries.get(library);
    const found = known?.games.filter(game => game.folder === folder) ?? [];
    if (found.length || (known && isRecent(known.readAt, READ_AGAIN_MS, clock.now())))
      return found.map(({ appid }) => appid);
    const games = steamGamesIn(machine, [library]);
    const places = games.map(({ appid, installDir }) => ({ appid, folder: normWinPath(installDir) }));
    libraries.set(library, { readAt: clock.now(), games: places });
    return appidsIn(folder, library);
  }

  /** `latest`, which Steam has started last, tells games apart that share a folder. */
  return ({ path, pid }: ProcessRow, latest: number): RunningMatch[] => {
    const { folder, library } = steamFolder(path);
    const appids = folder ? appidsIn(normWinPath(folder), library) : [];
    const meant = appids.includes(latest) ? [latest] : appids;
    return meant.map(appid => ({ key: String(appid), pid, kind: 'steam' }));
  };
}
