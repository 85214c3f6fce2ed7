// The hub as people start it: a program of its own, with all the processes that belong to it.
import { type ChildProcess, spawn } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { application } from './page.ts';
import { until } from './until.ts';

interface Program {
  hub: ChildProcess;
  /** The exit code, null after a signal. */
  ended: Promise<number | null>;
  printed(): string;
}

export interface Installed {
  pcFolder: string;
  /** Unseen; settles once it has printed what matches. */
  start(shown: RegExp): Promise<Program>;
  /** Every process that works for it, by id, with its command line. */
  processes(): Map<number, string>;
  remove(): void;
}

/** A copy inside the clone: the program keeps its PC beside itself and finds its packages above. */
export function installProgram(): Installed {
  const folder = mkdtempSync(join(application, '../hub-'));
  cpSync(application, join(folder, 'app'), { recursive: true });

  const commandLine = (pid: string) => {
    try {
      return readFileSync(`/proc/${pid}/cmdline`, 'utf8');
    } catch {
      return ''; // has just ended
    }
  };

  return {
    pcFolder: join(folder, '.cache/pc'),
    async start(shown) {
      const hub = spawn(process.execPath, [join(folder, 'app/standin.mjs')], { env: { ...process.env, DISPLAY: '' } });
      let printed = '';
      const note = (text: Buffer) => {
        printed += text;
      };
      hub.stdout.on('data', note);
      hub.stderr.on('data', note);
      const ended = new Promise<number | null>(resolve => hub.on('close', resolve));
      await until(() => shown.test(printed) || hub.exitCode !== null, 90_000);
      return { hub, ended, printed: () => printed };
    },
    processes: () =>
      new Map(
        readdirSync('/proc')
          .filter(name => /^\d+$/.test(name))
          .map((pid): [number, string] => [Number(pid), commandLine(pid)])
          .filter(([, line]) => line.includes(folder)),
      ),
    remove: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }),
  };
}
