// The processes of the pretend PC. Each made-up program is a real process of this machine that waits
// until it is ended. A small file for each lets another host on the same PC see it.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, win32 } from 'node:path';
import { isInFolder } from '../../../common/paths.ts';
import { startFailure } from '../../node/commands.ts';
import type { Environment } from '../../platform.ts';
import type { Desktop } from './desktop.ts';
import { type Program, readProgram } from './programs.ts';

export interface PcProcess {
  pid: number;
  parent: number;
  /** Its Windows path. */
  path: string;
  name: string;
  args?: readonly string[];
  /** Set while Steam counts it as the running game. */
  steamAppid?: number;
  /** The system does not tell its path to others. */
  unreadable?: boolean;
  /** Runs for another user who is signed in too, on that user's own screen. */
  ofOtherUser?: boolean;
}

interface Known extends PcProcess {
  /** Only what this PC started may be ended through it. */
  startedHere: boolean;
  stamp: string;
  program: Program;
}

export interface StartRequest {
  args?: readonly string[];
  parent?: number;
  steamAppid?: number;
  ofOtherUser?: boolean;
  cwd?: string;
  env?: Environment;
  /** Works in the background: a launcher that only passes a game on. */
  quietly?: boolean;
}

/** Tells a process from a later one with the same number; "" when it has ended. */
export function stampOf(pid: number): string {
  try {
    const fields = readFileSync(`/proc/${pid}/stat`, 'latin1')
      .replace(/^.*\) /s, '')
      .split(' ');
    return fields[0] === 'Z' ? '' : (fields[19] ?? '');
  } catch {
    if (existsSync('/proc/self')) return '';
    const [state = '', ...started] = spawnSync('ps', ['-o', 'state=,lstart=', '-p', String(pid)], { encoding: 'utf8' })
      .stdout.trim()
      .split(/\s+/);
    return state.startsWith('Z') ? '' : started.join(' ');
  }
}

const PAUSE = new SharedArrayBuffer(4);

function hasItsNeeds({ needs }: Program, path: string, { parent, args = [], cwd = '' }: StartRequest): boolean {
  const isAtHome = win32.relative(win32.dirname(path), cwd || '?') === '';
  return (
    (!needs.launcher || parent !== undefined) &&
    (!needs.argument || args.includes(needs.argument)) &&
    (!needs.ownFolder || isAtHome)
  );
}

/** Ends by itself once the PC's folder is deleted. */
const WAIT = 'while sleep 1 && [ -d "$0" ]; do :; done';

export type Processes = ReturnType<typeof createProcesses>;

interface ProcessParts {
  desktop: Desktop;
  /** What this machine runs for one of Zolvarin's own programs; without it they only wait, like all others. */
  hubCommand?: readonly string[];
  locate(path: string): string;
  onChange(now: PcProcess[], started: PcProcess[]): void;
}

