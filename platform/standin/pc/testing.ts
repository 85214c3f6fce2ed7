// A fresh pretend PC for one test, gone with all its programs when the test ends, and files to lay on it.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createPretendPc, type PretendPc, type PretendPcOptions } from './index.ts';

export { lay } from './lay.ts';

export function freshPc(test: { after(done: () => void): void }, options: Partial<PretendPcOptions> = {}): PretendPc {
  const folder = mkdtempSync(join(tmpdir(), 'pretend-pc-'));
  // What a test asks PowerShell for is not how long it takes.
  const pc = createPretendPc({ folder, powerShellMs: 0, ...options });
  test.after(() => {
    pc.shutDown();
    rmSync(pc.folder, { recursive: true, force: true });
  });
  return pc;
}
