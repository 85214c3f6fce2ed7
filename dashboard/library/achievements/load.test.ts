import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SteamStatus } from '../../../bridge/steam.ts';
import { pretend } from '../../core/testing.ts';
import { steam } from '../../steam/api.ts';

test('an answer serves again only for the account that it was about', async () => {
  // Each answer has one more unlocked, which tells them apart.
  let asked = 0;
  const fetchAchievements = async () => ({ ok: true, total: 9, unlocked: ++asked, achievements: [] });
  Object.assign(globalThis, { desktop: { fetchAchievements } });
  // The page finds its host when its modules load.
  const { loadAchievements } = await import('./load.ts');

  const unlockedBy = async (steamId: string) => {
    pretend(steam, { status: () => ({ loggedIn: steamId !== '', steamId }) as SteamStatus });
    const found = await loadAchievements(70);
    return typeof found === 'string' ? found : found.unlocked;
  };
  assert.equal(await unlockedBy('76561197960265730'), 1);
  assert.equal(await unlockedBy('76561197960265730'), 1);
  assert.equal(await unlockedBy('76561197960265731'), 2);
  assert.match(String(await unlockedBy('')), /^Sign in to Steam/);
});
