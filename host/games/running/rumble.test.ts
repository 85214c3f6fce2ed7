import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import type { RumblePulse } from '../../../bridge/games.ts';
import type { HelperHandlers } from '../../../platform/platform.ts';
import { pulseLine } from './rumble.ts';
import { pretendHub } from './testing.ts';

test('a pulse stays within what motors take', () => {
  const cases: [Partial<Record<keyof RumblePulse, unknown>>, string][] = [
    [{ strong: 1.5, weak: -1, duration: 1000 }, '65535 0 500'],
    [{ strong: 0.5, weak: 'x', duration: 0 }, '32768 0 70'],
    [{ strong: 1, weak: 1, duration: 5 }, '65535 65535 10'],
    [{ duration: 0.4 }, '0 0 10'],
    [{}, '0 0 70'],
  ];
  for (const [pulse, line] of cases) assert.equal(pulseLine(pulse as RumblePulse), line);
});

test('pulses reach the controller through one helper', async t => {
  const { pc, rumble, stopHelpers } = pretendHub(t);
  const pulse = { strong: 1, weak: 0.5, duration: 40 };
  assert.deepEqual(await rumble(pulse), { ok: false, reason: 'helper-not-ready' }, 'it is just starting');
  await settled();
  assert.deepEqual([await rumble(pulse), await rumble(pulse)], [{ ok: true }, { ok: true }]);
  assert.deepEqual(pc.gamepad.pulses.at(-1), { left: 65_535, right: 32_768, ms: 40 });
  assert.equal(pc.gamepad.pulses.length, 2);
  stopHelpers();
  assert.deepEqual(await rumble(pulse), { ok: false, reason: 'helper-not-ready' }, 'a new one is starting');
});

test('a helper that ends or refuses makes room for the next', async t => {
  const started: HelperHandlers[] = [];
  let open = true;
  const helper = {
    isOpen: () => open,
    writeLine() {
      throw new Error('The pipe is closed.');
    },
    stop() {},
  };
  const keepRunning = (_program: string, _args: readonly string[], handlers: HelperHandlers) => {
    started.push(handlers);
    if (started.length > 2) throw new Error('There is no PowerShell.');
    return { ...helper };
  };
  const { rumble } = pretendHub(t, { commands: { keepRunning } as never });
  const reason = async () => {
    const answer = await rumble({});
    return answer.ok || answer.reason;
  };

  assert.equal(await reason(), 'helper-not-ready');
  started[0]?.onLine?.('READY');
  assert.equal(await reason(), 'write-failed');
  open = false;
  assert.equal(await reason(), 'helper-down');
  open = true;
  started[0]?.onExit?.(1);
  assert.equal(await reason(), 'helper-not-ready', 'a new one, not ready yet');
  started[0]?.onExit?.(1);
  started[1]?.onLine?.('READY');
  assert.equal(await reason(), 'write-failed', 'the late end of the first does not touch the second');
  started[1]?.onStartError?.(new Error('refused'));
  assert.equal(await reason(), 'helper-down');
});
