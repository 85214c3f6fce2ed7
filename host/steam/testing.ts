// What the Steam tests share: the pretend internet, and a clock that never makes them wait.
import type { TestContext } from 'node:test';
import { startInternet } from '../../platform/standin/internet/index.ts';

/** `sleep` moves the time on at once and remembers for how long. */
export function skippingClock() {
  const clock = {
    time: Date.now(),
    sleeps: [] as number[],
    now: () => clock.time,
    async sleep(ms: number) {
      clock.sleeps.push(ms);
      clock.time += ms;
    },
  };
  return clock;
}

export async function internetFor(test: TestContext) {
  const internet = await startInternet();
  test.after(() => internet.close());
  return internet;
}
