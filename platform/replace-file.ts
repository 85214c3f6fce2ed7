// Writes a file beside its place and then renames it, so a crash leaves the old one or the new one, never half
// of either. After a failure the half-written file goes: on a full disk it would keep the last free space.
import { attempt } from '../common/attempt.ts';
import { isHeld, onceFree } from './held-file.ts';
import { parentPath } from './paths.ts';
import type { BlockingFiles, Files } from './platform.ts';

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
    await onceFree(() => files.rename(temp, path));
  } catch (error) {
    await files.remove(temp).catch(() => {});
    throw error;
  }
}
