/*
 * Drives the library loader with a hand-turned clock and loads that end when the test says so.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { libraryLoader } from './script.ts';
import { handClock } from './testing.ts';

test('a library that comes late is there for the next who asks, and one that failed is loaded again', async () => {
  const { clock, pass } = handClock();
  const loads: ((arrives: boolean) => void)[] = [];
  let library: string | undefined;
  const load = () =>
    new Promise<void>(resolve => {
      loads.push(arrives => {
        if (arrives) library = 'player';
        resolve();
      });
    });
  const ask = libraryLoader(() => library, load, 8000, clock);

  const first = ask();
  loads[0]?.(false);
  assert.equal(await first, undefined);
  const impatient = ask();
  // Reaches the limit while the second load is still open, so only the waiting ends, not the load.
  await pass(8000);
  assert.equal(await impatient, undefined);
  // Joins that open load instead of starting a third, hence two loads in all.
  const second = ask();
  loads[1]?.(true);
  assert.deepEqual([await second, await ask(), loads.length], ['player', 'player', 2]);
});
