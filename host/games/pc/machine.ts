// What the finders ask of the machine. They read what others wrote, so whatever is missing,
// denied or damaged counts as "nothing here" and never stops a scan.
import { winBase } from '../../../common/paths.ts';
import { parsedJson } from '../../../common/records.ts';
import { MIB } from '../../../common/units.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { EntryKind, FolderEntry, Platform } from '../../../platform/platform.ts';

export type Machine = Pick<Platform, 'os' | 'env' | 'blockingFiles' | 'commands'>;

/** Launchers' files are some kilobytes. One beyond this is damaged or meant to hurt. */
const MAX_FILE_BYTES = 2 * MIB;
const FIRST_READ_BYTES = 64 * 1024;

/** The whole file, or null when it cannot be read or is too large. */
export function readBytes({ blockingFiles: files }: Machine, path: string): Uint8Array | null {
  try {
    const start = files.readRange(path, 0, FIRST_READ_BYTES);
    if (start.length < FIRST_READ_BYTES) return start;
    const whole = files.readRange(path, 0, MAX_FILE_BYTES + 1);
    return whole.length > MAX_FILE_BYTES ? null : whole;
  } catch {
    return null;
  }
}

/** Some write two bytes a letter, and mark that at the start. */
export function readText(machine: Machine, path: string): string | null {
  const bytes = readBytes(machine, path);
  const isWide = bytes?.[0] === 0xff && bytes[1] === 0xfe;
  return bytes && new TextDecoder(isWide ? 'utf-16le' : 'utf-8').decode(bytes);
}

/** The parsed content, or undefined when there is none. */
export const readJson = (machine: Machine, path: string) => parsedJson(readText(machine, path));

/** The full paths of a folder's entries with this ending, whatever their kind. */
export function listFiles({ blockingFiles: files }: Machine, folder: string, ending: string): string[] {
  try {
    return files
      .list(folder)
      .filter(({ name }) => name.toLowerCase().endsWith(ending))
      .map(({ name }) => joinPath(folder, name));
  } catch {
    return [];
  }
}

/** The system's short code ("ENOENT", "EPERM"), which the import screen explains. */
const failureCode = (error: unknown) => (error as { code?: string }).code || 'unreadable';

/** A folder that a scan asks several things about; its entries are read once, when first needed. */
export interface Folder {
  path: string;
  name: string;
  /** Why it cannot be listed, as the system's code; "" when it can. */
  problem(): string;
  entries(): FolderEntry[];
  folders(): Folder[];
  /** The file names that end in ".exe". */
  programs(): string[];
  /** Whether this exists, given by its name or its path below the folder. */
  holds(entry: string): boolean;
  pathOf(entry: string): string;
  /** In bytes; 0 when it cannot be read. */
  sizeOf(entry: string): number;
}

export function folderAt(machine: Machine, path: string): Folder {
  const { blockingFiles } = machine;
  let listing: { entries: FolderEntry[]; problem: string } | undefined;
  let names: Set<string> | undefined;
  let asked = false;

  function read() {
    if (listing) return listing;
    try {
      listing = { entries: blockingFiles.list(path), problem: '' };
      names = new Set(listing.entries.map(({ name }) => name.toLowerCase()));
    } catch (error) {
      listing = { entries: [], problem: failureCode(error) };
    }
    return listing;
  }
  const namesOf = (wanted: EntryKind) =>
    read()
      .entries.filter(({ kind }) => kind === wanted)
      .map(({ name }) => name);
  const pathOf = (entry: string) => joinPath(path, ...entry.split('\\'));

  return {
    path,
    name: winBase(path),
    problem: () => read().problem,
    entries: () => read().entries,
    folders: () => namesOf('folder').map(name => folderAt(machine, pathOf(name))),
    programs: () => namesOf('file').filter(name => /\.exe$/i.test(name)),
    holds(entry) {
      // One question costs a look at the disk; from the second on, one listing answers them all.
      if (asked) read();
      asked = true;
      const [first = '', ...below] = entry.toLowerCase().split('\\');
      const listed = names?.has(first);
      return listed === undefined || (listed && below.length > 0) ? blockingFiles.exists(pathOf(entry)) : listed;
    },
    pathOf,
    sizeOf(entry) {
      try {
        return blockingFiles.stat(pathOf(entry)).size;
      } catch {
        return 0;
      }
    },
  };
}
