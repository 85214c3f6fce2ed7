// Applications and launchers: installed apps, Start Menu shortcuts, Store packages.
import { HOME, type PretendPc } from '../index.ts';
import { type Shortcut, shortcutFile } from '../shortcuts.ts';
import { appManifest, STORE_FOLDER } from '../store.ts';
import {
  fileName,
  type Installed,
  install,
  noteUninstall,
  type ProgramRequest,
  UNINSTALL,
  UNINSTALL_32,
  UNINSTALL_USER,
  write,
  writeLauncher,
  writeProgram,
} from './program.ts';
import { installSteam } from './steam.ts';

interface AppRequest extends ProgramRequest {
  publisher?: string;
  homepage?: string;
  version?: string;
  /** The package manager's name for it; none keeps it out of the catalog. */
  packageId?: string;
  /** For this user only, below the local application data. */
  forUser?: boolean;
  /** Whether the installer writes the folder into the registry; many leave it out. */
  notesFolder?: boolean;
  startMenu?: boolean;
  /** What "Installed apps" calls it, where that is not its plain name. */
  listedAs?: string;
  /** Starts through its updater, which only the shortcut tells what to start. */
  updatesItself?: boolean;
}

export function installApp(pc: PretendPc, request: AppRequest): Installed {
  const {
    publisher = '',
    homepage,
    version = '1.0.0',
    packageId,
    forUser,
    notesFolder = true,
    startMenu = true,
    listedAs = request.name,
    updatesItself,
    ...app
  } = request;
  const updater = { exeName: 'Update.exe', needs: { argument: '--processStart' } };
  const installed = install(pc, forUser ? `${pc.env.LOCALAPPDATA}\\Programs` : 'C:\\Program Files', {
    width: 1440,
    height: 900,
    ...app,
    ...(updatesItself && updater),
  });
  const args = updatesItself ? `--processStart ${fileName(app.name)}.exe` : undefined;
  const row = {
    DisplayName: listedAs,
    DisplayVersion: version,
    Publisher: publisher,
    InstallLocation: notesFolder ? installed.folder : '',
    UninstallString: `"${installed.folder}\\unins000.exe"`,
  };
  noteUninstall(pc, fileName(app.name), row, forUser ? UNINSTALL_USER : UNINSTALL);
  if (startMenu) addShortcut(pc, { name: app.name, target: installed.exe, args, forUser });
  if (packageId) {
    const entry = { name: app.name, id: packageId, version, publisher, homepage };
    pc.machine.change(machine => {
      machine.catalog = [...machine.catalog.filter(({ id }) => id !== packageId), entry];
    });
  }
  return installed;
}

interface ShortcutRequest extends Shortcut {
  /** The file's name; blanks and all, without `.lnk`. */
  name: string;
  /** Below the Start Menu's programs. */
  folder?: string;
  forUser?: boolean;
}

export function addShortcut(pc: PretendPc, { name, folder = '', forUser, ...shortcut }: ShortcutRequest) {
  const programs = `${forUser ? pc.env.APPDATA : pc.env.ProgramData}\\Microsoft\\Windows\\Start Menu\\Programs`;
  const path = `${[programs, folder].filter(Boolean).join('\\')}\\${fileName(name)}.lnk`;
  write(pc, path, shortcutFile({ workingFolder: shortcut.target.replace(/\\[^\\]*$/, ''), ...shortcut }));
  return path;
}

interface StoreApp extends Partial<ProgramRequest> {
  /** The package's identity, such as `Microsoft.WindowsCalculator`. */
  identity: string;
  publisherId?: string;
  /** Its own among the apps of the package. */
  id?: string;
  /** The Start menu's name for it, in Windows' language. */
  startName?: string;
  /** Many have no window of their own: a program of Windows shows it for them. */
  isFramed?: boolean;
}

const FRAME_HOST = 'C:\\Windows\\System32\\ApplicationFrameHost.exe';

/** Its picture lies beside the program, in several sizes and kinds. */
export function installStoreApp(pc: PretendPc, request: StoreApp): Installed {
  const { identity, publisherId = '8wekyb3d8bbwe', id = 'App', startName, isFramed, icon, ...app } = request;
  const name = app.name ?? identity.split('.').at(-1) ?? identity;
  const folder = `${STORE_FOLDER}\\${identity}_1.2601.0.0_x64__${publisherId}`;
  const installed = install(pc, '', { width: 1280, height: 800, ...app, name, folder });
  if (isFramed) writeLauncher(pc, installed.exe, { title: name }, { path: FRAME_HOST });
  const program = installed.exe.slice(folder.length + 1);
  write(pc, `${folder}\\AppxManifest.xml`, appManifest({ name: startName ?? name, id, program }));
  if (icon) {
    const picture = Buffer.from(icon.slice(icon.indexOf(',') + 1), 'base64');
    write(pc, `${folder}\\Assets\\AppList.targetsize-256_altform-unplated.png`, picture);
    write(pc, `${folder}\\Assets\\AppList.targetsize-256_contrast-black.png`, Buffer.alloc(2 * picture.length));
    write(pc, `${folder}\\Assets\\AppList.targetsize-16.png`, picture.subarray(0, 99));
  }
  return installed;
}

