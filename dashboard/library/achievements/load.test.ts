/*
 * Checks which sentence `loadAchievements` gives when the host fails, and for whom a stored answer
 * counts. Each test puts its own `fetchAchievements` into `answers`, and the second also replaces
 * parts of `steam`. The loader's cache lasts for the whole module, so the tests use different app
 * ids, 80 and 70. Settings are shared too, which is why the first test empties the key at its end.
 */
import '../../../tests/made-up-host.ts';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SteamStatus } from '../../../bridge/steam.ts';
import { answers } from '../../../tests/made-up-host.ts';
import { settings } from '../../core/stores/settings.ts';
import { pretend } from '../../core/testing.ts';
import { steam } from '../../steam/api.ts';
import { loadAchievements } from './load.ts';

test('a key that fails is not told as a game without achievements', async () => {
  // Read anew at each call, so changing it changes the next answer. Failures are not cached, so
  // the same app id asks again.
  let errorKind = '';
  settings.steamKey = 'key';
  settings.steamProfile = 'mara';
  answers.fetchAchievements = async () => ({ ok: false, error: 'Steam returned 429.', errorKind });
  assert.equal(await loadAchievements(80), 'Achievements could not be loaded right now.');
  errorKind = 'not-public';
  assert.match(String(await loadAchievements(80)), /^Your Steam profile is not public/);
  settings.steamKey = '';
});

test('an answer serves again only for the account that it was about', async () => {
  // Each answer has one more unlocked, which tells them apart.
  let asked = 0;
  answers.fetchAchievements = async () => ({ ok: true, total: 9, unlocked: ++asked, achievements: [] });

  const unlockedBy = async (steamId: string) => {
    pretend(steam, { sessionSteamId: () => steamId, steamIdentity: async () => steamId });
    const found = await loadAchievements(70);
    return typeof found === 'string' ? found : found.unlocked;
  };
  // Both start before either is awaited, so the second joins the question under way. The third, in
  // the next line, comes from the cache.
  const [mara, repainted] = [unlockedBy('76561197960265730'), unlockedBy('76561197960265730')];
  assert.deepEqual([await mara, await repainted, await unlockedBy('76561197960265730')], [1, 1, 1]);
  // Another Steam id makes another question, so the host is asked a second time.
  assert.equal(await unlockedBy('76561197960265731'), 2);
  assert.match(String(await unlockedBy('')), /^Sign in to Steam/);

  const restoreFailure = { class: 'network', label: '' } as const;
  pretend(steam, { firstStatus: async () => ({ state: 'session-expired', restoreFailure }) as SteamStatus });
  assert.equal(await unlockedBy(''), 'Achievements could not be loaded right now.', 'the sign-in awaits the network');
});
