import { parentPath } from '../../paths.ts';
import type { BlockingFiles } from '../../platform.ts';

/** Lays files on a test's machine: a text, bytes, or just a size. A path that ends in a backslash is a folder. */
export function lay(
  { blockingFiles: files }: { blockingFiles: BlockingFiles },
  contents: Record<string, string | Uint8Array | number>,
): void {
  for (const [path, content] of Object.entries(contents)) {
    files.makeDir(path.endsWith('\\') ? path : parentPath(path));
    if (!path.endsWith('\\')) files.write(path, typeof content === 'number' ? new Uint8Array(content) : content);
  }
}
