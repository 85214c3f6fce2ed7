// What the folder scan knows about folders and programs. Names are in lower case.
import { BATTLENET_PRODUCTS } from '../../../../common/battlenet.ts';
import { winBase } from '../../../../common/paths.ts';
import { SIDE_PROGRAM_PREFIXES, SIDE_PROGRAM_WORDS } from '../../../../common/side-programs.ts';

/** Folders between the picked one and a program. */
export const FOLDER_SCAN_MAX_DEPTH = 5;
export const FOLDER_SCAN_MAX_DEPTH_STEAM = 6;
export const FOLDER_SCAN_MAX_RESULTS = 200;

export const FOLDER_SCAN_SKIP_DIRS = ['redist', 'commonredist', 'directx', 'vcredist', 'dotnet', 'dxsetup'];

/** A patch named by its version, such as "1.6.0". */
export const FOLDER_SCAN_VERSION_EXE = /^\d+(?:\.\d+)+$/;

export const FOLDER_SCAN_LAUNCHER_EXES = [
  'battlenet',
  'riotclient',
  'steam',
  'epicgameslauncher',
  'goggalaxy',
  'eaapp',
  'eadesktop',
  'ubisoftconnect',
  'rockstargameslauncher',
  'xbox',
  'minecraftlauncher',
  'itchio',
  'playnite',
];

export const FOLDER_SCAN_SKIP_PREFIXES = SIDE_PROGRAM_PREFIXES;

export const FOLDER_SCAN_SKIP_SUBSTRINGS = [
  ...SIDE_PROGRAM_WORDS,
  'updater',
  'update',
  'patch',
  'elevate',
  '7zg',
  '7zip',
  'intltools',
  'support',
  'browser',
  'startup',
];

/** Folders directly below the picked one that hold games and are none themselves. */
export const FOLDER_SCAN_CONTAINERS = [
  'riot games',
  'xboxgames',
  'battle.net',
  'ubisoft',
  'ea',
  'epic games',
  'steam',
  'gog galaxy',
];

/** The same for the picked folder itself. */
export const FOLDER_SCAN_PICK_CONTAINERS = ['games', 'steamapps', 'common', ...FOLDER_SCAN_CONTAINERS];

const battleNetExes = [...BATTLENET_PRODUCTS.values()].flatMap(({ name, exes }) =>
  exes.map((exe): [string, string] => [winBase(exe).toLowerCase(), name]),
);

/** Programs that prove a Battle.net game. The first is of years ago: the client of today starts another. */
export const FOLDER_SCAN_BATTLENET_EXES = new Map([['wow-64.exe', 'World of Warcraft'], ...battleNetExes]);
