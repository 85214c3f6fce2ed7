// The Windows under Wine that `scripts/setup-tests.mjs` has made for these tests, as seen from outside.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { closeSync, mkdirSync, openSync, readFileSync, writeFileSync } from 'node:fs';
import { userInfo } from 'node:os';
import { dirname, join } from 'node:path';

export const [wine = '', windowsNode = '', folder = ''] = process.argv.slice(2);

export const HOME = `C:\\users\\${userInfo().username}`;

/** Where a path of drive C lies on this machine. */
export const locate = (path: string) => join(folder, 'prefix/drive_c', path.slice(3).replaceAll('\\', '/'));

export function write(path: string, content: string | Uint8Array = '') {
  mkdirSync(dirname(locate(path)), { recursive: true });
  writeFileSync(locate(path), content);
}

export const readJson = (path: string) => JSON.parse(readFileSync(locate(path), 'utf8'));

let runs = 0;

/** Runs a Windows program to its end. A pipe to it fails under Wine, a file works. */
export async function run(program: string, args: string[] = [], env: Record<string, string> = {}) {
  const output = join(folder, `output-${runs++}.txt`);
  const file = openSync(output, 'w');
  const child = spawn(wine, [program, ...args], {
    cwd: locate('C:\\'),
    env: { ...process.env, ...env },
    stdio: ['ignore', file, file],
    timeout: 300_000,
  });
  closeSync(file);
  const [code] = await once(child, 'exit');
  return { code: code as number | null, printed: readFileSync(output, 'utf8') };
}
