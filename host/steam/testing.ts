// What the Steam tests share: the pretend internet, and a clock that never makes them wait.
import assert from 'node:assert/strict';
import type { TestContext } from 'node:test';
import { startInternet } from '../../platform/standin/internet/index.ts';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { createSteam } from './steam.ts';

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

/** The host's Steam side on a made-up PC with the pretend internet. */
export async function steamFor(test: TestContext) {
  const internet = await internetFor(test);
  const clock = skippingClock();
  const { platform } = makeUpPlatform(test);
  Object.assign(platform, { clock, web: { fetch: internet.fetch } });
  const log: string[] = [];
  const steam = createSteam({ platform, mainDiag: (tag, line) => log.push(`[${tag}] ${line}`), push() {} });
  /** The visits whose address holds the text. */
  const visitsTo = (part: string) => internet.visits.filter(({ url }) => url.href.includes(part));
  return { ...steam, ...steam.handlers, internet, clock, log, visitsTo };
}

/** The answer, which must be a success. */
export function good<Given extends { ok: boolean }>(answer: Given) {
  assert.ok(answer.ok, JSON.stringify(answer));
  return answer as Extract<Given, { ok: true }>;
}
