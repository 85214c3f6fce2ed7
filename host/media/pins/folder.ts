// One pinned game's folder.
import { attempt } from '../../../common/attempt.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { BlockingFiles } from '../../../platform/platform.ts';
import type { createWriter } from '../store-file.ts';

export function openGameFolder(files: BlockingFiles, writer: ReturnType<typeof createWriter>, dir: string) {
  const pathOf = (name: string) => joinPath(dir, name);

  function remove(name?: string) {
    if (name) attempt(() => files.remove(pathOf(name)));
  }

  return {
    pathOf,
    remove,
    write: (name: string, data: string | Uint8Array) => writer.write(pathOf(name), data),
    /** 0 for what is missing or no plain file. */
    sizeOf(name?: string): number {
      const info = name ? attempt(() => files.stat(pathOf(name))) : undefined;
      return info?.kind === 'file' ? info.size : 0;
    },
    /** With those that an interrupted write has left. */
    clearTrailerFiles() {
      for (const { name } of attempt(() => files.list(dir), [])) if (name.startsWith('trailer')) remove(name);
    },
  };
}

export type GameFolder = ReturnType<typeof openGameFolder>;
