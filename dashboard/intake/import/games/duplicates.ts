// Decides whether a found game is in the library already.

import type { LaunchWay } from '../../../../bridge/games.ts';
import { normName as importNormName } from '../../../../common/names.ts';
import type { LibraryGame } from '../../../core/stores/model.ts';
import { effExe } from '../../../core/stores/values.ts';

/** One game of a results list. */
export interface ImportCandidate {
  name: string;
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

const IMPORT_NAME_ALIASES = new Map([['ffxiv', 'final fantasy xiv']]);

/** Renderer, bitness or version. A bare number is part of the name. */
const BUILD_TAG = /^(?:dx\d*|vulkan|opengl|64bit|32bit|x64|x86|win64|win32|v\d+)$/;

/** Two names mean one game only when this makes them equal. */
export function importBaseName(name: string): string {
  const normal = importNormName(name);
  if (normal === 'overwatch') return 'overwatch 2';
  const words = normal.split(' ').map(word => IMPORT_NAME_ALIASES.get(word) ?? word);
  while (words.length > 1 && BUILD_TAG.test(words.at(-1) ?? '')) words.pop();
  return words.join(' ');
}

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

  return function importIsDuplicate({ name, launcher, appid, exe, installDir }: ImportCandidate): LibraryGame | null {
    const baseName = importBaseName(name);
    const keys = [
      ...placeKeys(exe, installDir),
      ...identityKeys((launcher || 'standalone').toLowerCase(), appid, baseName),
      ...identityKeys('', appid, baseName),
    ];
    return games[Math.min(...keys.map(key => firstIndex.get(key) ?? games.length))] ?? null;
  };
}
