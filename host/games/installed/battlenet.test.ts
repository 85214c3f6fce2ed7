/*
 * Checks the Battle.net scan from its smallest steps up to whole installs. The two text helpers
 * are called directly with bytes and strings. The other tests lay databases, an aggregate file or
 * installed games on a fresh PC, run the scan and compare games, launch ways and diagnostics.
 * Results are compared in order, so the expected lists depend on the order in which the scan goes
 * through its sources and products.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installBattleNetGames } from '../../../platform/standin/pc/install/games.ts';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { battleNetPath, extractPrintableStrings, findBattleNetClient, scanBattleNet } from './battlenet.ts';

/**
 * The scan tries the agent's folder in ProgramData first and the player's own one after it.
 */
const AGENT = 'C:\\ProgramData\\Battle.net\\Agent';
const OWN_AGENT = 'C:\\Users\\Player\\AppData\\Local\\Battle.net\\Agent';
const OVERWATCH = 'C:\\Games\\Overwatch';

test('printable runs keep their place in the file', () => {
  // 0xe9 could begin a letter of several bytes, but 0x41 cannot continue one, so the run ends at
  // "s2", and the lone "A" is too short to be a run. "Été" takes five bytes from 10 to 14, and
  // with the zero after it the next run starts at 16; counted in characters it would be 14.
  const bytes = Buffer.from([0, 0x73, 0x32, 0xe9, 0x41, 0, 0x77, 0x6f, 0x77, 0x7f, ...Buffer.from('Été\0Игры')]);
  assert.deepEqual(extractPrintableStrings(bytes), [
    { s: 's2', off: 1 },
    { s: 'wow', off: 6 },
    { s: 'Été', off: 10 },
    { s: 'Игры', off: 16 },
  ]);
});

test('a path is found inside the text around it', () => {
  // The web address fails because two slashes follow its colon. Without a drive letter, at most
  // one character may stand before the first slash, so "-/srv/ow" passes and "srv/games" does not.
  // A backslash rules such a path out altogether.
  const cases: [text: string, path: string][] = [
    ['$C:\\Games\\Overwatch', OVERWATCH],
    ['C:\\Games\\Overwatch\\\\"*', OVERWATCH],
    ['\u00014C:/Games/Overwatch', 'C:/Games/Overwatch'],
    ['Games\\Overwatch', ''],
    ['https://eu.example/ow', ''],
    [`P${OVERWATCH}`, OVERWATCH],
    ['/srv/games/ow/', '/srv/games/ow'],
    ['-/srv/ow', '/srv/ow'],
    ['a/srv\\ow', ''],
    ['srv/games', ''],
  ];
  for (const [text, path] of cases) assert.equal(battleNetPath(text), path, text);
});

