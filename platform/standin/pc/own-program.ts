// Zolvarin's own programs on the pretend PC: the downloaded Setup, the launcher stub and the application.
// Each of them starts the built hub on this machine, which then finds out here whose part it plays.
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { win32 } from 'node:path';
import type { Environment } from '../../platform.ts';
import type { PcParts } from './parts.ts';
import { type OwnProgram, programFile, readProgram } from './programs.ts';

const ownFile = (role: OwnProgram['role'], version: string) => programFile({ title: '', own: { role, version } });

/** The one file that people download. */
export const setupFile = (version: string) => ownFile('setup', version);

interface RunningProgram {
  exePath: string;
  version: string;
  /** What the Setup's runner adds to the environment. */
  env: Environment;
  /** When the program has ended. */
  tidyUp(): void;
}

type Pc = Pick<PcParts, 'locate' | 'processes'> & { env: Environment };

function unpack({ locate, env }: Pc, file: string, version: string): RunningProgram {
  const scratch = `${env.TEMP}\\ns${process.pid}.tmp`;
  const payload = {
    'Zolvarin.exe': ownFile('app', version),
    'brisvale-host.exe': ownFile('stub', version),
    'resources\\app.asar': `the application, version ${version}`,
  };
  mkdirSync(locate(`${scratch}\\app\\resources`), { recursive: true });
  for (const [name, content] of Object.entries(payload)) writeFileSync(locate(`${scratch}\\app\\${name}`), content);
  return {
    exePath: `${scratch}\\app\\Zolvarin.exe`,
    version,
    env: {
      PORTABLE_EXECUTABLE_FILE: file,
      PORTABLE_EXECUTABLE_DIR: win32.dirname(file),
      PORTABLE_EXECUTABLE_APP_FILENAME: 'Zolvarin',
    },
    tidyUp: () => rmSync(locate(scratch), { recursive: true, force: true }),
  };
}

/** The version folders that an install root's pointer names: the current one, then the previous one. */
export function pointedFolders({ locate }: Pick<PcParts, 'locate'>, root: string): string[] {
  const pointer = locate(`${root}\\current.json`);
  const { dir, previousDir } = existsSync(pointer) ? JSON.parse(readFileSync(pointer, 'utf8')) : ({} as never);
  return [dir, previousDir].filter(Boolean).map(name => `${root}\\versions\\${name}`);
}

function whatRuns(pc: Pc, exePath: string): RunningProgram {
  const { own } = readProgram(exePath, readFileSync(pc.locate(exePath), 'utf8'));
  if (!own) throw new Error(`${exePath} is none of Zolvarin's programs.`);
  if (own.role === 'setup') return unpack(pc, exePath, own.version);
  if (own.role === 'app') return { exePath, version: own.version, env: {}, tidyUp() {} };

  const [current = ''] = pointedFolders(pc, win32.dirname(exePath));
  if (!current || !readdirSync(pc.locate(current)).includes('payload-complete.json')) {
    throw new Error("Zolvarin's program files are missing.");
  }
  return whatRuns(pc, `${current}\\Zolvarin.exe`);
}

/** Does what the runner or the stub would do before the application starts. */
export function runAs(pc: Pc, path: string): RunningProgram {
  const running = whatRuns(pc, path);
  pc.processes.rename(process.pid, running.exePath);
  return running;
}

function put({ locate }: Pick<Pc, 'locate'>, path: string, content: string) {
  mkdirSync(locate(win32.dirname(path)), { recursive: true });
  writeFileSync(locate(path), content);
  return path;
}

/** Puts a Setup into the user's downloads and answers its path. */
export const downloadSetup = (pc: Omit<Pc, 'processes'>, version: string) =>
  put(pc, `${pc.env.USERPROFILE}\\Downloads\\Zolvarin-Setup-${version}.exe`, setupFile(version));

/** Puts the application where an install would, and answers its path. */
export function placeProgram(pc: Pick<Pc, 'locate'>, version: string) {
  const folder = `C:\\Dunmarrow\\Zolvarin\\versions\\${version}`;
  put(pc, `${folder}\\resources\\app.asar`, `the application, version ${version}`);
  return put(pc, `${folder}\\Zolvarin.exe`, ownFile('app', version));
}
