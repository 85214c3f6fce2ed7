// A PC as its owner lives with it: games of every launcher on two drives, applications, launchers,
// and the runtimes and leftovers that no one asked for.
import { APPS, artFile, GAMES, type MadeUpGame } from '../catalog.ts';
import type { PretendPc } from './index.ts';
import { addShortcut, installApp, installLauncher, installStoreApp } from './install/apps.ts';
import {
  installBattleNetGames,
  installEaGame,
  installEpicGame,
  installGogGame,
  installRiotGame,
  installStandaloneGame,
  installSteamGame,
  installUbisoftGame,
  installXboxAddOn,
  installXboxGame,
  setGamingRoot,
  setUbisoftGamesFolder,
} from './install/games.ts';
import { noteUninstall, writeProgram } from './install/program.ts';

/** Raise it when the furniture changes: a PC from an earlier day is furnished anew. */
const VERSION = 4;

type Install = (pc: PretendPc, game: { name: string; loadingMs: number }, made: MadeUpGame) => unknown;

const steam =
  (library?: string): Install =>
  (pc, game, { appid }) =>
    installSteamGame(pc, { ...game, appid, library });
const epic: Install = (pc, game, { key }) => installEpicGame(pc, { ...game, appName: key.replaceAll('-', '') });
const gog =
  (isForDos?: boolean): Install =>
  (pc, game, { appid }) =>
    installGogGame(pc, { ...game, id: 1_200_000_000 + appid, isForDos });
const xbox =
  (root?: string): Install =>
  (pc, game) =>
    installXboxGame(pc, { ...game, root });
const gamesFolder =
  (drive: string): Install =>
  (pc, game) =>
    installStandaloneGame(pc, { ...game, folder: `${drive}:\\Games\\${game.name}` });

/** Three more of the Steam account's games wait to be installed. */
const INSTALLED: Record<string, Install> = {
  scorchvane: steam(),
  'orrery-drift': steam(),
  'paper-lantern-heist': steam(),
  'glacier-choir': steam(),
  mossgiant: steam(),
  'tin-halberd': steam(),
  'kite-and-cinder': steam(),
  'halide-row': steam('D:\\SteamLibrary'),
  'corsa-velmora': steam('D:\\SteamLibrary'),
  'last-orchardist': steam('D:\\SteamLibrary'),
  'ninefold-garden': steam('D:\\SteamLibrary'),
  perigee: epic,
  cinder: epic,
  osk: gog(true),
  nightkestrel: gog(),
  crane: (pc, game) => installUbisoftGame(pc, { ...game, id: 5405 }),
  plumberry: (pc, game) => installStandaloneGame(pc, { ...game, folder: `D:\\Ubisoft\\${game.name}` }),
  heliotrope: (pc, game) => installEaGame(pc, game),
  kite: (pc, game) => installRiotGame(pc, game),
  parish: xbox(),
  ivo: xbox('D:\\XboxLibrary'),
  varrowmere: (pc, game) => installBattleNetGames(pc, [{ ...game, code: 'vrm', folder: `C:\\Games\\${game.name}` }]),
  duneglass: gamesFolder('D'),
};

const RUNTIMES = [
  'Microsoft Visual C++ 2022 X64 Minimum Runtime - 14.40.33810',
  'Graphics Driver 566.14',
  'Windows SDK AddOn',
];

const LAUNCHERS = ['steam', 'gog', 'epic', 'ea', 'xbox', 'battlenet', 'ubisoft', 'riot'] as const;

export function furnish(pc: PretendPc) {
  if (pc.machine.read().furnished === VERSION) return;
  for (const id of LAUNCHERS) installLauncher(pc, id);
  for (const game of GAMES) INSTALLED[game.key]?.(pc, { name: game.name, loadingMs: 2500 }, game);
  setUbisoftGamesFolder(pc, 'D:\\Ubisoft');
  setGamingRoot(pc, 'D', 'XboxLibrary');
  installXboxAddOn(pc, 'Hollow Parish: Hymnal');

  for (const { key, name, isSocial } of APPS) {
    const icon = `data:image/png;base64,${artFile(`app-${key}-icon.png`)?.toString('base64')}`;
    const { folder } = installApp(pc, {
      name,
      icon,
      publisher: `${name} Works`,
      homepage: `https://www.${key}.example/`,
      packageId: `${name}.${name}`,
      forUser: isSocial,
      closing: isSocial ? 'hides' : 'ends',
      updatesItself: isSocial,
      needs: { ownFolder: true },
    });
    writeProgram(pc, `${folder}\\unins000.exe`, { title: `Uninstall ${name}` }, 0);
  }
  addShortcut(pc, { name: 'Uninstall Brushmere', target: 'C:\\Program Files\\Brushmere\\unins000.exe' });
  installStoreApp(pc, { identity: 'Microsoft.WindowsCalculator', exeName: 'CalculatorApp.exe' });
  for (const DisplayName of RUNTIMES) noteUninstall(pc, DisplayName, { DisplayName, InstallLocation: 'C:\\Windows' });

  const found = installStandaloneGame(pc, { name: 'The Ninth Suit', folder: 'D:\\Downloads\\The Ninth Suit' });
  pc.machine.change(machine => {
    machine.usualPicks = { file: found.exe, folder: found.folder };
    machine.furnished = VERSION;
  });
}
