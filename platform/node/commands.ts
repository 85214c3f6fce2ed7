// Other programs through Node, for both sides of the door.
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { createInterface } from 'node:readline';
import { baseName } from '../paths.ts';
import type { Commands, HelperProcess, RunResult } from '../platform.ts';

interface CommandsOptions {
  /** Windows' own tools print in the console's code page; everything else in UTF-8. */
  decode?(bytes: Uint8Array, program: string): string;
}

/**
 * How a program ended: it did not start, it left with a code, or it was cut off. A null code means
 * that a signal ended it.
 */
interface Ending {
  startError?: NodeJS.ErrnoException;
  code?: number | null;
  cutOff?: 'time' | 'size';
}

const utf8 = (bytes: Uint8Array) => Buffer.from(bytes).toString('utf8');

/**
 * Gives undefined for text that is empty or blank, which lets `resultOf` fall back on its own
 * sentence.
 */
const firstLine = (text: string) =>
  text
    .split(/\r?\n/)
    .map(line => line.trim())
    .find(Boolean);

/** Node's own text would show the whole call; the user only needs to know what is missing or refused. */
export function startFailure(program: string, error: NodeJS.ErrnoException, cwd?: string): Error {
  // ENOENT can mean the program or its working folder, so the folder is looked up to tell them
  // apart. Without a `cwd` the program is named.
  const reasons: Record<string, string> = {
    ENOENT: cwd && !existsSync(cwd) ? `The folder ${cwd} does not exist.` : `${program} was not found.`,
    EACCES: `The system refused to start ${program}. It may need administrator rights.`,
    EPERM: `The system refused to start ${program}.`,
  };
  const message = reasons[error.code ?? ''] ?? `${program} could not be started (${error.code ?? error.message}).`;
  // The code goes along with the new text, so callers can still tell ENOENT from a refusal.
  return Object.assign(new Error(message), { code: error.code });
}

/** What a caller learns of a program that has ended, one way or another. */
export function resultOf(program: string, stdout: string, stderr: string, ending: Ending): RunResult {
  // Exit code 0 is not enough: a program that was cut off does not count as successful.
  const ok = ending.code === 0 && !ending.cutOff && !ending.startError;
  const name = baseName(program);
  const reason = () => {
    if (ending.startError) return startFailure(program, ending.startError).message;
    if (ending.cutOff === 'time') return `${name} did not answer in time.`;
    if (ending.cutOff === 'size') return `${name} printed more than expected.`;
    return ending.code === null ? `${name} was ended.` : `${name} failed with exit code ${ending.code}.`;
  };
  // What the program itself said on stderr comes before the general reason, even after a time-out.
  // With " Disk full" and exit code 3 the error is "Disk full".
  return { ok, stdout, stderr, error: ok ? '' : (firstLine(stderr) ?? reason()) };
}

/** Collects one stream up to the cap; says so when more arrives. */
function collect(stream: ChildProcess['stdout'], maxBytes: number, onFull: () => void) {
  const chunks: Buffer[] = [];
  let size = 0;
  stream?.on('data', (chunk: Buffer) => {
    // With a cap of 1000 and a first chunk of 5000 bytes, 1000 are kept, `size` becomes 5000 and
    // `onFull` is called. A chunk that fills the cap exactly does not set it off. stdout and
    // stderr each have a cap of their own.
    const room = maxBytes - size;
    if (room > 0) chunks.push(chunk.length > room ? chunk.subarray(0, room) : chunk);
    size += chunk.length;
    if (chunk.length > room) onFull();
  });
  return () => Buffer.concat(chunks);
}

/** Left by PowerShell 7, this variable makes Windows' own PowerShell load modules that it cannot run. */
const helperEnvironment = () =>
  Object.fromEntries(Object.entries(process.env).filter(([name]) => name.toLowerCase() !== 'psmodulepath'));

