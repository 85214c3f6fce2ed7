import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { application } from './page.ts';
import { until } from './until.ts';

// A copy of its own, inside the clone: the program keeps its PC beside itself and its packages above.
let folder = '';
before(() => {
  folder = mkdtempSync(join(application, '../hub-'));
  cpSync(application, join(folder, 'app'), { recursive: true });
});
after(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

/** Every process that works for this copy of the hub. */
const processes = () =>
  readdirSync('/proc')
    .filter(name => /^\d+$/.test(name))
    .filter(pid => {
      try {
        return readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(folder);
      } catch {
        return false; // has just ended
      }
    })
    .map(Number);

async function start() {
  const hub = spawn(process.execPath, [join(folder, 'app/standin.mjs')], { env: { ...process.env, DISPLAY: '' } });
  let printed = '';
  hub.stdout.on('data', text => {
    printed += text;
  });
  hub.stderr.on('data', text => {
    printed += text;
  });
  const ended = new Promise<number | null>(resolve => hub.on('close', resolve));
  await until(() => /dashboard loaded from http/.test(printed) || hub.exitCode !== null, 30_000);
  return { hub, ended, printed: () => printed };
}

const chromiumOf = (hub: ChildProcess) =>
  Number(readFileSync(`/proc/${hub.pid}/task/${hub.pid}/children`, 'utf8').split(' ')[0]);

const endings: Record<string, { end(hub: ChildProcess): void; code: number | null; says?: RegExp }> = {
  'Ctrl-C': { end: hub => hub.kill('SIGINT'), code: 0 },
  'a crash of the host': { end: hub => hub.kill('SIGKILL'), code: null },
  'a crash of Chromium': { end: hub => process.kill(chromiumOf(hub), 'SIGKILL'), code: 1, says: /ended unexpectedly/ },
};

for (const [name, { end, code, says = /./ }] of Object.entries(endings)) {
  test(`nothing is left running after ${name}`, async () => {
    const { hub, ended, printed } = await start();
    assert.ok(processes().length > 1, printed());
    end(hub);
    assert.equal(await ended, code);
    await until(() => processes().length === 0);
    assert.match(printed(), says);
    assert.doesNotMatch(printed(), /^ +at /m);
  });
}
