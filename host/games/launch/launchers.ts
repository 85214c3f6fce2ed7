// The twelve game launchers that the hub knows, and which of them are installed.
import type { LauncherRecord } from '../../../bridge/games.ts';
import { flatName } from '../../../common/names.ts';
import { joinPath, parentPath } from '../../../platform/paths.ts';
import { powerShellArgs } from '../../../platform/powershell.ts';
import { findAppExe } from '../pc/executables.ts';
import { folderAt, type Machine } from '../pc/machine.ts';
import { installLocation, readSubkeys, UNINSTALL_KEYS } from '../pc/registry.ts';

interface LauncherDefinition {
  id: string;
  name: string;
  /** The short caption. */
  label: string;
  logo: string;
  brand: string;
  /** The link that opens the launcher; one without is started by its program. */
  protocol?: string;
  /** The Store application that the shell opens. */
  aumid?: string;
  exeName: string;
  /** Parts of its names among the installed programs. */
  regNames: string[];
  /** Where it usually lies below a program folder. */
  paths: string[];
}

/** In the order in which they are shown. */
export const LAUNCHERS: readonly LauncherDefinition[] = [
  {
    id: 'steam',
    name: 'Steam',
    label: 'STEAM',
    logo: 'shop-steam.svg',
    brand: '#66c0f4',
    protocol: 'steam://open/library',
    exeName: 'steam.exe',
    regNames: ['steam'],
    paths: ['Steam\\steam.exe'],
  },
  {
    id: 'gog',
    name: 'GOG Galaxy',
    label: 'GOG',
    logo: 'shop-gogdotcom.svg',
    brand: '#b45cff',
    protocol: 'goggalaxy://',
    exeName: 'GalaxyClient.exe',
    regNames: ['gog galaxy'],
    paths: ['GOG Galaxy\\GalaxyClient.exe'],
  },
  {
    id: 'epic',
    name: 'Epic',
    label: 'EPIC',
    logo: 'shop-epicgames.svg',
    brand: '#e8e8e8',
    protocol: 'com.epicgames.launcher://',
    exeName: 'EpicGamesLauncher.exe',
    regNames: ['epic games launcher'],
    paths: [
      'Epic Games\\Launcher\\Portal\\Binaries\\Win32\\EpicGamesLauncher.exe',
      'Epic Games\\Launcher\\Portal\\Binaries\\Win64\\EpicGamesLauncher.exe',
    ],
  },
  {
    id: 'ea',
    name: 'EA App',
    label: 'EA',
    logo: 'shop-ea.svg',
    brand: '#ff4747',
    exeName: 'EADesktop.exe',
    regNames: ['ea app', 'ea desktop', 'electronic arts'],
    paths: ['Electronic Arts\\EA Desktop\\EA Desktop\\EADesktop.exe'],
  },
  {
    id: 'xbox',
    name: 'Xbox app',
    label: 'XBOX',
    logo: 'shop-xbox.svg',
    brand: '#107c10',
    aumid: 'Microsoft.GamingApp_8wekyb3d8bbwe!Microsoft.Xbox.App',
    exeName: '',
    regNames: [],
    paths: [],
  },
  {
    id: 'amazon',
    name: 'Amazon Games',
    label: 'AMAZON',
    logo: 'launcher-amazon.svg',
    brand: '#ff9900',
    exeName: 'Amazon Games.exe',
    regNames: ['amazon games'],
    paths: ['Amazon Games\\Amazon Games.exe', 'Amazon Games\\App\\Amazon Games.exe'],
  },
  {
    id: 'itch',
    name: 'itch.io',
    label: 'ITCH.IO',
    logo: 'launcher-itch.svg',
    brand: '#fa5c5c',
    exeName: 'itch.exe',
    regNames: ['itch'],
    paths: ['itch\\itch.exe'],
  },
  {
    id: 'battlenet',
    name: 'Battle.net',
    label: 'BATTLENET',
    logo: 'launcher-battlenet.svg',
    brand: '#00b4ff',
    protocol: 'battlenet://',
    exeName: 'Battle.net.exe',
    regNames: ['battle.net'],
    paths: ['Battle.net\\Battle.net.exe'],
  },
  {
    id: 'ubisoft',
    name: 'Ubisoft Connect',
    label: 'UBISOFT',
    logo: 'shop-ubisoft.svg',
    brand: '#8ec9ff',
    protocol: 'uplay://',
    exeName: 'UbisoftConnect.exe',
    regNames: ['ubisoft connect', 'uplay'],
    paths: ['Ubisoft\\Ubisoft Game Launcher\\UbisoftConnect.exe'],
  },
  {
    id: 'rockstar',
    name: 'Rockstar Games Launcher',
    label: 'ROCKSTAR',
    logo: 'launcher-rockstar.svg',
    brand: '#fcaf17',
    exeName: 'Launcher.exe',
    regNames: ['rockstar games launcher', 'rockstar games'],
    paths: ['Rockstar Games\\Launcher\\Launcher.exe'],
  },
  {
    id: 'riot',
    name: 'Riot Client',
    label: 'RIOT',
    logo: 'launcher-riot.svg',
    brand: '#eb0029',
    protocol: 'riotclient://',
    exeName: 'RiotClient.exe',
    regNames: ['riot client'],
    paths: ['Riot Games\\Riot Client\\RiotClient.exe'],
  },
  {
    id: 'psremote',
    name: 'PS Remote Play',
    label: 'PS REMOTE PLAY',
    logo: 'launcher-playstation.svg',
    brand: '#0070d1',
    exeName: 'RemotePlay.exe',
    regNames: ['ps remote play', 'ps4 remote play'],
    paths: ['Sony\\PS Remote Play\\RemotePlay.exe', 'Sony\\PS4 Remote Play\\RemotePlay.exe'],
  },
];

