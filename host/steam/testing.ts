// What the Steam tests share: the pretend internet, and a clock that never makes them wait.
import assert from 'node:assert/strict';
import { join } from 'node:path';
import type { TestContext } from 'node:test';
import type { SteamStatus } from '../../bridge/steam.ts';
import { createSteamSignIn } from '../../platform/node/steam-sign-in.ts';
import { startInternet } from '../../platform/standin/internet/index.ts';
import { pretendSteam } from '../../platform/standin/internet/services/steam-people/state.ts';
import { createSecrets } from '../../platform/standin/secrets.ts';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { until } from '../../tests/until.ts';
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

/** The host's Steam side on a made-up PC, with the real sign-in library on the pretend internet. */
export async function steamFor(test: TestContext) {
  const internet = await internetFor(test);
  const pretend = Object.assign(internet.remembered(pretendSteam), { pollSeconds: 0.01, phoneApprovesAfterMs: 0 });
  const clock = skippingClock();
  const { platform, root } = makeUpPlatform(test);
  Object.assign(platform, {
    clock,
    web: { fetch: internet.fetch },
    secrets: createSecrets(join(root, 'user.key')),
    steam: createSteamSignIn({ connect: internet.connect }),
  });
  const log: string[] = [];
  const statuses: SteamStatus[] = [];
  const dataFile = (name: string) => join(platform.app.profileDir(), name);
  /** The visits whose address holds the text. */
  const visitsTo = (part: string) => internet.visits.filter(({ url }) => url.href.includes(part));

  /** Another start of the host on the same PC. */
  function start() {
    const steam = createSteam({
      platform,
      mainDiag: (tag, line) => log.push(`[${tag}] ${line}`),
      push: (_, status) => statuses.push(status as SteamStatus),
    });
    const status = async () => (await steam.handlers.steamLoginStatus({ retry: false })).status;
    const reaches = (state: SteamStatus['state']) => until(async () => (await status()).state === state);
    /** Signed in, with name and picture on disk. */
    async function settled() {
      await reaches('logged-in');
      await until(async () => (await status()).personaState === 'ok' && (await status()).cachedAvatarDataUrl);
    }
    async function signIn() {
      good(await steam.handlers.steamLoginQrStart());
      await settled();
    }
    return { ...steam, ...steam.handlers, status, reaches, settled, signIn };
  }
  return { ...start(), start, platform, internet, pretend, clock, log, statuses, dataFile, visitsTo };
}

export async function signedInFor(test: TestContext) {
  const steam = await steamFor(test);
  await steam.signIn();
  return steam;
}

/** The answer, which must be a success. */
export function good<Given extends { ok: boolean }>(answer: Given) {
  assert.ok(answer.ok, JSON.stringify(answer));
  return answer as Extract<Given, { ok: true }>;
}

/** Holds back the calls of a function until `release`, so that a test decides what overtakes what. */
export function heldBack<Arguments extends unknown[], Result>(
  call: (...given: Arguments) => Promise<Result>,
  isHeld: (...given: Arguments) => boolean = () => true,
) {
  let release = () => {};
  const released = new Promise<void>(resolve => {
    release = resolve;
  });
  const hold = {
    release,
    waiting: 0,
    async call(...given: Arguments) {
      if (isHeld(...given)) {
        hold.waiting++;
        await released;
      }
      return call(...given);
    },
  };
  return hold;
}
