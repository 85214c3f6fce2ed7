import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { HelperHandlers } from '../../../platform/platform.ts';
import { createHelper } from './helper.ts';

test('where PowerShell cannot run it, a helper is left alone for minutes, and the log says why once', () => {
  const started: HelperHandlers[] = [];
  const logged: string[] = [];
  let minutes = 0;
  const platform = {
    clock: { now: () => minutes * 60_000 },
    commands: {
      keepRunning(_program: string, _args: readonly string[], handlers: HelperHandlers) {
        started.push(handlers);
        return { isOpen: () => true, writeLine() {}, stop() {} };
      },
    },
  } as never;
  const mainDiag = (tag: string, message: string) => void logged.push(`${tag}: ${message}`);
  const { ensure, stop } = createHelper(platform, () => {}, mainDiag, { name: 'guide', script: '', onLine() {} });

  function failNext() {
    assert.ok(ensure());
    started.at(-1)?.onErrorText?.('Add-Type : Cannot add type.\r\nAt line:1 char:1\r\n');
    started.at(-1)?.onExit?.(1);
  }
  failNext();
  assert.ok(ensure());
  started.at(-1)?.onLine?.('READY');
  started.at(-1)?.onExit?.(1);
  failNext();
  ensure();
  stop();
  started.at(-1)?.onExit?.(1);
  assert.deepEqual(logged, [], 'one that was ready, or was stopped, has not failed');

  failNext();
  assert.equal(ensure(), null);
  minutes = 4;
  assert.equal(ensure(), null);
  minutes = 5;
  failNext();
  assert.equal(ensure(), null, 'one more try each time');
  assert.deepEqual(logged, [
    'running: PowerShell cannot run the guide helper: Add-Type : Cannot add type. At line:1 char:1',
  ]);
});
