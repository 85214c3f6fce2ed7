import assert from 'node:assert/strict';
import { test } from 'node:test';
import { scanAllApps } from '../../../host/games/apps/scan.ts';
import { scanLauncherGames } from '../../../host/games/installed/scan.ts';
import { APPS } from '../catalog.ts';
import { furnish } from './furnished.ts';
import { freshPc } from './testing.ts';

test('the furnished PC has games of every launcher, each with a program to start', async t => {
  const pc = freshPc(t);
  furnish(pc);
  const { games, sources, errors } = await scanLauncherGames(pc);
  assert.deepEqual(errors, []);
  // The Battle.net scan knows real games only; the made-up one is found by its folder.
  const expected = { steam: 11, epic: 2, gog: 2, ubisoft: 2, ea: 1, xbox: 2, battlenet: 0, riot: 1, standalone: 2 };
  assert.deepEqual(sources, expected);
  for (const { name, launcher, exe } of games) assert.ok(launcher === 'steam' || pc.blockingFiles.exists(exe), name);

  const { apps } = await scanAllApps(pc, games);
  const names = apps.map(({ name }) => name);
  for (const { name } of APPS) assert.ok(names.includes(name), name);
});
