import assert from 'node:assert/strict';
import { test } from 'node:test';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { scanRegistryLaunchers } from './registry-launchers.ts';

const SOFTWARE = 'HKLM\\SOFTWARE';
const SOFTWARE32 = `${SOFTWARE}\\WOW6432Node`;
const UNINSTALL = `${SOFTWARE32}\\Microsoft\\Windows\\CurrentVersion\\Uninstall`;

test('GOG, Ubisoft and EA games are read from their keys, each once for its launcher', async t => {
  const pc = freshPc(t);
  const keys: [key: string, values: Record<string, string>][] = [
    [`${SOFTWARE32}\\GOG.com\\Games\\1`, { path: 'C:\\GOG\\Ember Tide', exe: 'C:\\GOG\\Ember Tide\\Tide.exe' }],
    [`${SOFTWARE32}\\GOG.com\\Games\\2`, { exe: 'C:\\GOG\\No folder\\a.exe' }],
    [`${SOFTWARE}\\GOG.com\\Games\\1`, { path: 'D:\\GOG\\ember-tide' }],
    [`${UNINSTALL}\\Uplay Install 635`, { DisplayName: ' Paper Moons ' }],
    [`${SOFTWARE32}\\Ubisoft\\Launcher\\Installs\\635`, { InstallDir: 'D:/Ubisoft/games/Moons/' }],
    [`${SOFTWARE32}\\Ubisoft\\Launcher\\Installs\\636`, { InstallDir: 'D:/Ubisoft/games/Untitled/' }],
    [`${SOFTWARE}\\EA Games\\Ember Tide`, { 'Install Dir': 'E:\\EA\\Tide\\', InstallLocation: 'X:\\' }],
    [`${SOFTWARE32}\\EA Games\\Ember Tide`, { InstallLocation: 'F:\\EA\\Tide', ExePath: 'Tide.exe' }],
  ];
  for (const [key, values] of keys) pc.registry.set(key, values);
  assert.deepEqual(
    (await scanRegistryLaunchers(pc)).map(({ source, name, installDir, exe }) => [source, name, installDir, exe]),
    [
      ['registry-gog', 'Ember Tide', 'C:\\GOG\\Ember Tide', 'C:\\GOG\\Ember Tide\\Tide.exe'],
      ['registry-ubisoft', 'Paper Moons', 'D:/Ubisoft/games/Moons/', ''],
      ['registry-ubisoft', 'Untitled', 'D:/Ubisoft/games/Untitled/', ''],
      ['registry-ea', 'Ember Tide', 'E:\\EA\\Tide\\', ''],
    ],
  );
});

test('a program below the install folder is started there, unless it lies at the top', async t => {
  const pc = freshPc(t);
  const folder = 'C:\\GOG\\Tide';
  const cases: [onDisk: string[], stored: string, exe: string][] = [
    [[], `${folder}\\bin\\Tide.exe`, `${folder}\\Tide.exe`],
    [['bin\\Tide.exe'], `${folder}\\bin\\Tide.exe`, `${folder}\\bin\\Tide.exe`],
    [['bin\\Tide.exe'], 'bin\\Tide.exe', `${folder}\\bin\\Tide.exe`],
    [['bin\\Tide.exe', 'Tide.exe'], `${folder}\\bin\\Tide.exe`, `${folder}\\Tide.exe`],
  ];
  for (const [onDisk, stored, exe] of cases) {
    lay(pc, { [`${folder}\\`]: 0, ...Object.fromEntries(onDisk.map(path => [`${folder}\\${path}`, 1])) });
    pc.registry.set(`${SOFTWARE}\\GOG.com\\Games\\1`, { path: folder, exe: stored });
    const [game] = await scanRegistryLaunchers(pc);
    assert.equal(game?.exe, exe, `${stored} with ${onDisk}`);
    pc.blockingFiles.remove(folder);
  }
});