interface Launcher {
  name: string;
  exe: string;
  scheme: string;
  sideProgram?: string;
  /** The program beside it that has its window. */
  window?: string;
  /** It ends once that runs. */
  handsOver?: boolean;
  /** What its uninstall entry says, where that is not the program's own folder. */
  notedFolder?: string;
  opensFirst?: boolean;
  forUser?: boolean;
}

const LAUNCHERS = {
  epic: {
    name: 'Epic Games Launcher',
    exe: 'C:\\Program Files\\Epic Games\\Launcher\\Portal\\Binaries\\Win64\\EpicGamesLauncher.exe',
    scheme: 'com.epicgames.launcher:',
    /** Games lie there too. */
    notedFolder: 'C:\\Program Files\\Epic Games\\',
  },
  /** The new one, an open preview. */
  epicPreview: {
    name: 'Epic Games Launcher',
    exe: `${HOME}\\AppData\\Local\\Epic Games\\Launcher\\EpicGamesLauncher.exe`,
    scheme: 'com.epicgames.launcher:',
    forUser: true,
  },
  gog: {
    name: 'GOG GALAXY',
    exe: 'C:\\Program Files (x86)\\GOG Galaxy\\GalaxyClient.exe',
    scheme: 'goggalaxy:',
    /** Named more like the launcher than its own program is. */
    sideProgram: 'GOG Galaxy Notifications Renderer.exe',
  },
  ubisoft: {
    name: 'Ubisoft Connect',
    exe: 'C:\\Program Files (x86)\\Ubisoft\\Ubisoft Game Launcher\\UbisoftConnect.exe',
    scheme: 'uplay:',
    window: 'upc.exe',
    handsOver: true,
  },
  ea: {
    name: 'EA app',
    exe: 'C:\\Program Files\\Electronic Arts\\EA Desktop\\EA Desktop\\EADesktop.exe',
    scheme: 'origin2:',
    notedFolder: '',
  },
  battlenet: {
    name: 'Battle.net',
    exe: 'C:\\Program Files (x86)\\Battle.net\\Battle.net.exe',
    scheme: 'battlenet:',
    opensFirst: true,
  },
  riot: {
    name: 'Riot Client',
    exe: 'C:\\Riot Games\\Riot Client\\RiotClientServices.exe',
    scheme: 'riotclient:',
    notedFolder: 'C:/Riot Games/Riot Client',
    window: 'RiotClientElectron\\Riot Client.exe',
  },
  amazon: {
    name: 'Amazon Games',
    exe: 'C:\\Program Files\\Amazon Games\\App\\Amazon Games.exe',
    scheme: 'amazon-games:',
  },
  rockstar: {
    name: 'Rockstar Games Launcher',
    exe: 'C:\\Program Files\\Rockstar Games\\Launcher\\Launcher.exe',
    scheme: 'rockstar:',
  },
};

type LauncherId = keyof typeof LAUNCHERS | 'steam' | 'xbox';

/** With its row among the installed apps and its kind of links. */
export function installLauncher(pc: PretendPc, id: LauncherId): Installed {
  if (id === 'steam') return installSteam(pc);
  if (id === 'xbox')
    return installStoreApp(pc, {
      identity: 'Microsoft.GamingApp',
      id: 'Microsoft.Xbox.App',
      name: 'Xbox',
      exeName: 'XboxPcApp.exe',
    });
  const launcher: Launcher = LAUNCHERS[id];
  const { name, exe, scheme, sideProgram, opensFirst, window, handsOver, forUser } = launcher;
  const folder = exe.replace(/\\[^\\]*$/, '');
  const starts = window ? { path: `${folder}\\${window}`, andEnds: handsOver } : null;
  writeLauncher(pc, exe, { title: name, opensFirst }, starts);
  if (sideProgram) writeProgram(pc, `${folder}\\${sideProgram}`, { title: '' });
  const InstallLocation = launcher.notedFolder ?? folder;
  noteUninstall(pc, name, { DisplayName: name, InstallLocation }, forUser ? UNINSTALL_USER : UNINSTALL_32);
  addShortcut(pc, { name: name, target: exe, folder: name, forUser });
  pc.link(scheme, exe);
  return { folder, exe };
}
