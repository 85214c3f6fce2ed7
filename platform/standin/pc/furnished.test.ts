import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { GameRecord, RunningMatch, RunningTarget } from '../../../bridge/games.ts';
import { uniqueBy } from '../../../common/lists.ts';
import { normWinPath } from '../../../common/paths.ts';
import { sleep } from '../../../common/sleep.ts';
import { gameFromCustom, gameFromSteam } from '../../../dashboard/core/stores/library.ts';
import { launchRequest, launchTarget } from '../../../dashboard/home/launch/target.ts';
import { programOf } from '../../../dashboard/home/running/running.ts';
import { scanAllApps } from '../../../host/games/apps/scan.ts';
import { scanLauncherGames } from '../../../host/games/installed/scan.ts';
import { detectLaunchers } from '../../../host/games/launch/launchers.ts';
import { createLaunching } from '../../../host/games/launch/launching.ts';
import { pretendHub } from '../../../host/games/running/testing.ts';
import { APPS, GAMES } from '../catalog.ts';
import { furnish } from './furnished.ts';
import { freshPc } from './testing.ts';

test('the furnished PC has games of every launcher, each with a program to start', async t => {
  const pc = freshPc(t);
  furnish(pc);
  const { games, sources, errors } = await scanLauncherGames(pc);
  assert.deepEqual(errors, []);
  const expected = { steam: 11, epic: 2, gog: 2, ubisoft: 2, ea: 1, xbox: 2, battlenet: 1, riot: 1, standalone: 2 };
  assert.deepEqual(sources, expected);
  for (const { name, launcher, exe } of games) {
    assert.ok(launcher === 'steam' || pc.blockingFiles.exists(exe), name);
    assert.ok(launcher === 'battlenet' || GAMES.some(game => game.name === name), `${name} is no game's name`);
  }

  const { apps } = await scanAllApps(pc, games);
  const names = apps.map(({ name }) => name);
  for (const { name } of APPS) assert.ok(names.includes(name), name);
});

/** Its games load for 2.5 seconds before they show a window. */
const LOADED_MS = 3000;

test('whatever the scans find there starts, is seen to run, is reached and ends', async t => {
  const { pc, platform, showHub, getRunningState, focusRunning, closeRunning } = pretendHub(t);
  furnish(pc);
  const { launchGame, launchApp, launchLauncher } = createLaunching({ platform });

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
  }
  // Steam itself tells later which of its own are no games.
  const found = (await scanAllApps(pc, games)).apps.filter(({ steamAppid }) => steamAppid === undefined);
  const launchers = (await detectLaunchers(pc)).filter(({ exe }) => exe);
  const installed = uniqueBy([...found, ...launchers.map(app => ({ ...app, url: '' }))], programOf);
  for (const app of installed) await launchApp(app);
  const apps = installed.map(app => ({ ...app, exe: programOf(app) }));
  await sleep(LOADED_MS);

  type Found = Pick<GameRecord, 'exe' | 'installDir' | 'name'>;
  const targetOf = ({ exe, installDir: dir, name: title }: Found): RunningTarget => ({ pid: 0, exe, dir, title });
  const targets = [...games.map(game => ({ ...targetOf(game), isGame: true })), ...apps.map(targetOf)];
  async function matches() {
    const query = {
      exes: targets.map(({ exe }) => exe),
      dirs: games.map(game => game.installDir),
      apps: apps.map(targetOf),
    };
    return (await getRunningState(query)).matches;
  }
  const isOf = ({ exe, dir }: RunningTarget, { key }: RunningMatch) => [exe, dir].map(normWinPath).includes(key);
  async function running() {
    const found = await matches();
    return targets.filter(target => found.some(match => isOf(target, match)));
  }
  const titles = (list: readonly { title: string }[]) => list.map(({ title }) => title);
  assert.deepEqual(titles(await running()), titles(targets));

  const reached: (string | undefined)[] = [];
  for (const target of targets) {
    showHub();
    await focusRunning(target);
    reached.push(pc.desktop.front()?.title);
  }
  assert.deepEqual(reached, titles(targets));

  for (const [index, target] of targets.entries()) {
    if (!target.isGame) await closeRunning(target);
    // The hub ends no games.
    else for (const match of await matches()) if (isOf(target, match)) pc.processes.end(match.pid);
    assert.deepEqual(titles(await running()), titles(targets.slice(index + 1)));
  }
});
