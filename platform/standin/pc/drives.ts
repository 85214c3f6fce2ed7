// Windows paths on the pretend PC's drives: one folder for each letter.
// Either slash will do and letter case does not matter, as on Windows.
import { existsSync, readdirSync, realpathSync, statSync } from 'node:fs';
import { join, relative, win32 } from 'node:path';
import { isWindowsPath } from '../../paths.ts';

/** A folder read so soon after its last change may still change unnoticed: file times are coarse. */
const SETTLED_MS = 50;

interface Drives {
  /** The machine's own path for a Windows one; a path of the machine stays as it is. Nothing lies on a missing drive. */
  locate(path: string): string;
  /** The Windows path for a place on one of the drives, else the path itself. */
  windowsPath(real: string): string;
  /** The Windows path of a file that is there, with every link on the way followed. */
  followLinks(path: string): string;
}

export function createDrives(folder: string, letters: () => readonly string[]): Drives {
  const listings = new Map<string, { changedMs: number; byLowerCase: Map<string, string> }>();

  /** The name as it is spelled on the disk. */
  function spelled(parent: string, name: string): string {
    // Something below a file is simply not there.
    const found = existsSync(parent) ? statSync(parent) : undefined;
    if (!found?.isDirectory()) return name;
    let listing = listings.get(parent);
    if (listing?.changedMs !== found.mtimeMs) {
      listing = {
        changedMs: found.mtimeMs,
        byLowerCase: new Map(readdirSync(parent).map(entry => [entry.toLowerCase(), entry])),
      };
      if (Date.now() - found.mtimeMs > SETTLED_MS) listings.set(parent, listing);
    }
    return listing.byLowerCase.get(name.toLowerCase()) ?? name;
  }

  const drives: Drives = {
    locate(path) {
      if (!isWindowsPath(path)) return path;
      const [, letter = 'C', rest = ''] = /^(?:([a-z]):)?(.*)$/is.exec(win32.normalize(path)) ?? [];
      const drive = join(folder, letter.toUpperCase());
      const names = rest.split('\\').filter(name => name && name !== '..');
      const exact = join(drive, ...names);
      if (existsSync(exact)) return exact;
      return names.reduce((parent, name) => join(parent, spelled(parent, name)), drive);
    },
    windowsPath(real) {
      const inside = real.startsWith(`${folder}/`) ? real.slice(folder.length + 1) : '';
      const [letter = '', ...names] = inside.split('/');
      return letters().includes(letter) ? `${letter}:\\${names.join('\\')}` : real;
    },
    followLinks: path =>
      drives.windowsPath(join(folder, relative(realpathSync(folder), realpathSync(drives.locate(path))))),
  };
  return drives;
}