test('a product code and a folder with its program make a game', t => {
  const pc = freshPc(t);
  const retail = 'D:\\Games\\World of Warcraft';
  // The copy in the agent's data folder would prove Overwatch if the client's own folders were not
  // left out. D:\Battle.net\Overwatch must count all the same, as it is only a game inside a
  // folder of that name.
  lay(pc, {
    [`${OVERWATCH}\\Overwatch.exe`]: 1,
    [`${retail}\\_retail_\\Wow.exe`]: 1,
    [`${AGENT}\\data\\Overwatch.exe`]: 1,
    'C:\\Program Files (x86)\\Battle.net\\Battle.net.exe': 1,
    'D:\\Battle.net\\Overwatch\\Overwatch.exe': 1,
    'D:\\Игры für alle\\Overwatch\\Overwatch.exe': 1,
    'C:\\Empty\\': 0,
  });
  // Zero bytes are not printable, so they move the path away from its code without adding a run.
  const far = (bytes: number) => '\0'.repeat(bytes);
  // Up to three stray characters are cut from a path's end, so "xyz" is forgiven and "wxyz" is
  // not. When several paths fail, the last one gives the reason. Another whole code ends a
  // product's reach: after "pro" and "s1" the folder is tried for s1 only. "pro" takes three
  // bytes, so 131,069 zeros put the path exactly 131,072 bytes from the code, the furthest
  // allowed, and one more is too far.
  const cases: [database: string, games: string[], failures: string[]][] = [
    [`pro\0\x12$${OVERWATCH}\x1a`, ['Overwatch 2'], []],
    [`wow_enus\0${retail}xyz\0`, ['World of Warcraft'], []],
    [`wow\0${retail}wxyz`, [], ['wow no-dir']],
    [`wowx\0${retail}`, [], []],
    ['pro\0C:\\Empty\0D:\\Gone', [], ['pro no-dir']],
    ['pro\0D:\\Gone\0C:\\Empty', [], ['pro no-exe']],
    [`pro\0${AGENT}\\data\0${AGENT}\0C:\\Program Files (x86)\\Battle.net`, [], ['pro no-path']],
    [`pro\0${AGENT}\\data\0D:/Battle.net/Overwatch`, ['Overwatch 2'], []],
    ['pro\0\x1eD:/Игры für alle/Overwatch\x12', ['Overwatch 2'], []],
    [`pro\0s1\0${OVERWATCH}`, [], ['s1 no-exe', 'pro no-path']],
    [`pro\0pro_dede\0D:\\Gone\0${OVERWATCH}\0s1\0pro`, ['Overwatch 2'], ['s1 no-path']],
    [`pro${far(131_069)}${OVERWATCH}`, ['Overwatch 2'], []],
    [`pro${far(131_070)}${OVERWATCH}`, [], ['pro no-path']],
    ['agent\0battle.net', [], []],
  ];
  for (const [database, games, failures] of cases) {
    // Every case replaces the database on the same PC, so only its text differs between rounds.
    lay(pc, { [`${AGENT}\\product.db`]: database });
    const found = scanBattleNet(pc);
    // Runs of zeros shrink to one bar, or the far cases would fill the message with them.
    const label = database.replace(/\0+/g, '|');
    assert.deepEqual(
      found.games.map(({ name }) => name),
      games,
      label,
    );
    assert.deepEqual(
      found.diagnostics.failures.map(({ code, reason }) => `${code} ${reason}`),
      failures,
      label,
    );
    assert.equal(found.diagnostics.gamesFound, games.length);
  }
});

test('the second database and the aggregate file beside it help out', t => {
  const pc = freshPc(t);
  lay(pc, {
    [`${OVERWATCH}\\Overwatch.exe`]: 1,
    'D:\\Été\\cod.exe': 1,
    'D:\\Été\\ModernWarfare.exe': 1,
    [`${AGENT}\\product.db`]: 0,
  });
  // An empty database counts as none. The diagnostics then name the first place tried, and the
  // aggregate path follows from it.
  const nothing = scanBattleNet(pc).diagnostics;
  assert.deepEqual([nothing.dbFound, nothing.aggFound, nothing.codesSeen], [false, false, []]);
  assert.deepEqual([nothing.dbPath, nothing.aggPath], [`${AGENT}\\product.db`, `${AGENT}\\aggregate.json`]);

  // Three ways into the aggregate file. "auks" is a key, and its path of 7 is passed over for the
  // location. "odin" is only a value, found because a folder comes after it among the texts. "pro"
  // is already known from the database. Both Call of Duty games share one folder and are told
  // apart by their programs.
  lay(pc, {
    [`${OWN_AGENT}\\product.db`]: `pro\0${OVERWATCH}`,
    [`${OWN_AGENT}\\aggregate.json`]: JSON.stringify({
      installed: [{ auks: { path: 7, location: 'D:\\Été' } }, { uid: 'odin', folder: 'D:\\Été' }, { pro: [OVERWATCH] }],
    }),
  });
  const { games, diagnostics } = scanBattleNet(pc);
  assert.deepEqual(
    games.map(({ name, installDir, exe }) => [name, installDir, exe]),
    [
      ['Overwatch 2', OVERWATCH, `${OVERWATCH}\\Overwatch.exe`],
      ['Call of Duty', 'D:\\Été', 'D:\\Été\\cod.exe'],
      ['Call of Duty: Modern Warfare', 'D:\\Été', 'D:\\Été\\ModernWarfare.exe'],
    ],
  );
  // The 22 bytes are "pro", a zero and the 18 characters of the path.
  assert.deepEqual(diagnostics.dbCandidates, [
    { path: `${AGENT}\\product.db`, found: false, bytes: 0 },
    { path: `${OWN_AGENT}\\product.db`, found: true, bytes: 22 },
  ]);
  assert.deepEqual(
    [diagnostics.dbStrings, diagnostics.aggFound, diagnostics.codesSeen],
    [2, true, ['pro', 'auks', 'odin']],
  );
});

