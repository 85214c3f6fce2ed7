// Writes a file beside its place and then renames it, so a crash leaves the old one or the new one, never half
// of either. After a failure the half-written file goes: on a full disk it would keep the last free space.
import { attempt } from '../common/attempt.ts';
import { sleep } from '../common/sleep.ts';
import { parentPath } from './paths.ts';
import type { BlockingFiles, Files } from './platform.ts';

/** Windows' words for a file that somebody else has open. */
const HELD = ['EPERM', 'EACCES', 'EBUSY'];
const isHeld = (error: unknown) => HELD.includes((error as NodeJS.ErrnoException).code ?? '');

/** Virus scanners and the search index open what was just written, for a moment. */
const HELD_MS = 2000;
const PAUSE_MS = 20;
/** The whole hub stands still meanwhile. */
const BLOCKING_HELD_MS = 200;

function renameHeld(files: BlockingFiles, from: string, to: string) {
  const deadline = performance.now() + BLOCKING_HELD_MS;
  for (;;) {
    try {
      return files.rename(from, to);
    } catch (error) {
      if (!isHeld(error) || performance.now() > deadline) throw error;
    }
  }
}

async function renameHeldLater(files: Files, from: string, to: string) {
  const deadline = performance.now() + HELD_MS;
  for (;;) {
    try {
      return await files.rename(from, to);
    } catch (error) {
      if (!isHeld(error) || performance.now() > deadline) throw error;
    }
    await sleep(PAUSE_MS);
  }
}

export function replaceText(files: BlockingFiles, path: string, text: string, temp = `${path}.tmp`) {
  try {
    files.makeDir(parentPath(path));
    files.write(temp, text);
    renameHeld(files, temp, path);
  } catch (error) {
    attempt(() => files.remove(temp));
    throw error;
  }
}

/** The same without blocking. */
export async function replaceContent(files: Files, path: string, data: string | Uint8Array, temp = `${path}.tmp`) {
  try {
    await files.makeDir(parentPath(path));
    await files.write(temp, data);
    await renameHeldLater(files, temp, path);
  } catch (error) {
    await files.remove(temp).catch(() => {});
    throw error;
  }
}
