// Sweeps what our Setups and uninstallers left in the system's temp folder.
import { attempt } from '../../common/attempt.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles, FolderEntry } from '../../platform/platform.ts';
import { createDeleteGuard } from '../disk/delete-guard.ts';
import { isOrLiesInside } from '../disk/paths.ts';
import { TEMP_LEFTOVER_DIR_PATTERNS, TEMP_LEFTOVER_DIRS, TEMP_LEFTOVER_FILE_PATTERNS } from '../names.ts';

function isLeftover({ name, kind }: FolderEntry) {
  const matches = (patterns: RegExp[]) => patterns.some(pattern => pattern.test(name));
  if (kind === 'file') return matches(TEMP_LEFTOVER_FILE_PATTERNS);
  return kind === 'folder' && (TEMP_LEFTOVER_DIRS.includes(name) || matches(TEMP_LEFTOVER_DIR_PATTERNS));
}

/** Answers the names it removed; what is held stays for the next start. */
export function sweepOwnTempLeftovers(
  files: BlockingFiles,
  { tmpRoot, keepDirs = [] }: { tmpRoot: string; keepDirs?: string[] },
): string[] {
  const pathOf = (name: string) => joinPath(tmpRoot, name);
  const names = attempt(() => files.list(tmpRoot), [])
    .filter(isLeftover)
    .map(({ name }) => name)
    .filter(name => !keepDirs.some(kept => isOrLiesInside(kept, pathOf(name))));
  const guard = createDeleteGuard(files, { dirs: names.map(pathOf) });
  return names.filter(name => guard.delete(pathOf(name)).ok);
}
