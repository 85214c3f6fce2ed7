// Looks at program trees on disk: whether one can run, and whether a copy is whole. Size is the only measure.
import { attempt } from '../../common/attempt.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { APP_EXE_NAME } from '../names.ts';

export const archiveIn = (folder: string) => joinPath(folder, 'resources', 'app.asar');

/** Null for what is missing, no plain file or cannot be examined. */
export function fileSize(files: BlockingFiles, path: string): number | null {
  const found = attempt(() => files.stat(path));
  return found?.kind === 'file' ? found.size : null;
}

export function sameSize(files: BlockingFiles, source: string, target: string) {
  const size = fileSize(files, source);
  return size !== null && size === fileSize(files, target);
}

/** Those of the names that the folder holds. One listing tells: asked by name, an unreadable entry would seem absent. */
export function entriesPresent(files: BlockingFiles, folder: string, names: readonly string[]): string[] {
  const listed = new Set(files.list(folder).map(({ name }) => name.toLowerCase()));
  return names.filter(name => listed.has(name.toLowerCase()));
}

/** Relative paths, depth first and by character code, so that the order never depends on the file system. */
export function listEntryFiles(disk: BlockingFiles, root: string) {
  const found = { folders: [] as string[], files: [] as string[] };
  function walk(below: string) {
    const entries = disk.list(joinPath(root, below)).toSorted((one, other) => (one.name < other.name ? -1 : 1));
    for (const { name, kind } of entries) {
      const path = below ? `${below}/${name}` : name;
      if (kind === 'file') found.files.push(path);
      if (kind !== 'folder') continue;
      found.folders.push(path);
      walk(path);
    }
  }
  walk('');
  return found;
}

export const verifyTreeCopy = (files: BlockingFiles, source: string, target: string) =>
  attempt(
    () =>
      listEntryFiles(files, source).files.every(path =>
        sameSize(files, joinPath(source, path), joinPath(target, path)),
      ),
    false,
  );

export const verifyEntryCopy = (files: BlockingFiles, source: string, target: string) =>
  attempt(() => files.stat(source).kind) === 'folder'
    ? verifyTreeCopy(files, source, target)
    : sameSize(files, source, target);

function archiveProblem(files: BlockingFiles, folder: string) {
  if (!folder || !files.exists(archiveIn(folder))) return 'is missing';
  const size = fileSize(files, archiveIn(folder));
  if (size === null) return 'could not be read';
  return size === 0 ? 'is empty' : null;
}

const hasAppExe = (files: BlockingFiles, folder: string) =>
  Boolean(folder) && files.exists(joinPath(folder, APP_EXE_NAME));

/** A tree that fails this can never run. */
export function verifyInstalledTree(files: BlockingFiles, folder: string) {
  const archive = archiveProblem(files, folder);
  const problems = [
    ...(hasAppExe(files, folder) ? [] : ['the app exe is missing']),
    ...(archive ? [`resources/app.asar ${archive}`] : []),
  ];
  return { ok: problems.length === 0, problems };
}

export function payloadSourceVerdict(files: BlockingFiles, folder: string): 'tree' | 'broken' | 'none' {
  if (!hasAppExe(files, folder)) return 'none';
  return files.exists(archiveIn(folder)) ? 'tree' : 'broken';
}
