/*
 * Checks that a store that never answers ends the app scan's wait with an empty answer, not an
 * error.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { skippingClock } from '../testing.ts';
import { createAppTypes } from './app-types.ts';

test('the app scan waits one minute for a silent store', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const asking = createAppTypes(() => new Promise(() => {}), skippingClock())([70]);
  // The timer already exists here, since the function sets it before its first wait.
  t.mock.timers.tick(60_000);
  assert.deepEqual(await asking, { types: {}, noEntry: [] });
});
