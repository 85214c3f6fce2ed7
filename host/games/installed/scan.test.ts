import assert from 'node:assert/strict';
import { test } from 'node:test';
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
    'C:\\ProgramData\\Riot Games\\RiotClientInstalls.json': '{"v": {"path": "C:\\\\Games\\\\Riot Games\\\\VALORANT"}}',
    'C:\\Games\\Riot Games\\VALORANT\\VALORANT.exe': 1,
    'C:\\Games\\Hades II\\hades.exe': 1,
    'C:\\Games\\Ember Tide\\tide.exe': 1,
    'D:\\Games\\Ember Tide\\tide.exe': 1,
    'D:\\Games\\Paper Moons\\moons.exe': 1,
    'C:\\GOG\\Lantern Row\\row.exe': 1,
  });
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
  assert.deepEqual(errors, ['ubisoft-folder: the environment is broken', 'battlenet: the environment is broken']);
  assert.equal(diagnostics.battleNet, null);
  assert.equal(drivesAsked, 1);
});
