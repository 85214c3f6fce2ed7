// Files through Node, for both sides of the door. `locate` turns the text a caller uses
// (a Windows path on every machine) into the path Node opens.
import * as nodeFs from 'node:fs';
import { dirname } from 'node:path';
import type { BlockingFiles, EntryKind, Files } from '../platform.ts';
import { createTrees } from './trees.ts';

const kindOf = (entry: nodeFs.Dirent | nodeFs.Stats): EntryKind => {
  if (entry.isSymbolicLink()) return 'link';
  if (entry.isDirectory()) return 'folder';
  return entry.isFile() ? 'file' : 'other';
};

/** NTFS lists names by their capital letters; the order breaks ties between found games. */
const byNtfsOrder = (a: { name: string }, b: { name: string }) => {
  const [first, second] = [a.name.toUpperCase(), b.name.toUpperCase()];
  return first < second ? -1 : first > second ? 1 : 0;
};

const entries = (found: nodeFs.Dirent[]) =>
  found.map(entry => ({ name: entry.name, kind: kindOf(entry) })).sort(byNtfsOrder);

interface FilesOptions {
  locate?(path: string): string;
  /** Electron needs its own `fs`, which sees archives as files. */
  fs?: typeof nodeFs;
}

export function createBlockingFiles({ locate = path => path, fs = nodeFs }: FilesOptions = {}): BlockingFiles {
  const trees = createTrees(fs);
  return {
    list: folder => entries(fs.readdirSync(locate(folder), { withFileTypes: true })),
    stat(path) {
      const found = fs.lstatSync(locate(path));
      return { kind: kindOf(found), size: found.size, modifiedMs: found.mtimeMs };
    },
    exists: path => fs.existsSync(locate(path)),
    readText: path => fs.readFileSync(locate(path), 'utf8'),
    readBytes: path => fs.readFileSync(locate(path)),
    readRange(path, start, length) {
      const file = fs.openSync(locate(path), 'r');
      try {
        const bytes = Buffer.alloc(length);
        return bytes.subarray(0, fs.readSync(file, bytes, 0, length, start));
      } finally {
        fs.closeSync(file);
      }
    },
    write: (path, data) => fs.writeFileSync(locate(path), data),
    copy: (from, to) => trees.copy(locate(from), locate(to)),
    makeDir: path => void fs.mkdirSync(locate(path), { recursive: true }),
    rename: (from, to) => fs.renameSync(locate(from), locate(to)),
    remove: path => trees.remove(locate(path)),
    freeSpace(folder) {
      for (let real = locate(folder); ; real = dirname(real)) {
        try {
          const { bavail, bsize } = fs.statfsSync(real);
          return bavail * bsize;
        } catch {
          if (dirname(real) === real) return null;
        }
      }
    },
    isFree(file) {
      try {
        fs.closeSync(fs.openSync(locate(file), 'r+'));
        return true;
      } catch (error) {
        return (error as NodeJS.ErrnoException).code === 'ENOENT';
      }
    },
  };
}

export function createFiles({ locate = path => path, fs = nodeFs }: FilesOptions = {}): Files {
  const later = fs.promises;
  const blocking = createBlockingFiles({ locate, fs });
  return {
    list: async folder => entries(await later.readdir(locate(folder), { withFileTypes: true })),
    async stat(path) {
      const found = await later.lstat(locate(path));
      return { kind: kindOf(found), size: found.size, modifiedMs: found.mtimeMs };
    },
    exists: path =>
      later.access(locate(path)).then(
        () => true,
        () => false,
      ),
    readText: path => later.readFile(locate(path), 'utf8'),
    readBytes: path => later.readFile(locate(path)),
    async readRange(path, start, length) {
      const file = await later.open(locate(path), 'r');
      try {
        const bytes = Buffer.alloc(length);
        return bytes.subarray(0, (await file.read(bytes, 0, length, start)).bytesRead);
      } finally {
        await file.close();
      }
    },
    // Texts are the user's stores: after a power cut, one that had not reached the disk would be empty.
    write: (path, data) => later.writeFile(locate(path), data, { flush: typeof data === 'string' }),
    makeDir: async path => void (await later.mkdir(locate(path), { recursive: true })),
    rename: (from, to) => later.rename(locate(from), locate(to)),
    // A folder has to be emptied first. That is rare here, and may block.
    remove: path => later.unlink(locate(path)).catch(() => blocking.remove(path)),
    freeSpace: async folder => blocking.freeSpace(folder),
    isFree: async file => blocking.isFree(file),
  };
}
