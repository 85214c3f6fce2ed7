// Virus scanners and the search index open what was just written, for a moment, and keep everybody else out.
import { sleep } from '../common/sleep.ts';
import type { Files } from './platform.ts';

/** Windows' words for a file that somebody else has open. */
const HELD = ['EPERM', 'EACCES', 'EBUSY'];
export const isHeld = (error: unknown) => HELD.includes((error as NodeJS.ErrnoException).code ?? '');

const HELD_MS = 2000;
const PAUSE_MS = 20;

/** Does the work as soon as the file is free. One that stays held fails it. */
export async function onceFree<Result>(work: () => Promise<Result>): Promise<Result> {
  const deadline = performance.now() + HELD_MS;
  for (;;) {
    try {
      return await work();
    } catch (error) {
      if (!isHeld(error) || performance.now() > deadline) throw error;
    }
    await sleep(PAUSE_MS);
  }
}

/** Null for a file that does not exist. Throws for one that is there but cannot be read: it may hold anything. */
export async function readIfThere(files: Files, path: string): Promise<string | null> {
  try {
    return await onceFree(() => files.readText(path));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}
