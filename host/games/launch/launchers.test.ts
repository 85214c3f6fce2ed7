import assert from 'node:assert/strict';
import { test } from 'node:test';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { detectLaunchers } from './launchers.ts';

const UNINSTALL = 'SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall';

test('a launcher is where the registry says, else at its usual place', async t => {
  const pc = freshPc(t);
  const registered: [hive: string, name: string, folder: string][] = [
    ['HKLM', 'Steam', '"D:\\Steam"'],
    ['HKLM', 'GOG Galaxy', 'D:\\Galaxy'],
    ['HKLM', 'Twitch Studio', 'D:\\Twitch'],
    ['HKLM', 'The Witcher 3', 'D:\\Witcher'],
    ['HKLM', 'EA app', ''],
    ['HKCU', 'Electronic Arts tools', 'D:\\EA'],
    ['HKLM', 'Rockstar Games Launcher', ''],
    // Where games lie too, next to the launcher's own folder.
    ['HKLM', 'Epic Games Launcher', 'D:\\Epic Games\\'],
    ['HKLM', 'Battle.net Beta Notes', 'D:\\Notes'],
    ['HKCU', 'Riot Client ', 'C:/Riot Games/Riot Client'],
  ];
  for (const [hive, name, folder] of registered)
    pc.registry.set(`${hive}\\${UNINSTALL}\\${name}`, { DisplayName: ` ${name} `, InstallLocation: folder });
  pc.registry.set(`HKLM\\${UNINSTALL}\\Steam App 70`, { DisplayName: 'Itch Hunt', InstallLocation: 'D:\\Itch Hunt' });
  lay(pc, {
    'D:\\Steam\\steam.exe': 1,
    'D:\\Witcher\\itch.exe': 1,
    'D:\\Itch Hunt\\hunt.exe': 1,
    'D:\\Galaxy\\': 0,
    'D:\\EA\\bin\\tools.exe': 1,
    'D:\\Epic Games\\Epicentre\\Epic.exe': 9,
    'D:\\Epic Games\\Launcher\\Portal\\Binaries\\Win64\\EpicGamesLauncher.exe': 1,
    'C:\\Program Files\\Epic Games\\Launcher\\Portal\\Binaries\\Win32\\EpicGamesLauncher.exe': 1,
    'D:\\Notes\\Battle.net.Notes.exe': 1,
    'C:\\Program Files (x86)\\Battle.net\\Battle.net.exe': 1,
    'C:\\Ubisoft\\Ubisoft Game Launcher\\UbisoftConnect.exe': 1,
    'C:\\Program Files\\Ubisoft\\Ubisoft Game Launcher\\UbisoftConnect.exe': 1,
    'C:\\Riot Games\\Riot Client\\RiotClientElectron\\Riot Client.exe': 9,
    'C:\\Riot Games\\Riot Client\\RiotClientServices.exe': 1,
    'C:\\Program Files (x86)\\Rockstar Games\\Launcher\\Launcher.exe': 1,
  });
  pc.script((tool, args) =>
    tool === 'powershell' && args.join().includes('Microsoft.GamingApp')
      ? { stdout: 'Microsoft.GamingApp_8\r\n' }
      : undefined,
  );
  const launchers = await detectLaunchers(pc);
  assert.equal(launchers.length, 12);
  assert.deepEqual(
    launchers
      .filter(({ installed }) => installed)
      .map(({ id, exe, installDir }) => [id, installDir, exe.slice(installDir.length)]),
    [
      ['steam', 'D:\\Steam', '\\steam.exe'],
      ['gog', 'D:\\Galaxy', ''],
      ['epic', 'D:\\Epic Games\\Launcher\\Portal\\Binaries\\Win64', '\\EpicGamesLauncher.exe'],
      ['ea', 'D:\\EA', '\\bin\\tools.exe'],
      ['xbox', '', ''],
      ['battlenet', 'C:\\Program Files (x86)\\Battle.net', '\\Battle.net.exe'],
      ['ubisoft', 'C:\\Program Files\\Ubisoft\\Ubisoft Game Launcher', '\\UbisoftConnect.exe'],
      ['rockstar', 'C:\\Program Files (x86)\\Rockstar Games\\Launcher', '\\Launcher.exe'],
      ['riot', 'C:\\Riot Games\\Riot Client', '\\RiotClientServices.exe'],
    ],
  );
});

test('a Steam that was never installed here is where it says itself', async t => {
  const pc = freshPc(t);
  pc.registry.set('HKCU\\Software\\Valve\\Steam', { SteamPath: 'd:/portable/steam' });
  const steam = async () => (await detectLaunchers(pc)).find(({ id }) => id === 'steam');
  assert.equal((await steam())?.installed, false, 'it was there once');
  lay(pc, { 'D:\\Portable\\Steam\\steam.exe': 1 });
  assert.equal((await steam())?.exe, 'd:\\portable\\steam\\steam.exe');
});

test('with nothing installed, all twelve still answer', async t => {
  const pc = freshPc(t);
  pc.script(tool => (tool === 'powershell' ? { stdout: 'half', hangs: true } : undefined));
  for (const machine of [pc, { ...pc, os: 'other' as const }]) {
    const launchers = await detectLaunchers(machine);
    assert.deepEqual([launchers.length, launchers.filter(({ installed }) => installed)], [12, []]);
  }
});
