import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  installEpicGame,
  installEpicPreviewGame,
  installUbisoftGame,
  setUbisoftGamesFolder,
} from '../../../platform/standin/pc/install/games.ts';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { scanLauncherGames } from './scan.ts';

const STEAM = 'C:\\Program Files (x86)\\Steam\\steamapps';
const manifest = (appid: number, name: string) => `"AppState"{"appid" "${appid}" "name" "${name}" "installdir" "x"}`;
const GOG = 'HKLM\\SOFTWARE\\GOG.com\\Games';

test('each game comes once, from the source that knows it best', async t => {
  const pc = freshPc(t);
  lay(pc, {
    [`${STEAM}\\libraryfolders.vdf`]: '"libraryfolders"{"1"{"path" "D:\\\\Steam"}}',
    [`${STEAM}\\appmanifest_70.acf`]: manifest(70, 'Hades II'),
    'D:\\Steam\\steamapps\\appmanifest_70.acf': manifest(70, 'Hades II beta'),
    'D:\\Steam\\steamapps\\common\\x\\hades.exe': 1,
    'C:\\ProgramData\\Riot Games\\RiotClientInstalls.json': '{"v": {"path": "C:\\\\Games\\\\Riot Games\\\\VALORANT"}}',
    'C:\\Games\\Riot Games\\VALORANT\\VALORANT.exe': 1,
    'C:\\Games\\Hades II\\hades.exe': 1,
    'C:\\Games\\Ember Tide\\tide.exe': 1,
    'D:\\Games\\Ember Tide\\tide.exe': 1,
    'D:\\Games\\Paper Moons\\moons.exe': 1,
    'C:\\GOG\\Lantern Row\\row.exe': 1,
  });
  pc.registry.set('HKLM\\SOFTWARE\\EA Games\\Hades Second', { 'Install Dir': 'D:\\Steam\\steamapps\\common\\x\\' });
  pc.registry.set(`${GOG}\\1`, { path: 'C:\\GOG\\Deleted' });
  pc.registry.set(`${GOG}\\2`, { path: 'C:\\GOG\\Lantern Row', exe: 'row.exe' });
  pc.registry.set(`${GOG}\\3`, { path: 'C:\\GOG\\Paper Moons' });

  const { games, sources, errors, diagnostics } = await scanLauncherGames(pc);
  assert.deepEqual(
    games.map(({ name, source }) => `${name}: ${source}`),
    [
      'Hades II: steam-manifest',
      'Lantern Row: registry-gog',
      'VALORANT: riot-client-installs',
      'Ember Tide: games-folder-standalone',
      'Paper Moons: games-folder-standalone',
    ],
  );
  assert.deepEqual(
    Object.entries(sources).filter(([, count]) => count > 0),
    [
      ['steam', 2],
      ['gog', 3],
      ['riot', 1],
      ['standalone', 1],
    ],
  );
  assert.deepEqual([Object.keys(sources).length, errors], [9, []]);
  assert.deepEqual(diagnostics.gamesFolderRoots, ['C:\\Games', 'D:\\Games']);
  assert.deepEqual(diagnostics.battleNet?.buildInfo, { checked: 0, found: 0, unmatched: [] });
});

test("a Games folder does not give a launcher's games again", async t => {
  const pc = freshPc(t);
  pc.registry.set(`${GOG}\\1`, { path: 'D:\\Games\\GOG\\Gwent', exe: 'gwent.exe' });
  lay(pc, {
    'D:\\Games\\GOG\\Gwent\\gwent.exe': 1,
    'D:\\Games\\GOG\\Offline Copy\\copy.exe': 100_000,
    'C:\\ProgramData\\Epic\\EpicGamesLauncher\\Data\\Manifests\\tern.item': JSON.stringify({
      DisplayName: 'Ember Tide: Remastered',
      InstallLocation: 'D:\\Games\\EmberTide',
    }),
    'D:\\Games\\EmberTide\\tide.exe': 1,
    'D:\\Games\\Embers\\embers.exe': 1,
  });
  const { games, sources } = await scanLauncherGames(pc);
  assert.deepEqual(
    games.map(({ name }) => name),
    ['Ember Tide: Remastered', 'Gwent', 'Embers'],
  );
  assert.equal(sources.standalone, 1);
});

