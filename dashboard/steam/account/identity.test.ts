import assert from 'node:assert/strict';
import { mock, test } from 'node:test';

test('the signed-in account comes before the one of the Steam client, which is asked until it knows one', async () => {
  mock.timers.enable({ apis: ['Date'], now: 1e12 });
  let asked = 0;
  let answer: object = { ok: false };
  let steamId = ' 76561197960265731 ';
  const steamLocalIdentity = async () => {
    asked += 1;
    return answer;
  };
  const steamLoginStatus = async () => ({ ok: true, status: { loggedIn: true, steamId } });
  Object.assign(globalThis, { desktop: { steamLocalIdentity, steamLoginStatus } });
  // The page finds its host when its modules load.
  const { steamIdentity } = await import('./identity.ts');
  const { refreshSteamStatus } = await import('./status.ts');

  await refreshSteamStatus();
  assert.equal(await steamIdentity(), '76561197960265731');
  assert.equal(asked, 0);

  steamId = 'a custom name';
  await refreshSteamStatus();
  assert.deepEqual([await steamIdentity(), await steamIdentity(), asked], ['', '', 1]);
  answer = { ok: true, steamId: '76561197960265730' };
  mock.timers.tick(10_000);
  assert.equal(await steamIdentity(), '76561197960265730');
  assert.equal(await steamIdentity(), '76561197960265730');
  assert.equal(asked, 2);
});
