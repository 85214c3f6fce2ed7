// The least every install has: a folder with a program in it.
import type { PretendPc } from '../index.ts';
import { type Program, programFile } from '../programs.ts';

export interface Installed {
  folder: string;
  exe: string;
}

export interface ProgramRequest extends Partial<Program> {
  name: string;
  /** Where it goes; each kind of install has its own usual place. */
  folder?: string;
  /** Below the folder; named after the program unless told otherwise. */
  exeName?: string;
  /** Below the folder: the program that runs in the end, where the first one only starts it. */
  runsAs?: string;
}

/** Scanners prefer the largest program of a folder. */
const MAIN_SIZE = 64 * 1024;

/** Windows takes no such signs in a file name. */
export const fileName = (name: string) => name.replace(/[<>:"/\\|?*]+/g, '').trim();

export function write(pc: PretendPc, path: string, data: string | Uint8Array) {
  pc.blockingFiles.makeDir(path.replace(/\\[^\\]*$/, ''));
  pc.blockingFiles.write(path, data);
}

/** Puts a program file there; `pc.processes.start(path)` or a click in the hub starts it. */
export function writeProgram(pc: PretendPc, path: string, program: Partial<Program> = {}, size = MAIN_SIZE) {
  write(pc, path, programFile(program, size));
}

/** A launcher; its window may belong to another program that it starts. */
export function writeLauncher(pc: PretendPc, path: string, program: Partial<Program>, starts: Program['starts']) {
  const shown = { single: true, closing: 'hides', width: 1280, height: 800, ...program } as const;
  const isPart = !starts?.andEnds;
  if (starts) writeProgram(pc, starts.path, { ...shown, isPart, needs: { launcher: isPart } });
  writeProgram(pc, path, starts ? { title: '', single: true, starts } : shown);
}

export function install(pc: PretendPc, usualFolder: string, request: ProgramRequest) {
  const { name, folder, exeName, runsAs, ...program } = request;
  const installed: Installed = { folder: folder ?? `${usualFolder}\\${fileName(name)}`, exe: '' };
  installed.exe = `${installed.folder}\\${exeName ?? `${fileName(name).replace(/[^\p{L}\d]/gu, '')}.exe`}`;
  const own = { title: name, single: true, ...program };
  if (runsAs) {
    const path = `${installed.folder}\\${runsAs}`;
    writeProgram(pc, path, { ...own, needs: { launcher: true } }, 0);
    writeProgram(pc, installed.exe, { needs: own.needs, starts: { path, andEnds: true } });
  } else writeProgram(pc, installed.exe, own);
  return installed;
}

/** Its row in "Installed apps", as installers write it. */
export function noteUninstall(pc: PretendPc, id: string, values: Record<string, string | number>, root = UNINSTALL) {
  pc.registry.set(`${root}\\${id}`, values);
}

export const UNINSTALL = 'HKLM\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall';
export const UNINSTALL_32 = 'HKLM\\SOFTWARE\\WOW6432Node\\Microsoft\\Windows\\CurrentVersion\\Uninstall';
export const UNINSTALL_USER = 'HKCU\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall';
