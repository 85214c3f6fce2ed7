// The Setup's small JSON files.
import { attempt } from '../common/attempt.ts';
import type { BlockingFiles } from '../platform/platform.ts';
import type { SetupMachine } from './machine.ts';

/** Null for a file that is missing, unreadable or not JSON. */
export const readJson = (files: BlockingFiles, path: string): unknown =>
  attempt(() => JSON.parse(files.readText(path)), null);

export const writeJson = (files: BlockingFiles, path: string, value: unknown) =>
  files.write(path, JSON.stringify(value, null, 2));

/** Where a file is written before it is renamed into place; the process id keeps two writers apart. */
export const tempSibling = ({ app }: SetupMachine, path: string) => `${path}.tmp-${app.pid}`;

/** Readers see the old file or the new one, never half of one. */
export function replaceJson(files: BlockingFiles, path: string, value: unknown, temp = `${path}.tmp`) {
  try {
    writeJson(files, temp, value);
    files.rename(temp, path);
  } catch (error) {
    attempt(() => files.remove(temp));
    throw error;
  }
}
