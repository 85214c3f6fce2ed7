import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { replaceFolder } from '../scripts/replace-folder.mjs';

test('a build waits for a folder that is held, and fails aloud when it stays held', async t => {
  const cases: [held: string, refusals: number, found: string][] = [
    ['fresh', 3, 'new'],
    ['dist', 3, 'new'],
    ['fresh', Number.POSITIVE_INFINITY, 'old'],
    ['dist', Number.POSITIVE_INFINITY, 'old'],
  ];
  for (const [held, refusals, found] of cases) {
    const folder = mkdtempSync(join(tmpdir(), 'build-'));
    t.after(() => rmSync(folder, { recursive: true }));
    for (const made of ['fresh/new', 'dist/old']) mkdirSync(join(folder, made), { recursive: true });
    let refused = 0;
    const move: typeof rename = async (from, to) => {
      if (from === join(folder, held) && refused++ < refusals) throw Object.assign(new Error(), { code: 'EPERM' });
      return rename(from, to);
    };
    const replacing = replaceFolder(join(folder, 'fresh'), join(folder, 'dist'), { move, pauseMs: 0 });
    await (found === 'new' ? replacing : assert.rejects(replacing, /could not be replaced \(EPERM\)/));
    assert.deepEqual([readdirSync(folder), readdirSync(join(folder, 'dist'))], [['dist'], [found]]);
  }
});
