import assert from 'node:assert/strict';
import { test } from 'node:test';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { parseAppManifest, parseLibraryFolders, parseLoginUsers, scanSteam, steamInstalledGames } from './steam.ts';
import { parseVdf } from './vdf.ts';

const manifest = (appid: number, name: string, more = '') =>
  `"AppState"\n{\n\t"appid"\t\t"${appid}"\n\t"name"\t\t"${name}"\n${more}}\n`;

test('VDF gives its quoted texts and blocks, and what is left of a damaged file', () => {
  const cases: [text: string, expected: object][] = [
    ['', {}],
    ['"a" "1" // "b" "2"\n"c" { "d" "say \\"hi\\" C:\\\\Games" }', { a: '1', c: { d: 'say "hi" C:\\Games' } }],
    ['"a" { "2" "x" "1" "y" "z" "first" "z" "last" }', { a: { 1: 'y', 2: 'x', z: 'last' } }],
    ['plain "a" [$WIN32] "1" / "b" bare }  "lost" "1"', { a: '1', b: '}', lost: '1' }],
    ['"a" "1" } "after" "the end"', { a: '1' }],
    ['"a" { "b" { "c" "cut', { a: { b: { c: 'cut' } } }],
    ['"key without value"', {}],
    ['{ "__proto__" { "x" "1" }', { ['__proto__']: { x: '1' } }],
  ];
  for (const [text, expected] of cases) assert.equal(JSON.stringify(parseVdf(text)), JSON.stringify(expected), text);
});

test('a library list names its folders in the current and the older form', () => {
  const current = '"libraryfolders"{"1"{"path" "D:\\\\Steam"}"0"{"path" "C:\\\\Steam" "apps"{"70" "1"}}"2"{}}';
  assert.deepEqual(parseLibraryFolders(current), ['C:\\Steam', 'D:\\Steam']);
  assert.deepEqual(parseLibraryFolders('"LibraryFolders"{"1" "E:\\\\Library"}'), ['E:\\Library']);
  assert.deepEqual(parseLibraryFolders(null), []);
});

test('a manifest counts when it says the app is fully installed', () => {
  const cases: [text: string, installed: boolean][] = [
    [manifest(70, 'Ember Tide'), true],
    [manifest(70, 'Ember Tide', '"StateFlags" "0"'), true],
    [manifest(70, 'Ember Tide', '"StateFlags" "4"'), true],
    [manifest(70, 'Ember Tide', '"StateFlags" "6"'), true],
    [manifest(70, 'Ember Tide', '"StateFlags" "1026"'), false],
    [manifest(70, 'Ember Tide', '"StateFlags" "2"'), false],
    [manifest(228980, 'Steamworks Common Redistributables'), false],
    [manifest(250820, 'SteamVR'), false],
    [manifest(0, 'No app'), false],
    [manifest(70, ''), false],
    ['"appstate" { "appid" "70" "name" "Ember Tide" }', false],
  ];
  for (const [text, installed] of cases) assert.equal(parseAppManifest(text) !== null, installed, text);
});

test('the last user is found without reading any name', () => {
  const users = (entries: string) => `"users"{${entries}}`;
  const [old, recent] = ['76561197960287930', '76561197960287931'];
  const cases: [text: string, id: string][] = [
    [users(`"${old}"{"Timestamp" "9"}"${recent}"{"MostRecent" "1" "Timestamp" "5"}`), recent],
    [users(`"${recent}"{"mostrecent" "1" "Timestamp" "5"}"${old}"{"Timestamp" "9"}`), recent],
    [users(`"${old}"{"Timestamp" "9"}"${recent}"{"Timestamp" "10"}`), recent],
    [users(`"${old}"{"timestamp" "9"}"${recent}"{"Timestamp" "9"}`), old],
    [users('"22202"{"AccountName" "sam" "PersonaName" "Sam"}'), old],
    [users('"sam"{"MostRecent" "1"}"123456789012"{}'), ''],
    ['', ''],
  ];
  for (const [text, id] of cases) assert.equal(parseLoginUsers(text), id, text);
});

