// Steam and its games, as Steam notes them on the disk and in the registry.
import { PLAYER } from '../../catalog.ts';
import type { PretendPc } from '../index.ts';
import {
  fileName,
  type Installed,
  install,
  noteUninstall,
  type ProgramRequest,
  UNINSTALL,
  write,
  writeLauncher,
} from './program.ts';

const STEAM_KEY = 'HKLM\\SOFTWARE\\WOW6432Node\\Valve\\Steam';

interface VdfBlock {
  [key: string]: string | number | VdfBlock;
}

/** Valve's own text format. */
function vdf(block: VdfBlock, indent = ''): string {
  // Puts a backslash before quotes and backslashes, so `D:\Games` is written as `D:\\Games`;
  // libraryOf undoes this when it reads paths back.
  const text = (value: string | number) => `"${String(value).replace(/["\\]/g, '\\$&')}"`;
  // A nested block goes between braces, its content one tab deeper. A plain value follows its key
  // after two tabs, which libraryOf's pattern counts on.
  return Object.entries(block)
    .map(([key, value]) =>
      typeof value === 'object'
        ? `${indent}${text(key)}\n${indent}{\n${vdf(value, `${indent}\t`)}${indent}}\n`
        : `${indent}${text(key)}\t\t${text(value)}\n`,
    )
    .join('');
}

interface SteamUser {
  steamId: string;
  accountName: string;
  name: string;
  mostRecent?: boolean;
}

export function installSteam(
  pc: PretendPc,
  {
    folder = 'C:\\Program Files (x86)\\Steam',
    users = [{ ...PLAYER, mostRecent: true }],
  }: { folder?: string; users?: SteamUser[] } = {},
): Installed {
  const exe = `${folder}\\steam.exe`;
  const window = `${folder}\\bin\\cef\\cef.win64\\steamwebhelper.exe`;
  // Without `andEnds`, steam.exe keeps running with no title while steamwebhelper.exe has the
  // window.
  writeLauncher(pc, exe, { title: 'Steam' }, { path: window });
  // Paths go in here in lower case with forward slashes, as in `c:/program files (x86)/steam`,
  // while InstallPath below keeps the folder as given.
  pc.registry.set('HKCU\\Software\\Valve\\Steam', {
    SteamPath: folder.toLowerCase().replaceAll('\\', '/'),
    SteamExe: exe.toLowerCase().replaceAll('\\', '/'),
    RunningAppID: 0,
  });
  pc.registry.set(STEAM_KEY, { InstallPath: folder });
  noteUninstall(
    pc,
    'Steam',
    { DisplayName: 'Steam', Publisher: 'Valve Corporation', InstallLocation: folder },
    UNINSTALL,
  );
  pc.link('steam:', exe);
  write(
    pc,
    `${folder}\\config\\loginusers.vdf`,
    vdf({
      users: Object.fromEntries(
        users.map(({ steamId, accountName, name, mostRecent }, index) => [
          steamId,
          {
            AccountName: accountName,
            PersonaName: name,
            RememberPassword: 1,
            MostRecent: mostRecent ? 1 : 0,
            Timestamp: 1_760_000_000 + index,
          },
        ]),
      ),
    }),
  );
  // Starts the list with Steam's own folder. libraryOf reads this file, so it must be there before
  // a game is installed; a second installSteam into the same folder drops libraries added since.
  writeLibraries(pc, folder, [folder]);
  return { folder, exe };
}

const listOfLibraries = (steam: string) => `${steam}\\steamapps\\libraryfolders.vdf`;

/**
 * Writes the whole list anew, keyed 0, 1, 2 by position, so callers must pass the libraries
 * already known as well.
 */
function writeLibraries(pc: PretendPc, steam: string, libraries: string[]) {
  const rows = libraries.map((path, index) => [index, { path, label: '', contentid: 4_000_000 + index, apps: {} }]);
  write(pc, listOfLibraries(steam), vdf({ libraryfolders: Object.fromEntries(rows) }));
}

interface SteamApp {
  appid: number;
  name: string;
  /** The library folder, such as `D:\SteamLibrary`. */
  library?: string;
  /** 4 is fully installed; 1026 is an update under way. */
  stateFlags?: number;
  /** For a few of its apps Steam writes another name than the store has. */
  writtenName?: string;
}

/** The library folder, which Steam then knows. */
function libraryOf(pc: PretendPc, { library }: SteamApp): string {
  const steam = pc.registry.get(STEAM_KEY, 'InstallPath') ?? installSteam(pc).folder;
  const home = library ?? steam;
  // `(.*)` runs to the line's last quote, and doubled backslashes become single again, so the
  // paths can be compared with `home`.
  const known = [...pc.blockingFiles.readText(listOfLibraries(steam)).matchAll(/"path"\t\t"(.*)"/g)].map(
    ([, path = '']) => path.replaceAll('\\\\', '\\'),
  );
  // The comparison is exact, so another letter case counts as another library. A new one goes
  // last, which keeps the earlier numbers.
  if (!known.includes(home)) writeLibraries(pc, steam, [...known, home]);
  return home;
}

/**
 * Leaves two records: the manifest carries `writtenName` and the uninstall row `name`, so the two
 * can differ. From `D:\SteamLibrary\steamapps\common\Orbit` the manifest keeps just `Orbit`.
 */
function noteInstalled(pc: PretendPc, home: string, app: SteamApp, folder: string) {
  const { appid, name, stateFlags = 4, writtenName = name } = app;
  const manifest = {
    appid,
    universe: 1,
    name: writtenName,
    StateFlags: stateFlags,
    installdir: folder.split('\\').at(-1) ?? fileName(name),
    LastUpdated: 1_760_000_000,
    SizeOnDisk: 8_123_456_789,
    buildid: 9_000_000 + appid,
  };
  write(pc, `${home}\\steamapps\\appmanifest_${appid}.acf`, vdf({ AppState: manifest }));
  noteUninstall(pc, `Steam App ${appid}`, { DisplayName: name, InstallLocation: folder });
}

export function installSteamGame(pc: PretendPc, game: SteamApp & ProgramRequest) {
  // Keeps Steam's own fields out of `program`, as install passes on what it doesn't use itself to
  // the program file.
  const { appid, library, stateFlags, writtenName, ...program } = game;
  const home = libraryOf(pc, game);
  const installed = install(pc, `${home}\\steamapps\\common`, program);
  noteInstalled(pc, home, game, installed.folder);
  // `start` in launches.ts looks up the game by this exact link.
  pc.link(`steam://rungameid/${appid}`, installed.exe);
  return installed;
}

/** It has a game's records, and a folder apart from the games. */
export function installSteamSoundtrack(pc: PretendPc, soundtrack: SteamApp) {
  const home = libraryOf(pc, soundtrack);
  const folder = `${home}\\steamapps\\music\\${fileName(soundtrack.name)}`;
  write(pc, `${folder}\\01 Overture.mp3`, 'ID3');
  noteInstalled(pc, home, soundtrack, folder);
}
