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
    [`${SOFTWARE}\\EA Games\\Ember Tide`, { 'Install Dir': 'D:\\EA\\Tide\\', InstallLocation: 'X:\\' }],
    [`${SOFTWARE32}\\EA Games\\Ember Tide`, { InstallLocation: 'F:\\EA\\Tide', ExePath: 'Tide.exe' }],
  ];
  for (const [key, values] of keys) pc.registry.set(key, values);
  lay(pc, { 'D:\\Ubisoft\\games\\Moons\\bin\\Moons.exe': 1, 'D:\\EA\\Tide\\Tide.exe': 1 });
  assert.deepEqual(
    (await scanRegistryLaunchers(pc)).map(({ source, name, installDir, exe }) => [source, name, installDir, exe]),
    [
      ['registry-gog', 'Ember Tide', 'C:\\GOG\\Ember Tide', 'C:\\GOG\\Ember Tide\\Tide.exe'],
      ['registry-ubisoft', 'Paper Moons', 'D:/Ubisoft/games/Moons/', 'D:\\Ubisoft\\games\\Moons\\bin\\Moons.exe'],
      ['registry-ubisoft', 'Untitled', 'D:/Ubisoft/games/Untitled/', ''],
      ['registry-ea', 'Ember Tide', 'D:\\EA\\Tide\\', 'D:\\EA\\Tide\\Tide.exe'],
    ],
  );
});