test("a game that both of Epic's launchers know comes once, from where it lies now", async t => {
  const pc = freshPc(t);
  installEpicGame(pc, { appName: 'Tern', name: 'Ember Tide', folder: 'C:\\Epic\\EmberTide' });
  installEpicGame(pc, { appName: 'Moon', name: 'Paper Moons', folder: 'D:\\Epic\\Moons' });
  installEpicGame(pc, { appName: 'Salt', name: 'Salt Reach' });
  pc.blockingFiles.remove('C:\\Epic\\EmberTide');
  installEpicPreviewGame(pc, { appName: 'Tern', name: 'Ember Tide', folder: 'D:\\Epic\\EmberTide' });
  installEpicPreviewGame(pc, { appName: 'Moon', name: 'Paper Moons: Gold', folder: 'D:\\Epic\\Moons' });
  const { games } = await scanLauncherGames(pc);
  assert.deepEqual(
    games.map(({ name, installDir }) => [name, installDir.replace(/^.*[\\/]/, '')]),
    [
      ['Ember Tide', 'EmberTide'],
      ['Paper Moons: Gold', 'Moons'],
      ['Salt Reach', 'Salt Reach'],
    ],
  );
  assert.equal(games[0]?.installDir, 'D:\\Epic\\EmberTide');
});

test('Ubisoft may share its games folder with other launchers', async t => {
  const pc = freshPc(t);
  setUbisoftGamesFolder(pc, 'D:\\Games');
  installUbisoftGame(pc, { id: 4740, name: 'Paper Moons: Gold Edition', folder: 'D:\\Games\\Paper Moons' });
  installUbisoftGame(pc, { name: 'Salt Reach', folder: 'D:\\Games\\Salt Reach' });
  installEpicGame(pc, { appName: 'Tern', name: 'Ember Tide', folder: 'D:\\Games\\Epic Games\\EmberTide' });
  lay(pc, { 'D:\\Games\\Steam\\steam.exe': 1, 'D:\\Games\\Tin Halberd\\halberd.exe': 1 });
  const { games, sources } = await scanLauncherGames(pc);
  assert.deepEqual(
    games.map(({ launcher, name }) => `${launcher}: ${name}`),
    ['epic: Ember Tide', 'ubisoft: Paper Moons: Gold Edition', 'ubisoft: Salt Reach', 'standalone: Tin Halberd'],
  );
  assert.equal(sources.ubisoft, 2);
});

test('names in other scripts stay apart', async t => {
  const pc = freshPc(t);
  lay(pc, {
    [`${STEAM}\\appmanifest_1.acf`]: manifest(1, '黒い灯台'),
    [`${STEAM}\\appmanifest_2.acf`]: manifest(2, 'Тихий город'),
    'D:\\Games\\Тихий город\\gorod.exe': 1,
  });
  const { games } = await scanLauncherGames(pc);
  assert.deepEqual(
    games.map(({ name }) => name),
    ['黒い灯台', 'Тихий город'],
  );
});

test('a source that fails is named, and the others still run', async t => {
  const pc = freshPc(t);
  lay(pc, { [`${STEAM}\\appmanifest_70.acf`]: manifest(70, 'Hades II'), 'C:\\Games\\Ember Tide\\tide.exe': 1 });
  const env = new Proxy(pc.env, {
    get(target, name: string) {
      if (name === 'LOCALAPPDATA') throw new Error('the environment is broken');
      return target[name];
    },
  });
  let drivesAsked = 0;
  pc.script(tool => {
    if (tool === 'wmic') drivesAsked++;
    return undefined;
  });
  const { games, errors, diagnostics } = await scanLauncherGames({ ...pc, env });
  assert.deepEqual(
    games.map(({ name }) => name),
    ['Hades II', 'Ember Tide'],
  );
  const failed = ['epic', 'ubisoft-folder', 'battlenet'];
  assert.deepEqual(
    errors,
    failed.map(source => `${source}: the environment is broken`),
  );
  assert.equal(diagnostics.battleNet, null);
  assert.equal(drivesAsked, 1);
});

