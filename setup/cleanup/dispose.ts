// Deletes a part of an install that is no longer needed.
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import type { DeleteGuard } from '../disk/delete-guard.ts';
import { PAYLOAD_COMPLETE_NAME } from '../names.ts';

/** Whether it is gone. A version folder loses its seal first, so that half of one is never started. */
export function dispose(files: BlockingFiles, guard: DeleteGuard, path: string): boolean {
  const seal = joinPath(path, PAYLOAD_COMPLETE_NAME);
  if (files.exists(seal) && guard.allowed(seal) && !guard.delete(seal).ok) return false;
  return guard.delete(path).ok || !files.exists(path);
}