test('each game is found by the names that the agent gives it, and started by its client', async t => {
  const pc = freshPc(t);
  const games = [
    { code: 'wow', launchCode: 'WoW', name: 'World of Warcraft', exeName: '_retail_\\Wow.exe' },
    { code: 's1', launchCode: 'S1', name: 'StarCraft', exeName: 'x86_64\\StarCraft.exe' },
    { code: 'osi', launchCode: 'OSI', name: 'Diablo II: Resurrected', exeName: 'D2R.exe' },
    { uid: 'diablo3', code: 'd3', launchCode: 'D3', name: 'Diablo III', exeName: 'Diablo III.exe' },
    { code: 'fenris', launchCode: 'Fen', name: 'Diablo IV', exeName: 'Diablo IV.exe' },
    {
      code: 'anbs',
      launchCode: 'ANBS',
      name: 'Diablo Immortal',
      exeName: 'Engine\\Binaries\\Win64\\DiabloImmortal.exe',
    },
    { uid: 'hs_beta', code: 'hsb', launchCode: 'WTCG', name: 'Hearthstone', exeName: 'Hearthstone.exe' },
    {
      uid: 'heroes',
      code: 'hero',
      launchCode: 'Hero',
      name: 'Heroes of the Storm',
      exeName: 'Heroes of the Storm.exe',
    },
    { code: 'w3', launchCode: 'W3', name: 'Warcraft III', exeName: '_retail_\\x86_64\\Warcraft III.exe' },
    { uid: 'prometheus', code: 'pro', launchCode: 'Pro', name: 'Overwatch 2', exeName: '_retail_\\Overwatch.exe' },
    { code: 'auks', launchCode: 'AUKS', name: 'Call of Duty', exeName: '_retail_\\cod.exe' },
    { code: 'viper', launchCode: 'VIPR', name: 'Call of Duty: Black Ops 4', exeName: 'BlackOps4.exe' },
  ];
  const installed = installBattleNetGames(pc, games);
  // The client is looked for anew at each scan, so the steps below only have to change the PC.
  const scan = async () => scanBattleNet(pc, await findBattleNetClient(pc)).games;
  const ways = async () => (await scan()).map(({ name, exe, launch }) => [name, exe, launch]);
  // Without a client the last member is undefined: the game is still found, with no way to launch
  // it. The list of games has to keep the order in which the scan returns them.
  const expected = (client?: string) =>
    games.map(({ name, launchCode }, at) => [
      name,
      installed[at]?.exe,
      client && { exe: client, args: `--exec="launch ${launchCode}"` },
    ]);
  assert.deepEqual(await ways(), expected());

  // The client may lie anywhere. Its usual place needs no question.
  const usual = 'C:\\Program Files (x86)\\Battle.net\\Battle.net.exe';
  const uninstall = 'HKLM\\SOFTWARE\\WOW6432Node\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\Battle.net';
  pc.registry.set(uninstall, { InstallLocation: 'D:\\Blizzard\\Battle.net' });
  // The registry still names a folder, but no program lies in it, so there is no client.
  assert.deepEqual(await ways(), expected(), 'it was deleted by hand');
  // The order matters. First only the registry leads to the client; then the usual place wins,
  // although the other program and its registry value are still there.
  for (const client of ['D:\\Blizzard\\Battle.net\\Battle.net.exe', usual]) {
    lay(pc, { [client]: 1 });
    assert.deepEqual(await ways(), expected(client));
  }
});

test('another kind of World of Warcraft alone starts by its own program: the client only shows it', t => {
  const kinds = {
    wow_classic_era: '_classic_era_\\WowClassic.exe',
    wow_anniversary: '_anniversary_\\WowClassic.exe',
    wowf: '_forever_\\Wow.exe',
  };
  for (const [code, exeName] of Object.entries(kinds)) {
    // All three share one name, so each gets a PC of its own and is proven by its own program.
    const pc = freshPc(t);
    const [installed] = installBattleNetGames(pc, [{ code, name: 'World of Warcraft', exeName }]);
    // The client's path is handed in and not checked by the scan. A missing launch therefore comes
    // from the product, which has no launch code.
    assert.deepEqual(
      scanBattleNet(pc, 'C:\\Battle.net.exe').games.map(({ name, exe, launch }) => [name, exe, launch]),
      [['World of Warcraft', installed?.exe, undefined]],
    );
  }
});
