/*
 * Runs the playtime sync against a made-up host and a mocked clock, and counts how often the host
 * is asked. The first request fails and the second succeeds, so the test shows that a failure lets
 * the next return ask at once, while a success starts the five-minute wait.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';

test('a return to the window brings Steam’s hours, at most every five minutes', async ({ mock }) => {
  // Only Date is mocked, so the real setImmediate that returnAfter waits on still runs.
  mock.timers.enable({ apis: ['Date'], now: 1.7e12 });
  // A Steam that fails at first, then knows two games.
  let asked = 0;
  const games = [
    { appid: 70, name: 'Orbit', playtime_forever: 72_090 },
    { appid: 80, name: 'Salt Road', playtime_forever: 0 },
  ];
  const fetchSteamLibrary = async () =>
    ++asked === 1 ? { ok: false, error: 'Steam returned 500.' } : { ok: true, games };
  Object.assign(globalThis, { desktop: { fetchSteamLibrary } });

  // The page finds its host when its modules load.
  const { on } = await import('../core/events.ts');
  const { GAMES, gameFromSteam } = await import('../core/stores/library.ts');
  const { settings } = await import('../core/stores/settings.ts');
  const { syncPlaytimeIfStale } = await import('./playtime.ts');
  settings.steamKey = 'made-up';
  GAMES.push(...games.map(({ appid, name }) => gameFromSteam({ appid, title: name, hours: '3 hrs' })));
  const painted: string[][] = [];
  on('gameChanged', () => painted.push(GAMES.map(game => game.hours)));

  const returnAfter = async (minutes: number) => {
    mock.timers.tick(minutes * 60_000);
    syncPlaytimeIfStale();
    await settled();
    return asked;
  };
  assert.equal(await returnAfter(0), 1);
  assert.deepEqual(painted, []);
  assert.equal(await returnAfter(0), 2);
  assert.equal(await returnAfter(4), 2);
  assert.equal(await returnAfter(1), 3);
  // 72,090 minutes / 60 = 1,201.5 hours. Salt Road keeps its 3 hrs because 0 minutes are skipped,
  // and the third answer changes no hours, so it is not announced.
  assert.deepEqual(painted, [['1,201.5 hrs', '3 hrs']]);
});
