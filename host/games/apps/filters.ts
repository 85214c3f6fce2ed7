// What is found among the applications but is none: side programs, Windows' own parts, and games.
import type { AppRecord, KnownGame } from '../../../bridge/games.ts';
import { flatName, nameWords } from '../../../common/names.ts';
import { isInFolder, normWinPath } from '../../../common/paths.ts';
import { wordsMatch } from './name-matching.ts';

/** Words of runtimes, drivers, development kits and Windows components, compared in flat form. */
const REGISTRY_NON_APP_PATTERNS = [
  'redistributable',
  'visual c++',
  'vcredist',
  'windows sdk',
  'software development kit',
  'microsoft .net',
  'directx',
  'runtime',
  'driver',
  'chipset',
  'firmware',
  'bios update',
  'windows defender',
  'systeminfo',
].map(flatName);

export const isRegistryNonApp = (displayName: string) =>
  REGISTRY_NON_APP_PATTERNS.some(pattern => flatName(displayName).includes(pattern));

/** Whole names that say what a program does, not which one it is. */
const REGISTRY_GENERIC_APP_NAMES: ReadonlySet<string> = new Set(
  (
    'uninstall uninstaller setup update updater install installer remove removal repair treesize treesizefree ' +
    'unityhub ubisoftconnect'
  ).split(' '),
);

export const isGenericUtilityApp = (name: string) => REGISTRY_GENERIC_APP_NAMES.has(flatName(name));

/** Applications that a library may still hold as games; they hide no app. */
const STALE_NON_GAME_NAMES: ReadonlySet<string> = new Set(
  (
    'vortex wand utinyripper unityhub vrcx windhawk faceit githubdesktop ffxivteamcraft teamcraft gaea gaea2 eagle ' +
    'gameinputrawinputproxy gameinput windowsmail windowsmediaplayer windowsphotos windowscalendar photos'
  ).split(' '),
);

const KNOWN_GAME_TITLES: ReadonlySet<string> = new Set(
  (
    'valorant leagueoflegends overwatch soulframe fortnite rocketleague genshinimpact honkaistarrail zenlesszonezero ' +
    'wutheringwaves minecraft roblox apexlegends destiny2 callofduty warzone diablo4 diabloiv diablo3 diabloiii ' +
    'diablo2 hearthstone heroesofthestorm starcraft2 starcraft warcraft3 worldofwarcraft counterstrike2 dota2 ' +
    'teamfortress2 pubg fallguys amongus terraria stardewvalley balatro'
  ).split(' '),
);

/** Tells whether the page already has an app as a game, by its name or its folder. */
export function knownGameTest(knownGames: readonly KnownGame[]): (app: AppRecord) => boolean {
  const games = knownGames
    .map(({ name, title, installDir }) => ({ name: String(name || title || ''), dir: installDir }))
    .filter(({ name }) => !STALE_NON_GAME_NAMES.has(flatName(name)))
    .map(({ name, dir }) => ({ words: nameWords(name), dir }));
  return app => {
    const words = nameWords(app.name);
    const isNested = (dir: unknown) => isInFolder(dir, app.installDir) || isInFolder(app.installDir, dir);
    return games.some(game => wordsMatch(words, game.words) || isNested(game.dir));
  };
}

/** A title counts with its sequel number, too. */
export function isKnownGameTitle(name: string): boolean {
  const flat = flatName(name);
  return KNOWN_GAME_TITLES.has(flat) || KNOWN_GAME_TITLES.has(flat.replace(/\d+$/, ''));
}

/** Segments below which a launcher keeps games and nothing else. */
const GAMES_ONLY_FOLDERS = [
  '\\steamapps\\common\\',
  '\\xboxgames\\',
  '\\ubisoft game launcher\\games\\',
  '\\epic games\\',
];
const EPIC_LAUNCHER_FOLDER = '\\epic games\\launcher\\';

export function isUnderKnownGamesFolder(dir: string): boolean {
  const path = `\\${normWinPath(dir)}`;
  return GAMES_ONLY_FOLDERS.some(
    folder => path.includes(folder) && !(folder === '\\epic games\\' && path.includes(EPIC_LAUNCHER_FOLDER)),
  );
}
