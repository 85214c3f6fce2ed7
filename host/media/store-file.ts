// Reads and writes the files of the media stores. A file is written beside its place and then renamed,
// so a crash leaves the old one or the new one, never half of either.
import { attempt } from '../../common/attempt.ts';
import { fieldsOf, isRecord } from '../../common/records.ts';
import { parentPath } from '../../platform/paths.ts';
import type { BlockingFiles, Files } from '../../platform/platform.ts';

export const TEMP_MARK = '.tmp-';

const tempName = (file: string) => `${file}${TEMP_MARK}${process.pid}`;

/** Empty for a file that is missing, damaged or holds something else. */
export const readStore = (files: BlockingFiles, file: string) =>
  fieldsOf(attempt(() => JSON.parse(files.readText(file))));

/** The members of a stored map that are records themselves. */
export const recordsOf = (map: unknown) =>
  Object.entries(fieldsOf(map)).filter((member): member is [string, Record<string, unknown>] => isRecord(member[1]));

export function writeStore(files: BlockingFiles, file: string, text: string, temp = tempName(file)) {
  files.makeDir(parentPath(file));
  files.write(temp, text);
  files.rename(temp, file);
}

/** For stores with several writes under way: each gets a temporary name of its own. */
export function createWriter(files: Files) {
  let count = 0;
  const nextTempName = (file: string) => `${tempName(file)}-${++count}`;
  return {
    nextTempName,
    async write(file: string, data: string | Uint8Array) {
      const temp = nextTempName(file);
      try {
        await files.makeDir(parentPath(file));
        await files.write(temp, data);
        await files.rename(temp, file);
      } catch (error) {
        // On a full disk the half-written file would keep the last free space.
        await files.remove(temp).catch(() => {});
        throw error;
      }
    },
  };
}

/** One write for all changes of `delayMs`. A failed write is dropped: the next one holds everything again. */
export function createDelayedSave(write: () => void, delayMs: number) {
  let timer: NodeJS.Timeout | undefined;
  function flush() {
    if (!timer) return;
    clearTimeout(timer);
    timer = undefined;
    attempt(write);
  }
  function request() {
    timer ??= setTimeout(flush, delayMs).unref();
  }
  return { request, flush };
}