export function createProcesses(folder: string, { desktop, hubCommand = [], locate, onChange }: ProcessParts) {
  const running = join(folder, 'running');
  mkdirSync(running, { recursive: true });
  const fileOf = (pid: number) => join(running, `${pid}.json`);
  /** The window of each known process, 0 where it has none. */
  const windows = new Map<number, number>();

  function readAll(): Known[] {
    if (!existsSync(running)) return [];
    const found = readdirSync(running).flatMap(file => {
      try {
        const known: Known = JSON.parse(readFileSync(join(running, file), 'utf8'));
        return stampOf(known.pid) === known.stamp ? [known] : [];
      } catch {
        return [];
      }
    });
    return found.sort((a, b) => a.pid - b.pid);
  }

  function openWindow({ pid, program }: Known): number {
    const { title, width, height, hidden, opensBehind, needs } = program;
    const window = desktop.open(
      { pid, title, width, height, visible: !hidden, minimised: false, ofAdmin: needs.admin },
      {
        closeAsked() {
          if (program.closing === 'hides') desktop.change(window.handle, { visible: false });
          if (program.closing === 'ends') end(pid);
        },
      },
    );
    if (!hidden && !opensBehind) desktop.toFront(window.handle);
    return window.handle;
  }

  /** Brings the screen in line with what runs now, whoever started or ended it. */
  function current(): Known[] {
    const now = readAll();
    const started = now.filter(({ pid }) => !windows.has(pid));
    const ended = [...windows.keys()].filter(pid => !now.some(known => known.pid === pid));
    for (const pid of ended) {
      rmSync(fileOf(pid), { force: true });
      const handle = windows.get(pid);
      windows.delete(pid);
      if (handle) desktop.close(handle);
    }
    for (const known of started) {
      windows.set(known.pid, 0);
      const open = () => windows.has(known.pid) && windows.set(known.pid, openWindow(known));
      if (!known.program.title || known.ofOtherUser) continue;
      if (known.program.loadingMs) setTimeout(open, known.program.loadingMs).unref();
      else open();
    }
    if (started.length || ended.length) onChange(now, started);
    return now;
  }

  function add(process: PcProcess, startedHere: boolean, program: Program) {
    const known: Known = { ...process, startedHere, stamp: stampOf(process.pid), program };
    writeFileSync(fileOf(process.pid), JSON.stringify(known));
    current();
  }

  function end(pid: number) {
    if (!current().some(known => known.pid === pid && known.startedHere)) return;
    try {
      process.kill(-pid, 'SIGKILL');
      // The system takes a moment; whoever looks next must find it gone.
      for (let tries = 0; tries < 200 && stampOf(pid); tries++) Atomics.wait(new Int32Array(PAUSE), 0, 0, 1);
    } catch {
      // It ended by itself meanwhile.
    }
    rmSync(fileOf(pid), { force: true });
    for (const { parent, program, pid: part } of current()) if (parent === pid && program.isPart) end(part);
  }

  // What an earlier host started is still there.
  current();

  return {
    list: (): PcProcess[] => current(),

    /** Takes in a process that runs already, such as the hub's own. */
    takeIn: (process: PcProcess) => add(process, false, { ...readProgram(process.name, ''), title: '' }),

    start(path: string, request: StartRequest = {}): PcProcess {
      const { args = [], parent = process.pid, steamAppid, ofOtherUser, cwd, env, quietly } = request;
      const file = locate(path);
      const folderOf = cwd ? locate(cwd) : undefined;
      const hasNoFolder = folderOf !== undefined && !existsSync(folderOf);
      if (hasNoFolder || !existsSync(file)) {
        const missing = Object.assign(new Error('missing'), { code: 'ENOENT' });
        throw startFailure(path, missing, hasNoFolder ? cwd : undefined);
      }
      const name = win32.basename(path);
      const program = readProgram(name, readFileSync(file, 'utf8'));
      if (!hasItsNeeds(program, path, request)) return { pid: 0, parent, path, name, args };
      const copy = program.single && current().find(known => known.path.toLowerCase() === path.toLowerCase());
      if (copy) {
        if (!quietly) desktop.toFront(windows.get(copy.pid) ?? 0);
        return copy;
      }
      const [real, ...first] = program.own ? hubCommand : [];
      const child = spawn(real ?? 'sh', real ? [...first, ...args] : ['-c', WAIT, running], {
        argv0: path,
        cwd: folderOf,
        // `TEMP` names a folder of the PC, which is of no use to a real program.
        env: { ...(env ?? process.env), TMPDIR: tmpdir() },
        detached: true,
        stdio: 'ignore',
      });
      child.on('error', () => {});
      if (child.pid === undefined) throw new Error(`${path} could not be started.`);
      child.on('exit', current);
      child.unref();
      const started: PcProcess = {
        pid: child.pid,
        parent,
        path,
        name,
        args,
        steamAppid,
        ofOtherUser,
        unreadable: program.unreadable,
      };
      const title = (request.parent === undefined && program.loginTitle) || program.title;
      add(started, true, { ...program, title, ...(quietly && { hidden: true }) });
      return started;
    },

    end,

    /** The process has handed over to another program. */
    rename(pid: number, path: string) {
      const known = current().find(known => known.pid === pid);
      if (known) add({ ...known, path, name: win32.basename(path) }, known.startedHere, known.program);
    },

    /** Whether a program lies at this path or below it and runs: Windows then deletes neither. */
    isRunningFrom(path: string): boolean {
      const place = win32.normalize(path);
      return current().some(known => isInFolder(known.path, place));
    },

    /** Asks the main window to close, when there is one to be seen. */
    askToClose(pid: number) {
      const window = desktop.list().find(shown => shown.pid === pid && shown.visible);
      if (window) desktop.askToClose(window.handle);
    },

    /** Ends everything that was started on this PC; a hub or a Setup that takes over from this one goes on. */
    endAll() {
      for (const { pid, program } of current()) if (!program.own || !hubCommand.length) end(pid);
    },
  };
}
