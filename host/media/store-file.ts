// Reads and writes the files of the media stores.
import { attempt } from '../../common/attempt.ts';
import { fieldsOf, isRecord } from '../../common/records.ts';
import type { BlockingFiles, Files } from '../../platform/platform.ts';
import { replaceContent, replaceText } from '../../platform/replace-file.ts';

export const TEMP_MARK = '.tmp-';

const tempName = (file: string) => `${file}${TEMP_MARK}${process.pid}`;

/** Empty for a file that is missing, damaged or holds something else. */
export const readStore = (files: BlockingFiles, file: string) =>
  fieldsOf(attempt(() => JSON.parse(files.readText(file))));

/** The members of a stored map that are records themselves. */
export const recordsOf = (map: unknown) =>
  Object.entries(fieldsOf(map)).filter((member): member is [string, Record<string, unknown>] => isRecord(member[1]));

export const writeStore = (files: BlockingFiles, file: string, text: string, temp = tempName(file)) =>
  replaceText(files, file, text, temp);

/** For stores with several writes under way: each gets a temporary name of its own. */
export function createWriter(files: Files) {
  let count = 0;
  const nextTempName = (file: string) => `${tempName(file)}-${++count}`;
  return {
    nextTempName,
    write: (file: string, data: string | Uint8Array) => replaceContent(files, file, data, nextTempName(file)),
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
