// People install programs in folders full of other things, so every deletion of the Setup passes a guard
// that knows what this one operation owns.
import { attempt } from '../../common/attempt.ts';
import { messageOf } from '../../common/words.ts';
import { absolutePath, parentPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { isOrLiesInside, liesInside, normalizeDeletePath } from './paths.ts';

type DeleteResult = { ok: true; target: string } | { ok: false; refused: boolean; target: string; error?: string };

export interface DeleteGuard {
  allowed(target: string): boolean;
  /** One attempt; never throws. What is absent counts as deleted. */
  delete(target: string): DeleteResult;
  refusals: string[];
  deleted: string[];
}

/** `dirs` are owned with all they hold, `files` each by itself. */
export function createDeleteGuard(disk: BlockingFiles, owned: { dirs?: string[]; files?: string[] }): DeleteGuard {
  const roots = (owned.dirs ?? []).filter(Boolean);
  const exact = new Set((owned.files ?? []).filter(Boolean).map(normalizeDeletePath));
  const refusals: string[] = [];
  const deleted: string[] = [];

  /** A path through a link only looks as if it were inside. */
  function passesLink(target: string, root: string) {
    for (let folder = parentPath(absolutePath(target)); liesInside(folder, root); folder = parentPath(folder)) {
      if (attempt(() => disk.stat(folder).kind) === 'link') return true;
    }
    return false;
  }

  const allowed = (target: string) =>
    Boolean(target) &&
    (exact.has(normalizeDeletePath(target)) ||
      roots.some(root => isOrLiesInside(target, root) && !passesLink(target, root)));

  return {
    allowed,
    refusals,
    deleted,
    delete(target) {
      if (!allowed(target)) {
        refusals.push(target);
        return { ok: false, refused: true, target };
      }
      try {
        disk.remove(absolutePath(target));
        deleted.push(target);
        return { ok: true, target };
      } catch (error) {
        return { ok: false, refused: false, target, error: messageOf(error) };
      }
    },
  };
}
