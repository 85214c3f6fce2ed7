// The pointer at the install root names the current version. Replacing it is the update.
import { attempt } from '../../common/attempt.ts';
import { isRecord } from '../../common/records.ts';
import { messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { readJson, tempSibling, writeJson } from '../disk/json-files.ts';
import { retry } from '../disk/retry.ts';
import { isoNow, type SetupMachine } from '../machine.ts';
import { LAYOUT_VERSIONED, POINTER_FILE_NAME, STUB_VERSION } from '../names.ts';

/**
 * What readPointer returns and writePointer stores. Only `dir` must be valid in the file; the
 * other fields fall back to an empty text or null when they are missing or no text.
 */
export interface InstallPointer {
  /**
   * May be empty; resolveCurrentVersion then reports the folder name as the version.
   */
  version: string;
  /** The name of a folder in `versions`, never a path. */
  dir: string;
  /**
   * Neither this nor previousDir plays a part in choosing the current version.
   */
  previousVersion: string | null;
  previousDir: string | null;
  stubVersion: string;
  updatedAt: string;
  /**
   * Filled in as a constant on reading too; what the file says here is not compared.
   */
  layout: typeof LAYOUT_VERSIONED;
}

/**
 * Refuses an empty name, `.` and `..`, and any name with a slash, backslash or colon, since the
 * name is joined below `versions` and must not lead out of it. `0.6.1.attempt-1` passes,
 * `..\versions\0.6.0` does not.
 */
const isBareName = (name: unknown): name is string => typeof name === 'string' && !/^\.{0,2}$|[\\/:]/.test(name);

const textOr = <Otherwise>(value: unknown, otherwise: Otherwise) => (typeof value === 'string' ? value : otherwise);

/** Anything wrong with the file reads as no pointer. */
export function readPointer(files: BlockingFiles, installDir: string): InstallPointer | null {
  const stored = installDir && readJson(files, joinPath(installDir, POINTER_FILE_NAME));
  if (!isRecord(stored) || !isBareName(stored.dir)) return null;
  return {
    version: textOr(stored.version, ''),
    dir: stored.dir,
    previousVersion: textOr(stored.previousVersion, null),
    previousDir: textOr(stored.previousDir, null),
    stubVersion: textOr(stored.stubVersion, ''),
    updatedAt: textOr(stored.updatedAt, ''),
    layout: LAYOUT_VERSIONED,
  };
}

/**
 * Writes a complete temporary file and renames it over the pointer, so a reader finds the old text
 * or the new one, not half of either. When the rename keeps failing, it rejects with the kind
 * `root-unwritable`.
 */
export async function writePointer(
  machine: SetupMachine,
  installDir: string,
  given: Partial<InstallPointer> & { dir: string },
  budgetMs = 5000,
) {
  const { blockingFiles: files, clock } = machine;
  const file = joinPath(installDir, POINTER_FILE_NAME);
  const temp = tempSibling(machine, file);
  // The version and previous fields give way only to a missing value, but an empty stubVersion or
  // updatedAt is replaced as well, because readPointer returns empty texts for those it could not
  // read.
  writeJson(files, temp, {
    version: given.version ?? '',
    dir: given.dir,
    previousVersion: given.previousVersion ?? null,
    previousDir: given.previousDir ?? null,
    stubVersion: given.stubVersion || STUB_VERSION,
    updatedAt: given.updatedAt || isoNow(machine),
    layout: LAYOUT_VERSIONED,
  } satisfies InstallPointer);

  // With the default budget and a pause of 100 ms there is room for about fifty tries before it
  // gives up.
  const { ok, lastErr } = await retry(clock, { budgetMs, pauseMs: 100 }, () => files.rename(temp, file));
  if (ok) return;
  // Wrapped so that a failure to clean up does not hide the rename error reported below.
  attempt(() => files.remove(temp));
  const message = `The install pointer could not be written: ${lastErr ? messageOf(lastErr) : 'unknown error'}`;
  throw Object.assign(new Error(message, { cause: lastErr }), { kind: 'root-unwritable' });
}
