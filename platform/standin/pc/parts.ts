// What the pieces of the pretend PC know of each other.
import type { Desktop } from './desktop.ts';
import type { MachineStore } from './machine.ts';
import type { Processes, StartRequest } from './processes.ts';
import type { Registry } from './registry.ts';

export interface PcParts {
  machine: MachineStore;
  registry: Registry;
  desktop: Desktop;
  processes: Processes;
  /** The user's answer when a program asks for administrator rights. */
  elevation: { allowed: boolean };
  /** Starts a program, and the game that it stands for. */
  start(program: string, request?: StartRequest): void;
  locate(path: string): string;
  followLinks(path: string): string;
  /** Family names of the installed Store packages. */
  storePackages(): string[];
  /** Opens `shell:AppsFolder\…`, a folder or a file as the shell does. */
  openWithShell(target: string): void;
}

export interface Answer {
  code?: number;
  stdout?: string;
  stderr?: string;
  /** Printed that much and never ends. */
  hangs?: boolean;
  /** A slow PC's time for it. Nobody waits that long: it only decides whether the answer comes in time. */
  takesMs?: number;
  /** No such program on this PC. */
  missing?: boolean;
}

export type Tool = (args: readonly string[]) => Answer;

/** A test's own answer to a command; undefined leaves it to the PC. */
export type Script = (tool: string, args: readonly string[]) => Answer | undefined;
