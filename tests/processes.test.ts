import assert from 'node:assert/strict';
import type { ChildProcess } from 'node:child_process';
import { after, before, test } from 'node:test';
import { type Installed, installProgram } from './program.ts';
import { until } from './until.ts';

let installed: Installed;
before(() => {
  installed = installProgram();
});
after(() => installed.remove());

const crashChromium = () => {
  const [pid] = [...installed.processes()].find(([, line]) => !/standin\.mjs|--type=/.test(line)) ?? [];
  assert.ok(pid);
  process.kill(pid, 'SIGKILL');
};

const endings: Record<string, { end(hub: ChildProcess): void; code: number | null; says?: RegExp }> = {
  'Ctrl-C': { end: hub => hub.kill('SIGINT'), code: 0 },
  'a crash of the host': { end: hub => hub.kill('SIGKILL'), code: null },
  'a crash of Chromium': { end: crashChromium, code: 1, says: /ended unexpectedly/ },
};

for (const [name, { end, code, says = /./ }] of Object.entries(endings)) {
  test(`nothing is left running after ${name}`, async () => {
    const { hub, ended, printed } = await installed.start(/dashboard loaded from http/);
    assert.ok(installed.processes().size > 1, printed());
    end(hub);
    assert.equal(await ended, code);
    await until(() => installed.processes().size === 0);
    assert.match(printed(), says);
    assert.doesNotMatch(printed(), /^ +at /m);
  });
}

test('the hub outlives its terminal and still ends in order', async () => {
  const { hub, ended } = await installed.start(/./);
  hub.stdout?.destroy();
  hub.stderr?.destroy();
  // Its page has loaded once a renderer is there: by then it has printed into the void.
  await until(() => [...installed.processes().values()].some(line => line.includes('--type=renderer')));
  hub.kill('SIGINT');
  assert.equal(await ended, 0);
});
