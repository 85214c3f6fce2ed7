// Writes a file beside its place and then renames it, so a crash leaves the old one or the new one, never half
// of either. After a failure the half-written file goes: on a full disk it would keep the last free space.
import { attempt } from '../common/attempt.ts';
import { parentPath } from './paths.ts';
import type { BlockingFiles, Files } from './platform.ts';

export function replaceText(files: BlockingFiles, path: string, text: string, temp = `${path}.tmp`) {
  try {
    files.makeDir(parentPath(path));
    files.write(temp, text);
    files.rename(temp, path);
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
    await files.rename(temp, path);
  } catch (error) {
    await files.remove(temp).catch(() => {});
    throw error;
  }
}
