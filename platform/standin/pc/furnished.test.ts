import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normWinPath } from '../../../common/paths.ts';
import { gameFromCustom, gameFromSteam } from '../../../dashboard/core/stores/library.ts';
import { launchRequest, launchTarget } from '../../../dashboard/home/launch/target.ts';
import { scanAllApps } from '../../../host/games/apps/scan.ts';
import { scanLauncherGames } from '../../../host/games/installed/scan.ts';
import { createLaunching } from '../../../host/games/launch/launching.ts';
import { matchWinProcs } from '../../../host/games/running/matching.ts';
import { APPS } from '../catalog.ts';
import { furnish } from './furnished.ts';
import { freshPc } from './testing.ts';

test('the furnished PC has games of every launcher, each with a program to start', async t => {
  const pc = freshPc(t);
  furnish(pc);
  const { games, sources, errors } = await scanLauncherGames(pc);
  assert.deepEqual(errors, []);
  const expected = { steam: 11, epic: 2, gog: 2, ubisoft: 2, ea: 1, xbox: 2, battlenet: 1, riot: 1, standalone: 2 };
  assert.deepEqual(sources, expected);
  for (const { name, launcher, exe } of games) assert.ok(launcher === 'steam' || pc.blockingFiles.exists(exe), name);

  const { apps } = await scanAllApps(pc, games);
  const names = apps.map(({ name }) => name);
  for (const { name } of APPS) assert.ok(names.includes(name), name);
});

test('whatever the scans find there starts, as its launcher or installer wants it', async t => {
  const pc = freshPc(t);
  furnish(pc);
  const { launchGame, launchApp, launchLauncher } = createLaunching({ platform: pc as never });
  const idle: string[] = [];
  const runs = ({ exe, installDir }: { exe: string; installDir: string }) =>
    matchWinProcs(pc.processes.list(), new Set([normWinPath(exe)]), [normWinPath(installDir)], []).length > 0;

  // Closed, it would only open at the first call.
  await launchLauncher({ id: 'battlenet' });
  const { games } = await scanLauncherGames(pc);
  for (const found of games) {
    const { appid, name, launcher, source } = found;
    const game = appid
      ? gameFromSteam({ appid, title: name, hours: '' })
      : gameFromCustom({ ...found, id: name, platform: launcher, importSource: source });
    const target = launchTarget(game);
    await launchGame(target ? launchRequest(game, target) : {});
    if (!runs(found)) idle.push(`${launcher}: ${name}`);
  }
  for (const app of (await scanAllApps(pc, games)).apps) {
    await launchApp(app);
    if (!runs(app)) idle.push(`app: ${app.name}`);
  }
  assert.deepEqual(idle, []);
});
