// One hub per profile folder. The system itself drops the lock when its holder dies, however it dies,
// and the lock is a pipe: a later start wakes the holder through it.
import { spawnSync } from 'node:child_process';
import { closeSync, constants, mkdirSync, openSync, writeSync } from 'node:fs';
import { Socket } from 'node:net';
import { dirname } from 'node:path';

/** How to give the lock back, or null when another holds it; `onWoken` runs for every later start that fails so. */
export function takeLock(file: string, onWoken: () => void): (() => void) | null {
  const pipe = openPipe(file);
  // The start itself says what is wrong with the folder.
  if (pipe === null) return () => {};
  const { status } = spawnSync('flock', ['--nonblock', '3'], { stdio: ['ignore', 'ignore', 'ignore', pipe] });
  // Where no such command exists, Chromium's own lock on its profile must do.
  const taken = status !== 1;
  if (!taken) {
    writeSync(pipe, '!');
    closeSync(pipe);
    return null;
  }
  const holding = new Socket({ fd: pipe, readable: true, writable: false }).on('data', onWoken).unref();
  return () => holding.destroy();
}

function openPipe(file: string): number | null {
  try {
    mkdirSync(dirname(file), { recursive: true });
    spawnSync('mkfifo', [file], { stdio: 'ignore' });
    return openSync(file, constants.O_RDWR | constants.O_NONBLOCK);
  } catch {
    return null;
  }
}
