/*
 * Puts made-up launchers, games and applications on a pretend PC and checks what the hub's
 * scanners and launching code make of them. Each test takes its own PC from freshPc. The
 * installers return the exe they wrote, and the scans are compared with it. The last two tests
 * start games and watch which window is in front, so there the order of launches, ends and clock
 * ticks decides the outcome.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { scanAllApps } from '../../../../host/games/apps/scan.ts';
import { scanLauncherGames } from '../../../../host/games/installed/scan.ts';
import { detectLaunchers } from '../../../../host/games/launch/launchers.ts';
import { createLaunching } from '../../../../host/games/launch/launching.ts';
import { freshPc } from '../testing.ts';
import { addShortcut, installApp, installLauncher, installStoreApp } from './apps.ts';
import {
  installBattleNetGames,
  installEaGame,
  installEpicGame,
  installEpicPreviewGame,
  installGogGame,
  installRiotGame,
  installStandaloneGame,
  installSteamGame,
  installUbisoftGame,
  installXboxGame,
  setGamingRoot,
  setUbisoftGamesFolder,
} from './games.ts';
import { installSteam } from './steam.ts';

test("the hub finds every launcher's games by the records their installs leave", async t => {
  const pc = freshPc(t);
  // Comes first, because installSteamGame would otherwise put Steam in its usual folder on C:.
  installSteam(pc, { folder: 'D:\\Launchers\\Steam' });
  // Each key is the source that the scan should report for that game, so the object serves both as
  // the list of expected sources and as the lookup of exes.
  const installed = {
    'steam-manifest': installSteamGame(pc, { appid: 70_001, name: 'Orbit' }),
    'epic-manifest': installEpicGame(pc, { appName: 'Kestrel', name: 'Night: Kestrel' }),
    'epic-journal': installEpicPreviewGame(pc, { appName: 'Plover', name: 'Plover Sound' }),
    'registry-gog': installGogGame(pc, { id: 1_207_650_001, name: 'Ember Tide' }),
    'registry-ubisoft': installUbisoftGame(pc, { id: 635, name: 'Salt Reach' }),
    'registry-ea': installEaGame(pc, { name: 'Corsa', studio: 'Apex Orchard' }),
    'ubisoft-games-folder': installUbisoftGame(pc, { name: 'Rust Wake', folder: 'D:\\Ubisoft\\Rust Wake' }),
    'battlenet-product-db': installBattleNetGames(pc, [
      { code: 'hsb', name: 'Hearthstone', folder: 'D:\\A folder with a rather long name, as people have\\Hearthstone' },
    ])[0],
    'xbox-games-dir': installXboxGame(pc, { name: 'Nova' }),
    'xbox-gamingroot': installXboxGame(pc, { name: 'Lantern', root: 'D:\\Consoles' }),
    'riot-client-installs': installRiotGame(pc, { name: 'Ninefold' }),
    'games-folder-standalone': installStandaloneGame(pc, { name: 'Tin Halberd', folder: 'D:\\Games\\Tin Halberd' }),
  };
  setUbisoftGamesFolder(pc, 'D:\\Ubisoft');
  setGamingRoot(pc, 'D', 'Consoles');

  const { games, errors } = await scanLauncherGames(pc);
  assert.deepEqual(errors, []);
  // Sorted on both sides, since the order of the scan doesn't matter here. A game found by two
  // records would add a source and fail.
  assert.deepEqual(games.map(({ source }) => source).sort(), Object.keys(installed).sort());
  for (const game of games) {
    const there = installed[game.source as keyof typeof installed];
    assert.equal(game.exe, game.launcher === 'steam' ? '' : there?.exe, game.name);
  }
});

test('the hub finds applications and launchers', async t => {
  const pc = freshPc(t);
  const brush = installApp(pc, { name: 'Brushmere' });
  const quill = installApp(pc, { name: 'Quillmoor', forUser: true, notesFolder: false });
  installStoreApp(pc, { identity: 'Microsoft.WindowsCalculator' });
  addShortcut(pc, { name: 'Larkpost - Shortcut', target: 'D:\\Tools\\Larkpost.exe', folder: 'Mail' });
  const { apps } = await scanAllApps(pc);
  assert.deepEqual(Object.fromEntries(apps.map(({ name, exe, url }) => [name, exe || url])), {
    Brushmere: brush.exe,
    Calculator: 'shell:AppsFolder\\Microsoft.WindowsCalculator_8wekyb3d8bbwe!App',
    Larkpost: 'D:\\Tools\\Larkpost.exe',
    Quillmoor: quill.exe,
  });

  const ids = ['steam', 'gog', 'epic', 'ea', 'xbox', 'battlenet', 'ubisoft', 'riot'] as const;
  // Xbox is expected to be found with an empty exe, so it gets '' here and is installed on its own
  // below.
  const exes = Object.fromEntries(ids.map(id => [id, id === 'xbox' ? '' : installLauncher(pc, id).exe]));
  installLauncher(pc, 'xbox');
  const found = (await detectLaunchers(pc)).filter(({ installed }) => installed);
  assert.deepEqual(Object.fromEntries(found.map(({ id, exe }) => [id, exe])), exes);
  // Without the `exe &&` check, an app whose exe is '' would match the '' that stands for Xbox.
  const launchers = (await scanAllApps(pc)).apps.filter(({ exe }) => exe && Object.values(exes).includes(exe));
  assert.deepEqual(
    launchers.map(({ name }) => name),
    ['Steam', 'Battle.net', 'Riot Client', 'EA app', 'GOG GALAXY', 'Epic Games Launcher'],
  );

  const preview = installLauncher(pc, 'epicPreview');
  assert.equal((await detectLaunchers(pc)).find(({ id }) => id === 'epic')?.exe, preview.exe);
});

test('a Steam game starts by its link, and Steam says that it runs, also for a moment after its end', async t => {
  // Comes before anything starts, so that timeouts set later run on the fake clock that tick()
  // moves.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const pc = freshPc(t);
  const { exe } = installSteamGame(pc, { appid: 712, name: 'Orbit', library: 'D:\\SteamLibrary' });
  const runningAppId = () => pc.registry.get('HKCU\\Software\\Valve\\Steam', 'RunningAppID');

  await pc.system.openLink('steam://rungameid/712');
  const game = pc.processes.list().find(({ path }) => path === exe);
  assert.equal(pc.desktop.front()?.title, 'Orbit');
  // The registry gives numbers as hex text: 712 = 2 * 256 + 12 * 16 + 8, so 0x2c8.
  assert.equal(runningAppId(), '0x2c8');
  pc.processes.end(game?.pid ?? 0);
  assert.equal(runningAppId(), '0x2c8');
  // The id outlives the game's process until the fake clock moves on; three seconds are enough to
  // clear it.
  t.mock.timers.tick(3000);
  assert.equal(runningAppId(), '0x0');
  assert.equal(pc.desktop.front(), undefined, 'Steam stays in the background');
  await pc.system.openLink('steam://open/library');
  assert.equal(pc.desktop.front()?.title, 'Steam');
  await assert.rejects(pc.system.openLink('uplay://launch/1/0'), /No application is associated/);
});

test('a Battle.net game signs in through its open client only', async t => {
  const pc = freshPc(t);
  installLauncher(pc, 'battlenet');
  installBattleNetGames(pc, [{ code: 'fenris', launchCode: 'Fen', name: 'Diablo IV', exeName: 'Diablo IV.exe' }]);
  const { launchGame } = createLaunching({ platform: pc as never });
  const [game] = (await scanLauncherGames(pc)).games;
  const shows: (string | undefined)[] = [];
  // The order matters: the first launch finds the client closed and just brings up its window, the
  // second finds it open and reaches the game, and the third starts the exe directly and gets the
  // login window.
  for (const way of [game?.launch, game?.launch, { exe: game?.exe }]) {
    await launchGame(way ?? {});
    shows.push(pc.desktop.front()?.title);
    // Ends the game but leaves the client running, which the second round depends on.
    for (const { pid, name } of pc.processes.list()) if (name === 'Diablo IV.exe') pc.processes.end(pid);
  }
  assert.deepEqual(shows, ['Battle.net', 'Diablo IV', 'Diablo IV: Log in']);
});
