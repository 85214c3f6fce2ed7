// A PC as its owner lives with it: games of every launcher on two drives, applications, launchers,
// and the runtimes and leftovers that no one asked for.
import { APPS, artFile, GAMES, type MadeUpGame } from '../catalog.ts';
import type { PretendPc } from './index.ts';
import { addShortcut, installApp, installLauncher, installStoreApp } from './install/apps.ts';
import {
  installBattleNetGames,
  installEaGame,
  installEpicGame,
  installEpicPreviewGame,
  installGogGame,
  installRiotGame,
  installStandaloneGame,
  installSteamGame,
  installSteamSoundtrack,
  installUbisoftGame,
  installXboxAddOn,
  installXboxGame,
  noteInEpicJournal,
  setGamingRoot,
  setUbisoftGamesFolder,
} from './install/games.ts';
import { noteUninstall, writeProgram } from './install/program.ts';
import { STORE_FOLDER } from './store.ts';

/** Raise it when the furniture changes: a PC from an earlier day is furnished anew. */
const VERSION = 9;

/**
 * The middle argument holds what every launcher's installer takes alike; `made` is the catalog's
 * entry, for those that also need its key, appid or studio. `furnish` ignores the result.
 */
type Install = (pc: PretendPc, game: { name: string; loadingMs: number }, made: MadeUpGame) => unknown;

const steam =
  (library?: string): Install =>
  (pc, game, { appid }) =>
    installSteamGame(pc, { ...game, appid, library });
/**
 * The catalog's key becomes Epic's `appName`, from which the launch link is built: `perigee` gives
 * `perigeens%3Aperigeeitem%3Aperigee`.
 */
const epic =
  (place: { folder?: string; runsAs?: string }): Install =>
  (pc, game, { key }) =>
    installEpicGame(pc, { ...game, ...place, appName: key });
/**
 * `installGogGame` also writes a soundtrack's key at `id - 1`, so two GOG games must not have
 * neighbouring appids: they would share a registry key.
 */
const gog =
  (kind: { isForDos?: boolean; byOldInstaller?: boolean; folder?: string }): Install =>
  (pc, game, { appid }) =>
    installGogGame(pc, { ...game, ...kind, id: 1_200_000_000 + appid });
/**
 * Without a `root` the game goes to `C:\XboxGames`. Another root should be one that
 * `setGamingRoot` names for its drive, as `furnish` does for D.
 */
const xbox =
  (place: { root?: string; exeName?: string; runsAs?: string }): Install =>
  (pc, game) =>
    installXboxGame(pc, { ...game, ...place });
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
  perigee: epic({ runsAs: 'Perigee\\Binaries\\Win64\\Perigee-Win64-Shipping.exe' }),
  // `isUpdating` adds a journal line with `complete: false`, version 1.0.2 and pending 1.0.3, so
  // the last word on this game is "incomplete" although an earlier line completed it.
  cinder: (pc, game, { key }) =>
    installEpicPreviewGame(pc, {
      ...game,
      appName: key,
      folder: 'D:\\Games\\Epic Games\\TheCinderLine29u4MZ',
      isUpdating: true,
    }),
  osk: gog({ isForDos: true, byOldInstaller: true }),
  nightkestrel: gog({ folder: 'C:\\GOG Games\\NK 1 Complete' }),
  crane: (pc, game) =>
    installUbisoftGame(pc, { ...game, id: 5405, folder: 'D:\\Games\\Crane', runsAs: 'crane_d3d11.exe' }),
  // Without an `id`, `installUbisoftGame` stops after the game's files and its state file: no
  // registry key, no uninstall row, no link. Only its place below `D:\Games`, the folder that the
  // launcher's settings name, still ties it to Ubisoft.
  plumberry: (pc, game) => installUbisoftGame(pc, { ...game, folder: `D:\\Games\\${game.name}` }),
  // The local name goes into the registry, the uninstall row and the German title, while the
  // English title stays the catalog's. With the anti-cheat, the entries for trial and game both
  // name the same program.
  heliotrope: (pc, game, { studio }) =>
    installEaGame(pc, {
      ...game,
      localName: 'Sonnenwende',
      studio,
      hasAntiCheat: true,
      exeName: 'Sun\\Binaries\\Win64\\Heliotrope.exe',
    }),
  kite: (pc, game) =>
    installRiotGame(pc, {
      ...game,
      unreadable: true,
      runsAs: 'Kite\\Binaries\\Win64\\KiteRepublic-Win64-Shipping.exe',
    }),
  parish: xbox({ exeName: 'Parish\\Binaries\\WinGDK\\Parish-WinGDK-Shipping.exe' }),
  ivo: xbox({ root: 'D:\\XboxLibrary', runsAs: 'Ivo\\Binaries\\WinGDK\\Ivo-WinGDK-Shipping.exe' }),
  varrowmere: gamesFolder('C'),
  duneglass: gamesFolder('D'),
};

const RUNTIMES = [
  'Microsoft Visual C++ 2022 X64 Minimum Runtime - 14.40.33810',
  'Graphics Driver 566.14',
  'Windows SDK AddOn',
];

/** One of the applications. */
const FROM_STORE = 'wavelorn';

/** Battle.net's agent knows no made-up games. */
const BATTLENET_GAME = {
  uid: 'prometheus',
  code: 'pro',
  launchCode: 'Pro',
  name: 'Overwatch 2',
  folder: 'D:\\Battle.net\\Overwatch',
  exeName: '_retail_\\Overwatch.exe',
};

