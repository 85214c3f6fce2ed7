// A fresh pretend PC for one test, gone with all its programs when the test ends, and files to lay on it.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parentPath } from '../../paths.ts';
import type { BlockingFiles } from '../../platform.ts';
import { createPretendPc, type PretendPc, type PretendPcOptions } from './index.ts';

export function freshPc(test: { after(done: () => void): void }, options: Partial<PretendPcOptions> = {}): PretendPc {
  const pc = createPretendPc({ folder: mkdtempSync(join(tmpdir(), 'pretend-pc-')), ...options });
  test.after(() => {
    pc.shutDown();
    rmSync(pc.folder, { recursive: true, force: true });
  });
  return pc;
}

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
