import assert from 'node:assert/strict';
import { test } from 'node:test';

test('a sign-in that failed for want of a network is tried again once there is one', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const asked: boolean[] = [];
  let isOnline = false;
  const status = { state: 'session-expired', steamId: '', restoreFailure: { class: 'network' } };
  const steamLoginStatus = async (retry: boolean) => {
    asked.push(retry);
    return { ok: true, status };
  };
  const fetchText = async () => ({ ok: isOnline, status: isOnline ? 200 : 0 });
  Object.assign(globalThis, { desktop: { steamLoginStatus, fetchText } });
  // The page finds its host when its modules load.
  const { watchSteamStatus } = await import('./status.ts');

  watchSteamStatus();
  const settled = () => new Promise(setImmediate);
  await settled();
  t.mock.timers.tick(1000);
  await settled();
  assert.deepEqual(asked, [false]);
  isOnline = true;
  t.mock.timers.tick(15_000);
  await settled();
  assert.deepEqual(asked, [false, true]);
});
