// Programs that start a game: a launcher when it is told which one, a helper whenever it is opened.
import { existsSync, readFileSync } from 'node:fs';
import { win32 } from 'node:path';
import type { Desktop } from './desktop.ts';
import { linkKey, type MachineStore } from './machine.ts';
import type { Processes, StartRequest } from './processes.ts';
import { readProgram } from './programs.ts';

interface LaunchParts {
  machine: MachineStore;
  processes: Processes;
  desktop: Desktop;
  locate(path: string): string;
}

/** Steam's time to find out that a game runs already. */
const REFUSAL_MS = 5000;

export function createLaunches({ machine, processes, desktop, locate }: LaunchParts) {
  const read = (program: string) => readProgram(win32.basename(program), readFileSync(locate(program), 'utf8'));
  const isOpen = (program: string) => processes.list().some(({ path }) => linkKey(path) === linkKey(program));
  const isThere = (path: string) => path !== '' && existsSync(locate(path));
  const takesOrders = (program: string) => isThere(program) && (isOpen(program) || !read(program).opensFirst);

  /** A starter runs another program, which may take its place. */
  function run(program: string, request: StartRequest): number {
    const { pid } = processes.start(program, request);
    const { starts } = read(program);
    if (!pid || !starts) return pid;
    const next = processes.start(starts.path, { ...request, parent: pid, cwd: win32.dirname(starts.path) });
    if (!starts.andEnds) return pid;
    processes.end(pid);
    return next.pid;
  }

  /** Steam starts no game twice, and its message says so behind all windows. */
  function refuse(steam: number) {
    const message = { pid: steam, title: 'Steam - Error', width: 480, height: 200, visible: true, minimised: false };
    setTimeout(() => desktop.open(message), REFUSAL_MS).unref();
  }

  /** Starts a program as the shell or another program does, and the game that it is asked for. */
  return function start(program: string, request: StartRequest = {}): void {
    const order = request.args?.join(' ').split('?', 1)[0] ?? '';
    const game = machine.read().links[linkKey(order || program)] ?? '';
    // A launcher takes what it is asked for even when the game's files are gone. Any other program just starts.
    if (!isThere(game) || !takesOrders(program)) return void run(program, request);
    // A helper has ended by the time the game runs; a launcher stays in the background.
    const parent = order ? run(program, { ...request, quietly: true }) : 0;
    const steamAppid = Number(/^steam:\/\/rungameid\/(\d+)/i.exec(order)?.[1]) || undefined;
    const isPlayed = steamAppid && processes.list().some(running => running.steamAppid === steamAppid);
    if (isPlayed) refuse(parent);
    else run(game, { parent, steamAppid, cwd: win32.dirname(game) });
  };
}