/** The Xbox app has no program of its own to look for. */
async function isXboxAppInstalled({ os, commands }: Machine): Promise<boolean> {
  if (os !== 'windows') return false;
  const query = 'Get-AppxPackage -Name Microsoft.GamingApp | Select-Object -ExpandProperty PackageFamilyName';
  const limits = { timeoutMs: 15_000, maxBytes: 256 * 1024 };
  const { ok, stdout } = await commands.run('powershell.exe', powerShellArgs(query), limits);
  return ok && stdout.trim() !== '';
}

/** The install folders of the registered programs by flat display name, in the order of their first entry. */
async function readInstallLocations(machine: Machine): Promise<Map<string, string>> {
  const locations = new Map<string, string>();
  for (const key of UNINSTALL_KEYS) {
    for (const entry of await readSubkeys(machine, key)) {
      const name = flatName(entry.values.get('DisplayName') ?? '');
      if (name) locations.set(name, installLocation(entry));
    }
  }
  return locations;
}

function launcherCandidates({ os, env }: Machine, { paths }: LauncherDefinition): string[] {
  const { ProgramFiles, 'ProgramFiles(x86)': programFiles32, LOCALAPPDATA, ProgramData, SystemDrive } = env;
  const root = os === 'windows' && SystemDrive ? `${SystemDrive}\\` : undefined;
  const bases = [ProgramFiles, programFiles32, LOCALAPPDATA, ProgramData, root].flatMap(base => base || []);
  return paths.flatMap(path => bases.map(base => joinPath(base, path)));
}

type Place = Pick<LauncherRecord, 'installed' | 'exe' | 'installDir'>;

/** The registry's word first, then the usual places. */
function findLauncher(machine: Machine, launcher: LauncherDefinition, locations: ReadonlyMap<string, string>): Place {
  const regNames = launcher.regNames.map(flatName);
  for (const [displayName, installDir] of locations) {
    if (!installDir || !regNames.some(name => displayName.includes(name))) continue;
    const folder = folderAt(machine, installDir);
    const exe = folder.holds(launcher.exeName) ? folder.pathOf(launcher.exeName) : findAppExe(folder, launcher.name);
    return { installed: true, exe, installDir };
  }
  const exe = launcherCandidates(machine, launcher).find(path => machine.blockingFiles.exists(path));
  return exe ? { installed: true, exe, installDir: parentPath(exe) } : { installed: false, exe: '', installDir: '' };
}

export async function detectLaunchers(machine: Machine): Promise<LauncherRecord[]> {
  const locations = await readInstallLocations(machine);
  const hasXboxApp = await isXboxAppInstalled(machine);
  return LAUNCHERS.map(launcher => {
    const { id, name, label, logo, brand, protocol = '', aumid = '' } = launcher;
    const place = aumid
      ? { installed: hasXboxApp, exe: '', installDir: '' }
      : findLauncher(machine, launcher, locations);
    return { id, name, label, logo, brand, protocol, aumid, ...place };
  });
}
