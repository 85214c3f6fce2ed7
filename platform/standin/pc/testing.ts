// A fresh pretend PC for one test, gone with all its programs when the test ends.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createPretendPc, type PretendPc, type PretendPcOptions } from './index.ts';

export function freshPc(test: { after(done: () => void): void }, options: Partial<PretendPcOptions> = {}): PretendPc {
  const pc = createPretendPc({ folder: mkdtempSync(join(tmpdir(), 'pretend-pc-')), ...options });
  test.after(() => {
    pc.shutDown();
    rmSync(pc.folder, { recursive: true, force: true });
  });
  return pc;
}
