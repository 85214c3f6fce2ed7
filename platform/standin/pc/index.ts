// A pretend Windows PC that is a folder: drives, registry, programs and windows.
// It answers as Windows does, so the hub runs on it unchanged.
import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Environment } from '../../platform.ts';
import { createPcCommands } from './commands/commands.ts';
import { createDesktop } from './desktop.ts';
import { createDrives } from './drives.ts';
import { createPcFiles } from './files.ts';
import { createGamepad } from './gamepad.ts';
import { createLaunches } from './launches.ts';
import { createMachineStore, linkKey, type Machine } from './machine.ts';
import type { PcParts, Script } from './parts.ts';
import { createProcesses, type PcProcess } from './processes.ts';
import { createRegistry } from './registry.ts';
import { createShell } from './shell.ts';
import { STORE_FOLDER } from './store.ts';

export type { Answer, Script } from './parts.ts';

export interface PretendPcOptions {
  /** Made when missing; a PC that is there already is used as it stands. */
  folder: string;
  /** Letters and volume names of a new PC. */
  drives?: Record<string, string>;
  env?: Environment;
  /** What this machine runs when one of Zolvarin's own programs is started. */
  hubCommand?: readonly string[];
  /** How long PowerShell takes to start, each time. A good PC needs half a second, an old one two. */
  powerShellMs?: number;
}

export type PretendPc = ReturnType<typeof createPretendPc>;

export const HOME = 'C:\\Users\\Player';

const WINDOWS_NAMES = {
  SystemDrive: 'C:',
  SystemRoot: 'C:\\Windows',
  ProgramFiles: 'C:\\Program Files',
  'ProgramFiles(x86)': 'C:\\Program Files (x86)',
  ProgramData: 'C:\\ProgramData',
  USERPROFILE: HOME,
  APPDATA: `${HOME}\\AppData\\Roaming`,
  LOCALAPPDATA: `${HOME}\\AppData\\Local`,
  TEMP: `${HOME}\\AppData\\Local\\Temp`,
  USERNAME: 'Player',
};

const START_MENU = 'Microsoft\\Windows\\Start Menu\\Programs';

const FIRST_FOLDERS = [
  WINDOWS_NAMES.SystemRoot,
  WINDOWS_NAMES.ProgramFiles,
  WINDOWS_NAMES['ProgramFiles(x86)'],
  WINDOWS_NAMES.TEMP,
  `${HOME}\\Desktop`,
  `${WINDOWS_NAMES.ProgramData}\\${START_MENU}`,
  `${WINDOWS_NAMES.APPDATA}\\${START_MENU}`,
];

/** Until Steam finds out that a game has ended. */
const STEAM_NOTICES_MS = 3000;

const newMachine = (drives: Record<string, string>): Machine => ({
  name: 'GAMEPC',
  drives,
  registry: {
    'HKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion': {
      CurrentBuild: { type: 'REG_SZ', data: '26100' },
    },
    'HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders': {
      Desktop: { type: 'REG_EXPAND_SZ', data: '%USERPROFILE%\\Desktop' },
      Programs: { type: 'REG_EXPAND_SZ', data: `%USERPROFILE%\\AppData\\Roaming\\${START_MENU}` },
    },
  },
  catalog: [],
  links: {},
  denied: [STORE_FOLDER],
});

export function createPretendPc(options: PretendPcOptions) {
  const { folder, drives = { C: 'Windows', D: '' }, env = {}, hubCommand, powerShellMs = 700 } = options;
  mkdirSync(folder, { recursive: true });
  const machine = createMachineStore(folder, newMachine(drives));
  const letters = () => Object.keys(machine.read().drives);
  for (const letter of letters()) mkdirSync(join(folder, letter), { recursive: true });
  const { locate, windowsPath, followLinks } = createDrives(folder, letters);
  for (const path of FIRST_FOLDERS) mkdirSync(locate(path), { recursive: true });

  const registry = createRegistry(machine);
  const desktop = createDesktop();
  const steamKey = 'HKCU\\Software\\Valve\\Steam';
  const processes = createProcesses(folder, {
    desktop,
    hubCommand,
    locate,
    /** Steam notes only what it has started last, be it a game, a tool or a helper of another launcher. */
    onChange(now: PcProcess[], started: PcProcess[]) {
      const noted = registry.get(steamKey, 'RunningAppID');
      if (noted === undefined) return;
      const latest = started.findLast(({ steamAppid }) => steamAppid)?.steamAppid;
      if (latest) return registry.set(steamKey, { RunningAppID: latest });
      if (!Number(noted) || now.some(({ steamAppid }) => steamAppid === Number(noted))) return;
      function forget() {
        if (existsSync(folder) && registry.get(steamKey, 'RunningAppID') === noted)
          registry.set(steamKey, { RunningAppID: 0 });
      }
      setTimeout(forget, STEAM_NOTICES_MS).unref();
    },
  });
  const gamepad = createGamepad();
  const start = createLaunches({ machine, processes, desktop, locate });
  const { system, storePackages, openWithShell, ...user } = createShell({ machine, start, locate });
  const elevation = { allowed: true };
  const scripts: Script[] = [];
  const parts: PcParts = {
    machine,
    registry,
    desktop,
    processes,
    elevation,
    start,
    locate,
    followLinks,
    storePackages,
    openWithShell,
  };

  return {
    // What `Platform` asks of a PC.
    os: 'windows' as const,
    env: { ...process.env, ...WINDOWS_NAMES, COMPUTERNAME: machine.read().name, ...env } as Environment,
    ...createPcFiles({ machine, processes, locate }),
    commands: createPcCommands({ pc: parts, gamepad, scripts, powerShellMs }),
    system,

    // What tests and the window shell do with it.
    folder,
    locate,
    windowsPath,
    machine,
    registry,
    desktop,
    processes,
    gamepad,
    elevation,
    ...user,
    /** Says which program opens a kind of link (`steam:`), or which game a program starts when it is told this. */
    link: (link: string, program: string) =>
      machine.change(({ links }) => {
        links[linkKey(link)] = program;
      }),
    /** Answers some commands in the PC's place, to show failures that a healthy PC never has. */
    script: (answer: Script) => void scripts.unshift(answer),
    /** Ends every program that was started on it. */
    shutDown: () => processes.endAll(),
  };
}