export function createCommands({ decode = utf8 }: CommandsOptions = {}): Commands {
  return {
    run(program, args, { timeoutMs, maxBytes = Number.POSITIVE_INFINITY } = {}) {
      return new Promise(resolve => {
        let child: ChildProcess;
        try {
          child = spawn(program, args, {
            env: helperEnvironment(),
            windowsHide: true,
            stdio: ['ignore', 'pipe', 'pipe'],
          });
        } catch (error) {
          // `spawn` throws for arguments it refuses, such as one with a NUL character. That too
          // becomes a result, so `run` does not reject for it.
          resolve(resultOf(program, '', '', { startError: error as Error }));
          return;
        }
        // Uses `finish`, which is declared further down. That works because the streams and the
        // timer call back only after this block has run.
        const cutOff = (reason: 'time' | 'size') => {
          child.kill('SIGKILL');
          finish({ cutOff: reason });
        };
        const stdout = collect(child.stdout, maxBytes, () => cutOff('size'));
        const stderr = collect(child.stderr, maxBytes, () => cutOff('size'));
        // Without a time limit, or with 0, there is no timer. The last argument is handed to
        // `cutOff` as its reason.
        const timer = timeoutMs ? setTimeout(cutOff, timeoutMs, 'time') : undefined;
        // May be called more than once, as when the close event follows a kill. The first call
        // settles the promise, so the cut-off stays the reason and what was collected until then
        // is the output.
        const finish = (ending: Ending) => {
          clearTimeout(timer);
          // A grandchild may hold the streams open; nobody reads them any more.
          child.stdout?.destroy();
          child.stderr?.destroy();
          resolve(resultOf(program, decode(stdout(), program), decode(stderr(), program), ending));
        };
        child.on('error', startError => finish({ startError }));
        // Waits for close rather than exit: output may still be in the pipes when the process is
        // gone.
        child.on('close', code => finish({ code }));
      });
    },

    runBlocking(program, args, { timeoutMs, maxBytes = Number.POSITIVE_INFINITY } = {}) {
      try {
        const done = spawnSync(program, args, {
          env: helperEnvironment(),
          windowsHide: true,
          stdio: ['ignore', 'pipe', 'pipe'],
          timeout: timeoutMs,
          maxBuffer: maxBytes,
          killSignal: 'SIGKILL',
        });
        const failure = done.error as NodeJS.ErrnoException | undefined;
        // `spawnSync` reports a time-out and too much output as errors, like a failed start.
        // Sorting them out here gives the same sentences as `run`.
        const cutOff = ({ ETIMEDOUT: 'time', ENOBUFS: 'size' } as const)[failure?.code ?? ''];
        const ending = cutOff ? { cutOff } : { startError: failure, code: done.status };
        // A program that did not start has no output buffers, hence the empty text. The cut at
        // `maxBytes` matches what `collect` keeps.
        const [stdout, stderr] = [done.stdout, done.stderr].map(bytes =>
          bytes ? decode(bytes.subarray(0, maxBytes), program) : '',
        );
        return resultOf(program, stdout ?? '', stderr ?? '', ending);
      } catch (error) {
        return resultOf(program, '', '', { startError: error as Error });
      }
    },

    async start(program, args, { cwd, env, hidden } = {}) {
      // The token is left out only of the inherited environment. An `env` from the caller replaces
      // the whole environment and is passed on as it is.
      const { GH_TOKEN: _, ...own } = process.env;
      // Inside the promise, an exception from `spawn` becomes a rejection and gets the same
      // explanation below as an error event.
      const started = new Promise<void>((resolve, reject) => {
        // Throws at once what it knows beforehand, such as a script in place of a program.
        const child = spawn(program, args, {
          cwd,
          env: env ?? own,
          windowsHide: hidden,
          detached: true,
          stdio: 'ignore',
        });
        child.on('spawn', resolve);
        child.on('error', reject);
        // Together with `detached` and the ignored streams, this lets our own process end while
        // the program goes on.
        child.unref();
      });
      await started.catch(error => {
        throw startFailure(program, error, cwd);
      });
    },

    keepRunning(program, args, { onLine, onErrorText, onExit, onStartError }): HelperProcess {
      const child = spawn(program, args, { env: helperEnvironment(), windowsHide: true, stdio: 'pipe' });
      createInterface({ input: child.stdout }).on('line', line => onLine?.(line));
      child.stderr.on('data', (bytes: Buffer) => onErrorText?.(decode(bytes, program)));
      // A helper that ends while a line is on its way shows in `onExit`.
      child.stdin.on('error', () => {});
      child.on('error', error => {
        // An error event can also tell of a failed kill. Only a child without a process number has
        // failed to start.
        if (child.pid === undefined) onStartError?.(startFailure(program, error));
      });
      child.on('exit', code => onExit?.(code));
      // After a signal `exitCode` stays null, so a stopped helper is recognised by its ended
      // stdin.
      const isOpen = () => child.pid !== undefined && child.exitCode === null && child.stdin.writable;
      return {
        isOpen,
        writeLine(line) {
          if (!isOpen()) throw new Error(`${baseName(program)} is no longer running.`);
          child.stdin.write(`${line}\n`);
        },
        stop() {
          // The closed input tells a helper that reads to the end of it to finish; the kill ends
          // one that does not.
          child.stdin.end();
          child.kill();
        },
      };
    },

    isAlive(pid) {
      // For `process.kill`, 0 and negative numbers mean groups of processes, so they must not get
      // that far.
      if (!Number.isInteger(pid) || pid <= 0) return false;
      try {
        // Signal 0 sends nothing and only asks whether the process could be signalled.
        process.kill(pid, 0);
        return true;
      } catch (error) {
        // EPERM means that the process exists but belongs to somebody else. Other errors, such as
        // ESRCH, count as not alive.
        return (error as NodeJS.ErrnoException).code === 'EPERM';
      }
    },
  };
}
