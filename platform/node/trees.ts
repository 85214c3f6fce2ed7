// Removes and copies whole folders, entry by entry. Node's own recursive functions are not fit for a user's disk:
// in Electron on Windows they empty the folder that a junction leads to, and end the process where one is locked.
import type * as nodeFs from 'node:fs';
import { join } from 'node:path';
import { attempt } from '../../common/attempt.ts';

const isAbsent = (error: unknown) => (error as NodeJS.ErrnoException).code === 'ENOENT';

/** Another program may have been quicker. */
function unlessAbsent(act: () => void) {
  try {
    act();
  } catch (error) {
    if (!isAbsent(error)) throw error;
  }
}

export function createTrees(fs: typeof nodeFs) {
  /** A mounted drive cannot be unlinked, and goes as an empty folder would. */
  function removeLink(path: string) {
    try {
      fs.unlinkSync(path);
    } catch (error) {
      if (isAbsent(error)) return;
      fs.rmdirSync(path);
    }
  }

  function removeFolder(path: string) {
    for (const entry of fs.readdirSync(path, { withFileTypes: true })) {
      const inside = join(path, entry.name);
      // Only the listing tells a mounted drive from a folder.
      if (entry.isSymbolicLink()) removeLink(inside);
      else if (entry.isDirectory()) unlessAbsent(() => removeFolder(inside));
      else unlessAbsent(() => fs.unlinkSync(inside));
    }
    fs.rmdirSync(path);
  }

  function remove(path: string) {
    unlessAbsent(() => (fs.lstatSync(path).isDirectory() ? removeFolder(path) : fs.unlinkSync(path)));
  }

  /** Windows lets everybody link to a folder, but only by a junction. */
  function copyLink(from: string, to: string) {
    const leadsToFile = attempt(() => fs.statSync(from).isFile(), false);
    fs.symlinkSync(fs.readlinkSync(from), to, leadsToFile ? 'file' : 'junction');
  }

  function copy(from: string, to: string) {
    const found = fs.lstatSync(from);
    if (found.isDirectory()) {
      fs.mkdirSync(to, { recursive: true });
      for (const name of fs.readdirSync(from)) copy(join(from, name), join(to, name));
      return;
    }
    // Nothing can be written over a read-only file, and a link would lead the copy elsewhere.
    unlessAbsent(() => fs.unlinkSync(to));
    if (found.isSymbolicLink()) copyLink(from, to);
    else fs.copyFileSync(from, to);
  }

  return { remove, copy };
}
