// Decides whether a found game is in the library already.
import type { LaunchWay } from '../../../../bridge/games.ts';
import { nameWords } from '../../../../common/names.ts';
import type { LibraryGame } from '../../../core/stores/model.ts';
import { effExe } from '../../../core/stores/values.ts';

/** One game of a results list. */
export interface ImportCandidate {
  name: string;
  localName?: string;
  launcher: string;
  appid: number | null;
  installDir: string;
  exe: string;
  launch?: LaunchWay;
  /** The reader that found it. */
  source: string;
  epicAppName: string;
  /** False once the user has unticked it. */
  selected?: boolean;
}

/** Two names mean one game only when this makes them equal. */
const importBaseName = (name: string) => nameWords(name).join(' ');

/** "" when it is not known where the game came from. */
const importGameSource = ({ launcher, platform, appid }: LibraryGame) =>
  (launcher || platform || (appid ? 'steam' : '')).toLowerCase();

/** One program or folder is one copy, whichever launcher is named. */
const placeKeys = (exe: string, installDir = '') => [
  exe && `exe ${exe.toLowerCase()}`,
  installDir && `dir ${installDir.toLowerCase()}`,
];

/** App id and name count within one source only: the same game in two shops is two copies. */
const identityKeys = (source: string, appid: number | null, baseName: string) => [
  appid ? `id ${source} ${Number(appid)}` : '',
  baseName && `name ${source}/${baseName}`,
];

/** The duplicate test against these games as they are now. It answers the first game that a candidate repeats. */
export function gameDuplicateTest(games: readonly LibraryGame[]) {
  const firstIndex = new Map<string, number>();
  games.forEach((game, index) => {
    const keys = [
      ...placeKeys(effExe(game), game.installDir),
      ...identityKeys(importGameSource(game), game.appid, importBaseName(game.title)),
    ];
    for (const key of keys) if (key && !firstIndex.has(key)) firstIndex.set(key, index);
  });

  return function importIsDuplicate(candidate: ImportCandidate): LibraryGame | null {
    const { name, localName = '', launcher, appid, exe, installDir } = candidate;
    const sources = [(launcher || 'standalone').toLowerCase(), ''];
    const baseNames = [name, localName].map(importBaseName);
    const keys = [
      ...placeKeys(exe, installDir),
      ...sources.flatMap(source => baseNames.flatMap(baseName => identityKeys(source, appid, baseName))),
    ];
    return games[Math.min(...keys.map(key => firstIndex.get(key) ?? games.length))] ?? null;
  };
}