test('a game bears its title, and comes once however often it is noted', async t => {
  const pc = freshPc(t);
  const ea = (DisplayName: string, InstallLocation: string, task = 'uninstall_game') => ({
    DisplayName,
    InstallLocation,
    UninstallString: `"C:\\Program Files\\Common Files\\EAInstaller\\x\\Cleanup.exe" ${task} -autologging`,
  });
  const keys: [key: string, values: Record<string, string>][] = [
    [`${SOFTWARE32}\\GOG.com\\Games\\1`, { path: 'C:\\GOG\\ET 1 Complete', gameName: 'Ember Tide' }],
    [`${SOFTWARE32}\\GOG.com\\Games\\2`, { PATH: 'C:\\GOG\\ET 1 Complete', GAMENAME: 'Ember Tide: Gold Edition' }],
    [`${SOFTWARE32}\\GOG.com\\Games\\3`, { path: 'D:\\GOG\\Moved away', gameName: 'Mossgiant' }],
    [`${SOFTWARE}\\GOG.com\\Games\\3`, { path: 'D:\\GOG\\Moss', gameName: 'Mossgiant' }],
    [`${UNINSTALL}\\{1}`, ea('Tin Halberd 2', '"D:\\EA\\TH2"')],
    [`${UNINSTALL}\\{2}`, ea('Salt Reach', 'D:\\EA\\Moved away\\')],
    [`${UNINSTALL}\\{3}`, ea('A tool', 'D:\\EA\\Tool\\', 'uninstall_tool')],
    [`${UNINSTALL}\\{4}`, { DisplayName: 'Another tool', InstallLocation: 'D:\\Tool' }],
    [`${SOFTWARE}\\EA Games\\TH2`, { 'Install Dir': 'D:\\EA\\TH2\\' }],
    [`${SOFTWARE}\\EA Games\\Salt Reach`, { 'Install Dir': 'D:\\More\\Salt Reach\\' }],
    [`${SOFTWARE}\\EA Games\\LR`, { 'Install Dir': 'D:\\EA\\LR\\', DisplayName: 'Lantern Row' }],
  ];
  for (const [key, values] of keys) pc.registry.set(key, values);
  const programs = [
    'D:\\EA\\TH2\\th2.exe',
    'D:\\More\\Salt Reach\\salt.exe',
    'D:\\EA\\LR\\lr.exe',
    'D:\\GOG\\Moss\\moss.exe',
  ];
  lay(pc, Object.fromEntries(programs.map(path => [path, 1])));
  assert.deepEqual(
    (await scanRegistryLaunchers(pc)).map(({ launcher, name, installDir }) => [launcher, name, installDir]),
    [
      ['gog', 'Ember Tide', 'C:\\GOG\\ET 1 Complete'],
      ['gog', 'Mossgiant', 'D:\\GOG\\Moss'],
      ['ea', 'Tin Halberd 2', 'D:\\EA\\TH2'],
      ['ea', 'Lantern Row', 'D:\\EA\\LR\\'],
      ['ea', 'Salt Reach', 'D:\\More\\Salt Reach\\'],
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

test('a game is started as its launcher does it', async t => {
  const pc = freshPc(t);
  const dosbox = 'D:\\GOG\\Tide\\DOSBOX\\dosbox.exe';
  const told = { path: 'D:\\GOG\\Tide', exe: dosbox, launchParam: '-conf "..\\tide.conf"' };
  const launch = { exe: dosbox, args: told.launchParam };
  const cases: [key: string, values: Record<string, string>, launch: object | undefined][] = [
    [
      'GOG.com\\Games\\1',
      { ...told, workingDir: 'D:\\GOG\\Tide\\DOSBOX' },
      { ...launch, cwd: 'D:\\GOG\\Tide\\DOSBOX' },
    ],
    ['GOG.com\\Games\\1', told, { ...launch, cwd: undefined }],
    ['GOG.com\\Games\\1', { ...told, launchParam: '' }, undefined],
    [
      'GOG.com\\Games\\1',
      { PATH: told.path, EXE: dosbox, WORKINGDIR: told.path, LAUNCHPARAM: '' },
      { exe: dosbox, args: '', cwd: told.path },
    ],
    ['Ubisoft\\Launcher\\Installs\\635', { InstallDir: 'D:/Ubisoft/Moons/' }, { url: 'uplay://launch/635/0' }],
    ['EA Games\\Tide', { 'Install Dir': 'D:\\EA\\Tide\\' }, undefined],
  ];
  lay(pc, { [dosbox]: 1 });
  for (const [key, values, expected] of cases) {
    pc.registry.set(`${SOFTWARE}\\${key}`, values);
    const [game] = await scanRegistryLaunchers(pc);
    assert.deepEqual(game?.launch, expected, JSON.stringify(values));
    pc.registry.remove(`${SOFTWARE}\\${key}`);
  }
});

test("EA's game bears its English title, where its installer tells it, and is left out once it is removed", async t => {
  const pc = freshPc(t);
  const folder = 'D:\\EA\\Gezeiten';
  pc.registry.set(`${SOFTWARE}\\EA Games\\Gezeiten`, { 'Install Dir': `${folder}\\`, DisplayName: 'Gezeiten & Salz' });
  const german = '<gameTitle locale="de_DE">Gezeiten &amp; Salz</gameTitle>';
  const cases: [titles: string | Buffer, name: string][] = [
    [`${german}\n<gameTitle locale="en_US">Tide™ &amp; Salt&#39;s End</gameTitle>`, "Tide & Salt's End"],
    [`<gameTitle locale="en_GB">\n Tide </gameTitle>${german}`, 'Tide'],
    [Buffer.from(`\ufeff${german}<gameTitle locale="en_US">Tide: Élan</gameTitle>`, 'utf16le'), 'Tide: Élan'],
    [Buffer.from(`\ufeff<gameTitle locale="en_US">Tide</gameTitle>`), 'Tide'],
    [`${german}<gameTitle locale="en_US"></gameTitle>`, 'Gezeiten & Salz'],
    [german, 'Gezeiten & Salz'],
    ['', 'Gezeiten & Salz'],
  ];
  lay(pc, { [`${folder}\\tide.exe`]: 1, [`${folder}\\__Installer\\Cleanup.exe`]: 1 });
  for (const [titles, name] of cases) {
    lay(pc, { [`${folder}\\__Installer\\installerdata.xml`]: titles });
    const [game] = await scanRegistryLaunchers(pc);
    assert.deepEqual([game?.name, game?.localName], [name, 'Gezeiten & Salz'], String(titles));
  }
  pc.blockingFiles.remove(`${folder}\\tide.exe`);
  assert.deepEqual(await scanRegistryLaunchers(pc), []);
});

test("EA's game is started by the program whose icon it shows, else by the one in the installer's list", async t => {
  const pc = freshPc(t);
  const folder = 'D:\\EA\\Tide';
  const launcher = (file: string, trial: string) =>
    `<launcher uid="1"><filePath>[HKEY_LOCAL_MACHINE\\SOFTWARE\\EA Games\\Tide\\Install Dir]${file}</filePath>${trial}</launcher>`;
  const trials = launcher('TideTrial.exe', '<trial>1</trial>') + launcher('TideTrial.exe', '<trial> true </trial>');
  const cases: [list: string, exe: string][] = [
    [`${trials}\n${launcher('Sea\\Win64\\Wave.exe', '<trial>0</trial>')}`, 'Sea\\Win64\\Wave.exe'],
    [launcher('Gone.exe', '') + launcher('Sea\\Win64\\Wave.exe', ''), 'Sea\\Win64\\Wave.exe'],
    [trials, 'Tide.exe'],
    [trials + launcher('EAAntiCheat.GameServiceLauncher.exe', '<trial>0</trial>'), 'Tide.exe'],
    ['', 'Tide.exe'],
  ];
  pc.registry.set(`${SOFTWARE}\\EA Games\\Tide`, { 'Install Dir': `${folder}\\` });
  lay(pc, { [`${folder}\\Sea\\Win64\\Wave.exe`]: 1, [`${folder}\\Tide.exe`]: 1, [`${folder}\\TideTrial.exe`]: 9 });
  lay(pc, { [`${folder}\\EAAntiCheat.GameServiceLauncher.exe`]: 99 });
  for (const [list, exe] of cases) {
    lay(pc, { [`${folder}\\__Installer\\installerdata.xml`]: `<DiPManifest><runtime>${list}</runtime></DiPManifest>` });
    const [game] = await scanRegistryLaunchers(pc);
    assert.equal(game?.exe, `${folder}\\${exe}`, list);
  }

  const list = `<runtime>${launcher('Tide.exe', '')}</runtime>`;
  lay(pc, { [`${folder}\\__Installer\\installerdata.xml`]: list });
  const icons = {
    '"X\\Sea\\Win64\\Wave.exe"': 'Sea\\Win64\\Wave.exe',
    'X\\Gone.exe,0': 'Tide.exe',
    'X\\tide.ico': 'Tide.exe',
  };
  for (const [icon, exe] of Object.entries(icons)) {
    pc.registry.set(`${UNINSTALL}\\{1}`, {
      DisplayName: 'Tide',
      DisplayIcon: icon.replace('X', folder),
      InstallLocation: folder,
      UninstallString: 'C:\\EAInstaller\\Tide\\Cleanup.exe uninstall_game',
    });
    const [game] = await scanRegistryLaunchers(pc);
    assert.equal(game?.exe, `${folder}\\${exe}`, icon);
  }
});
