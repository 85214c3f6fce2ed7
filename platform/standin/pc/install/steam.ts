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
  writeProgram,
} from './program.ts';

const STEAM = 'C:\\Program Files (x86)\\Steam';

interface VdfBlock {
  [key: string]: string | number | VdfBlock;
}

/** Valve's own text format. */
function vdf(block: VdfBlock, indent = ''): string {
  const text = (value: string | number) => `"${String(value).replace(/["\\]/g, '\\$&')}"`;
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
  { users = [{ ...PLAYER, mostRecent: true }] }: { users?: SteamUser[] } = {},
): Installed {
  const exe = `${STEAM}\\steam.exe`;
  writeProgram(pc, exe, { title: 'Steam', single: true, closing: 'hides', width: 1280, height: 800 });
  pc.registry.set('HKCU\\Software\\Valve\\Steam', {
    SteamPath: STEAM.toLowerCase().replaceAll('\\', '/'),
    SteamExe: exe.toLowerCase().replaceAll('\\', '/'),
    RunningAppID: 0,
  });
  pc.registry.set('HKLM\\SOFTWARE\\WOW6432Node\\Valve\\Steam', { InstallPath: STEAM });
  noteUninstall(
    pc,
    'Steam',
    { DisplayName: 'Steam', Publisher: 'Valve Corporation', InstallLocation: STEAM },
    UNINSTALL,
  );
  pc.link('steam:', exe);
  write(
    pc,
    `${STEAM}\\config\\loginusers.vdf`,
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
  writeLibraries(pc, [STEAM]);
  return { folder: STEAM, exe };
}

const LIBRARIES = `${STEAM}\\steamapps\\libraryfolders.vdf`;

function writeLibraries(pc: PretendPc, libraries: string[]) {
  const rows = libraries.map((path, index) => [index, { path, label: '', contentid: 4_000_000 + index, apps: {} }]);
  write(pc, LIBRARIES, vdf({ libraryfolders: Object.fromEntries(rows) }));
}

interface SteamGame extends ProgramRequest {
  appid: number;
  /** The library folder, such as `D:\SteamLibrary`. */
  library?: string;
  /** 4 is fully installed; 1026 is an update under way. */
  stateFlags?: number;
}

export function installSteamGame(pc: PretendPc, { appid, library = STEAM, stateFlags = 4, ...game }: SteamGame) {
  if (!pc.blockingFiles.exists(LIBRARIES)) installSteam(pc);
  const known = [...pc.blockingFiles.readText(LIBRARIES).matchAll(/"path"\t\t"(.*)"/g)].map(([, path = '']) =>
    path.replaceAll('\\\\', '\\'),
  );
  if (!known.includes(library)) writeLibraries(pc, [...known, library]);

  const installed = install(pc, `${library}\\steamapps\\common`, game);
  const manifest = {
    appid,
    universe: 1,
    name: game.name,
    StateFlags: stateFlags,
    installdir: installed.folder.split('\\').at(-1) ?? fileName(game.name),
    LastUpdated: 1_760_000_000,
    SizeOnDisk: 8_123_456_789,
    buildid: 9_000_000 + appid,
  };
  write(pc, `${library}\\steamapps\\appmanifest_${appid}.acf`, vdf({ AppState: manifest }));
  noteUninstall(pc, `Steam App ${appid}`, { DisplayName: game.name, InstallLocation: installed.folder });
  pc.link(`steam://rungameid/${appid}`, installed.exe);
  return installed;
}