test('Steam games come from every library, installed apps once each', t => {
  const pc = freshPc(t);
  const [first, second] = ['C:\\Program Files (x86)\\Steam', 'D:\\SteamLibrary'];
  const list = `"libraryfolders"{"0"{"path" "${first.toLowerCase().replaceAll('\\', '\\\\')}"}"1"{"path" "D:\\\\SteamLibrary"}}`;
  lay(pc, {
    [`${first}\\steamapps\\libraryfolders.vdf`]: list,
    [`${first}\\steamapps\\appmanifest_70.acf`]: manifest(70, 'Ember Tide™', '"installdir" "Ember Tide"'),
    [`${first}\\steamapps\\appmanifest_90.ACF`]: manifest(90, 'Paper Moons'),
    [`${first}\\steamapps\\appmanifest_91.acf.bak`]: manifest(91, 'Left over'),
    [`${first}\\steamapps\\common\\Ember Tide\\tide.exe`]: 1,
    [`${second}\\steamapps\\appmanifest_70.acf`]: manifest(70, 'Ember Tide copy', '"installdir" "Tide"'),
  });
  const record = { launcher: 'steam', exe: '', source: 'steam-manifest' };
  assert.deepEqual(scanSteam(pc), [
    { ...record, name: 'Ember Tide™', appid: 70, installDir: `${first}\\steamapps\\common\\Ember Tide` },
    { ...record, name: 'Paper Moons', appid: 90, installDir: `${first}\\steamapps` },
    { ...record, name: 'Ember Tide copy', appid: 70, installDir: `${second}\\steamapps\\common\\Tide` },
  ]);
  assert.deepEqual(steamInstalledGames(pc), [
    { name: 'Ember Tide™', appid: 70, installDir: `${first}\\steamapps\\common\\Ember Tide` },
    { name: 'Paper Moons', appid: 90, installDir: `${first}\\steamapps` },
  ]);
  assert.deepEqual(steamInstalledGames(pc, ['', 'C:\\Nowhere']), []);

  pc.blockingFiles.remove(`${first}\\steamapps\\common\\Ember Tide`);
  lay(pc, { [`${second}\\steamapps\\common\\Tide\\tide.exe`]: 1 });
  const copied = steamInstalledGames(pc).find(({ appid }) => appid === 70);
  assert.equal(copied?.installDir, `${second}\\steamapps\\common\\Tide`, 'the first library has only its record left');
});

test('a soundtrack is no game, and neither is what Steam has not named', t => {
  const pc = freshPc(t);
  const steamApps = 'C:\\Program Files (x86)\\Steam\\steamapps';
  lay(pc, {
    [`${steamApps}\\appmanifest_70.acf`]: manifest(70, 'Ember Tide', '"installdir" "Ember Tide"'),
    [`${steamApps}\\appmanifest_71.acf`]: manifest(71, 'Ember Tide Soundtrack', '"installdir" "Tide Music"'),
    [`${steamApps}\\appmanifest_72.acf`]: manifest(72, 'appid_72', '"installdir" "tidepaper"'),
    [`${steamApps}\\common\\Ember Tide\\tide.exe`]: 1,
    // The game's own music may lie there under the game's name.
    [`${steamApps}\\music\\Ember Tide\\01.mp3`]: 1,
    [`${steamApps}\\music\\Tide Music\\01.mp3`]: 1,
  });
  assert.deepEqual(
    scanSteam(pc).map(({ name }) => name),
    ['Ember Tide'],
  );
  assert.deepEqual(
    steamInstalledGames(pc).map(({ appid, name }) => [appid, name]),
    [
      [70, 'Ember Tide'],
      [72, ''],
    ],
  );
});