test('drives that cannot be listed are told: the games on them may still be there', async t => {
  const pc = freshPc(t);
  lay(pc, { 'D:\\XboxGames\\Ember Tide\\MicrosoftGame.config': 1, 'D:\\XboxGames\\Ember Tide\\tide.exe': 1 });
  assert.deepEqual((await scanLauncherGames(pc)).errors, []);
  pc.script(tool => (['wmic', 'powershell'].includes(tool) ? { hangs: true } : undefined));
  const { games, errors } = await scanLauncherGames(pc);
  assert.deepEqual([games, errors], [[], ['xbox: Could not list drives.', 'games-folders: Could not list drives.']]);
});

test('Steam is found wherever it is installed, also by a slow PC', async t => {
  const pc = freshPc(t);
  lay(pc, {
    'D:\\Launchers\\Steam\\steamapps\\libraryfolders.vdf': '"libraryfolders"{"1"{"path" "C:\\\\SteamLibrary"}}',
    'D:\\Launchers\\Steam\\steamapps\\appmanifest_70.acf': manifest(70, 'Ember Tide'),
    'C:\\SteamLibrary\\steamapps\\appmanifest_80.acf': manifest(80, 'Paper Moons'),
  });
  const key = 'HKEY_CURRENT_USER\\Software\\Valve\\Steam';
  const stdout = `\r\n${key}\r\n    SteamPath    REG_SZ    d:/launchers/steam\r\n\r\n`;
  pc.script((tool, args) =>
    tool === 'reg'
      ? { stdout: args[1]?.startsWith('HKCU\\Software\\Valve') ? stdout : '', takesMs: 10_000 }
      : undefined,
  );
  const { games, errors } = await scanLauncherGames(pc);
  assert.deepEqual(
    games.map(({ name }) => name),
    ['Ember Tide', 'Paper Moons'],
  );
  assert.deepEqual(errors, []);
});

test('a registry that does not answer is told, and a missing key is not', async t => {
  const pc = freshPc(t);
  lay(pc, { [`${STEAM}\\appmanifest_70.acf`]: manifest(70, 'Hades II'), 'C:\\GOG\\Ember Tide\\tide.exe': 1 });
  pc.registry.set(`${GOG}\\1`, { path: 'C:\\GOG\\Ember Tide', exe: 'tide.exe' });
  const scan = async () => {
    const { games, errors } = await scanLauncherGames(pc);
    return { games: games.map(({ name }) => name), errors: [...new Set(errors)] };
  };
  assert.deepEqual(await scan(), { games: ['Hades II', 'Ember Tide'], errors: [] });

  const denied = { code: 1, stderr: 'ERROR: Access is denied.\r\n' };
  pc.script((tool, args) => (tool === 'reg' && args[1]?.includes('Ubisoft\\Launcher') ? denied : undefined));
  assert.deepEqual(await scan(), { games: ['Hades II', 'Ember Tide'], errors: [] }, 'there is no such key');
  pc.registry.set('HKLM\\SOFTWARE\\Ubisoft\\Launcher\\Installs\\5', { InstallDir: 'D:/Moons/' });
  const refused = 'registry: ERROR: Access is denied.';
  assert.deepEqual(await scan(), { games: ['Hades II', 'Ember Tide'], errors: [refused] });

  const failures = {
    'reg.exe did not answer in time.': { stdout: 'HKEY_LOCAL_MACHINE\\SOFTWARE\\Half\r\n', hangs: true },
    'reg.exe was not found.': { missing: true },
    'ERROR: Access is denied.': denied,
  };
  for (const [reason, answer] of Object.entries(failures)) {
    pc.script(tool => (tool === 'reg' ? answer : undefined));
    assert.deepEqual(await scan(), { games: [], errors: [`steam: ${reason}`, `registry: ${reason}`] });
  }
  lay(pc, { 'C:\\Program Files (x86)\\Steam\\steam.exe': 1 });
  assert.deepEqual(await scan(), { games: ['Hades II'], errors: [refused] }, 'Steam lies where it usually does');
});
