import assert from 'node:assert/strict';
import { test } from 'node:test';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { scanUbisoftGamesFolder, ubisoftGamesFolderFromSettings } from './ubisoft.ts';

test('the settings name the games folder, quoted or not', () => {
  const cases: [settings: string | null, folder: string][] = [
    ["misc:\n  game_installation_path: 'D:\\Ubisoft Games'\r\n  other: 1", 'D:\\Ubisoft Games'],
    ['Game_Installation_Path : D:\\Ubisoft Games  \r\nother: 1', 'D:\\Ubisoft Games'],
    ['game_installation_path:\n    "D:/Ubisoft"  ', 'D:/Ubisoft'],
    ["game_installation_path: D:\\Sam's\ngame_installation_path: E:\\Games", 'E:\\Games'],
    [`game_installation_path:${' '.repeat(200_000)}'`, ''],
    ['game_installation_path:', ''],
    ['other: D:\\Games', ''],
    [null, ''],
  ];
  for (const [settings, folder] of cases)
    assert.equal(ubisoftGamesFolderFromSettings(settings), folder, settings ?? '');
});

test('only what the launcher has installed there is a game', t => {
  const pc = freshPc(t);
  assert.deepEqual(scanUbisoftGamesFolder(pc), []);
  lay(pc, {
    'C:\\Users\\Player\\AppData\\Local\\Ubisoft Game Launcher\\settings.yaml': 'game_installation_path: D:\\Ubi',
    'D:\\Ubi\\Paper Moons™\\bin\\Moons.exe': 1,
    'D:\\Ubi\\Paper Moons™\\uplay_install.state': 1,
    'D:\\Ubi\\Only data\\uplay_install.state': 1,
    'D:\\Ubi\\Steam\\steam.exe': 1,
    'D:\\Ubi\\loose.exe': 1,
  });
  assert.deepEqual(scanUbisoftGamesFolder(pc), [
    {
      launcher: 'ubisoft',
      name: 'Paper Moons',
      appid: null,
      installDir: 'D:\\Ubi\\Paper Moons™',
      exe: 'D:\\Ubi\\Paper Moons™\\bin\\Moons.exe',
      source: 'ubisoft-games-folder',
    },
  ]);
});
