/*
 * Runs the network watch on mocked timers against a made-up host, counting the looks it takes and
 * the `networkBack` news it gives. The steps build on each other: `looks()` counts since it was
 * last asked, while `news` adds up to the end.
 */
import '../../tests/made-up-host.ts';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { answers, takeCalls } from '../../tests/made-up-host.ts';
import { on } from './events.ts';
import { missedNetwork, watchNetwork } from './network.ts';

test('all hear once that the network is back, however often it was missed, and nothing of a service that is down', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const page = new EventTarget();
  Object.assign(globalThis, { addEventListener: page.addEventListener.bind(page) });
  watchNetwork();
  let [isAway, news] = [false, 0];
  answers.fetchText = () => ({ ok: false, status: isAway ? 0 : 503 });
  on('networkBack', () => news++);
  const looks = () => takeCalls('fetchText').length;
  // The next timer is set only after an answer has been awaited, so one long tick would miss it.
  // `setImmediate` is not mocked and lets those promises finish after each second.
  const pass = async (seconds: number) => {
    for (; seconds > 0; seconds--) {
      t.mock.timers.tick(1000);
      await settled();
    }
  };

  for (let miss = 0; miss < 50; miss++) {
    missedNetwork();
    await settled();
  }
  await pass(600);
  assert.deepEqual([looks(), news], [1, 0], 'another service failed');

  isAway = true;
  for (let miss = 0; miss < 50; miss++) missedNetwork();
  await pass(3600);
  // One look at once, five after pauses of 15, 30, 60, 120 and 240 s (465 s in all), then ten more
  // at 300 s each, up to 3465 s.
  assert.deepEqual([looks(), news], [16, 0], 'after 15 s, 30 s and so on, then every five minutes');
  isAway = false;
  await pass(600);
  assert.deepEqual([looks(), news], [1, 1]);

  for (let breaks = 0; breaks < 12; breaks++) page.dispatchEvent(new Event('online'));
  await pass(600);
  // Each of the 12 events announces at once but restarts the same 15 s timer, so a single look
  // adds the last one: 1 + 12 + 1 = 14.
  assert.deepEqual([looks(), news], [1, 14], 'at once, and again when the connection has settled');

  // A look that still waits for its answer when the browser tells of a network.
  let giveUp = () => {};
  answers.fetchText = () =>
    new Promise(resolve => {
      giveUp = () => resolve({ ok: false, status: 0 });
    });
  missedNetwork();
  await pass(1);
  giveUp();
  await pass(16);
  page.dispatchEvent(new Event('online'));
  // This late failure belongs to a look that has been replaced. If it counted, it would put the
  // next look off to 30 s, and the 15 s below would bring none.
  giveUp();
  answers.fetchText = () => ({ ok: true, status: 200 });
  await pass(15);
  assert.deepEqual([looks(), news], [3, 16], 'it puts nothing off');
});