/** Epic's launcher notes its tools like its games. */
const EPIC_TOOLS = { 'Unreal Engine': ['engines/ue5', 'engines'], 'Quixel Bridge': [] };

/**
 * Each key serves as installation, namespace and artifact id at once. The second folder is also
 * that of `nightkestrel`, so two launchers have a record of one game.
 */
const NOT_EPICS = { ue: 'D:\\UE_5.8', gog: 'C:\\GOG Games\\NK 1 Complete' };

const LAUNCHERS = ['steam', 'gog', 'epic', 'ea', 'xbox', 'battlenet', 'ubisoft', 'riot'] as const;

/**
 * Furnishes a PC once for each `VERSION`. The mark is set in the very last step, so a run that
 * throws halfway is done again at the next call.
 */
export function furnish(pc: PretendPc) {
  if (pc.machine.read().furnished === VERSION) return;
  // Launchers come before games: `installRiotGame` writes a bare client program of its own where
  // it finds none.
  for (const id of LAUNCHERS) installLauncher(pc, id);
  // A game without an entry in `INSTALLED` is skipped, which is how some stay uninstalled.
  for (const game of GAMES) INSTALLED[game.key]?.(pc, { name: game.name, loadingMs: 2500 }, game);
  installSteamGame(pc, { appid: 250_820, name: 'SteamVR' });
  installSteamGame(pc, { appid: 9_200_010, name: 'Tidepaper Studio', writtenName: 'appid_9200010' });
  installSteamSoundtrack(pc, { appid: 9_200_020, name: 'Mossgiant Soundtrack' });
  for (const [name, AppCategories] of Object.entries(EPIC_TOOLS)) {
    const appName = name.replace(' ', '');
    // These values replace the manifest's usual game categories. The engine's `TechnicalType`
    // becomes `engines/ue5,engines`; Quixel Bridge gets an empty list and an empty string.
    installEpicGame(pc, { name, appName, manifest: { AppCategories, TechnicalType: AppCategories.join() } });
  }
  // The new launcher lists the engine, and other launchers' games, beside its own.
  for (const [namespace, dir] of Object.entries(NOT_EPICS)) {
    pc.blockingFiles.makeDir(dir);
    noteInEpicJournal(pc, { installationId: namespace, complete: true, dir, namespace, artifactId: namespace });
  }
  // All Battle.net games belong in this one call, since it writes the agent's database whole from
  // the list it is given.
  installBattleNetGames(pc, [{ ...BATTLENET_GAME, loadingMs: 2500 }]);
  setUbisoftGamesFolder(pc, 'D:\\Games');
  setGamingRoot(pc, 'D', 'XboxLibrary');
  installXboxAddOn(pc, 'Hollow Parish: Hymnal');

  for (const { key, name, isSocial } of APPS) {
    const icon = `data:image/png;base64,${artFile(`app-${key}-icon.png`)?.toString('base64')}`;
    // The Store's app gets a package with a manifest, but no uninstall row, shortcut or catalog
    // entry, which only `installApp` makes.
    if (key === FROM_STORE) {
      const identity = `${name}Works.${name}`;
      installStoreApp(pc, { identity, publisherId: 'zpdnekdrzrea0', id: name, name, icon, closing: 'hides' });
      continue;
    }
    // Social apps go below the user's local application data and start through `Update.exe`. The
    // updater's own `needs` then replace the ones given here, so `ownFolder` holds only for the
    // other apps.
    const { folder } = installApp(pc, {
      name,
      icon,
      listedAs: isSocial ? name : `${name} Works ${name} (x64 en-US)`,
      publisher: `${name} Works`,
      homepage: `https://www.${key}.example/`,
      packageId: `${name}.${name}`,
      forUser: isSocial,
      closing: isSocial ? 'hides' : 'ends',
      updatesItself: isSocial,
      needs: { ownFolder: true },
    });
    // `installApp` names this program in the uninstall row but does not create it.
    writeProgram(pc, `${folder}\\unins000.exe`, { title: `Uninstall ${name}` }, 0);
  }
  // The path is spelled out, so it has to follow if `installApp` ever puts applications elsewhere.
  addShortcut(pc, { name: 'Uninstall Brushmere', target: 'C:\\Program Files\\Brushmere\\unins000.exe' });
  // `startName` goes into the package's manifest and `name` stays the program's title. Being
  // framed, its program is rewritten to start Windows' frame host.
  installStoreApp(pc, {
    identity: 'Microsoft.WindowsCalculator',
    name: 'Calculator',
    startName: 'Rechner',
    exeName: 'CalculatorApp.exe',
    isFramed: true,
  });
  installStoreApp(pc, { identity: 'Microsoft.GetHelp', name: 'Get Help', startName: 'Hilfe anfordern' });
  // The name is both the row's key and its title; no program is installed for it.
  for (const DisplayName of RUNTIMES) noteUninstall(pc, DisplayName, { DisplayName, InstallLocation: 'C:\\Windows' });

  // No launcher, shortcut or uninstall row knows this game, so it is kept as the usual pick for
  // both file and folder.
  const found = installStandaloneGame(pc, { name: 'The Ninth Suit', folder: 'D:\\Downloads\\The Ninth Suit' });
  pc.machine.change(machine => {
    machine.usualPicks = { file: found.exe, folder: found.folder };
    machine.denied = [STORE_FOLDER];
    machine.furnished = VERSION;
  });
}
