import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installBattleNetGames } from '../../../platform/standin/pc/install/games.ts';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { battleNetPath, extractPrintableStrings, scanBattleNet } from './battlenet.ts';

const AGENT = 'C:\\ProgramData\\Battle.net\\Agent';
const OWN_AGENT = 'C:\\Users\\Player\\AppData\\Local\\Battle.net\\Agent';
const OVERWATCH = 'C:\\Games\\Overwatch';

test('printable runs keep their place in the file', () => {
  const bytes = Buffer.from([0, 0x73, 0x32, 0xe9, 0x41, 0, 0x77, 0x6f, 0x77, 0x7f]);
  assert.deepEqual(extractPrintableStrings(bytes), [
    { s: 's2', off: 1 },
    { s: 'wow', off: 6 },
  ]);
});

test('a path is found inside the text around it', () => {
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
  lay(pc, {
    [`${OVERWATCH}\\Overwatch.exe`]: 1,
    [`${retail}\\_retail_\\Wow.exe`]: 1,
    [`${AGENT}\\data\\Overwatch.exe`]: 1,
    'C:\\Games\\Battle.net\\Overwatch\\Overwatch.exe': 1,
    'C:\\Empty\\': 0,
  });
  const far = (bytes: number) => '\0'.repeat(bytes);
  const cases: [database: string, games: string[], failures: string[]][] = [
    [`ow\0\x12$${OVERWATCH}\x1a`, ['Overwatch 2'], []],
    [`wow_enus\0${retail}xyz\0`, ['World of Warcraft'], []],
    [`wow\0${retail}wxyz`, [], ['wow no-dir']],
    [`wowx\0${retail}`, [], []],
    ['ow\0C:\\Empty\0D:\\Gone', [], ['ow no-dir']],
    ['ow\0D:\\Gone\0C:\\Empty', [], ['ow no-exe']],
    [`ow\0${AGENT}\\data\0C:\\Games\\Battle.net\\Overwatch`, [], ['ow no-path']],
    [`ow\0s1\0${OVERWATCH}`, [], ['s1 no-exe', 'ow no-path']],
    [`ow\0ow_dede\0D:\\Gone\0${OVERWATCH}\0s1\0ow`, ['Overwatch 2'], ['s1 no-path']],
    [`ow${far(131_070)}${OVERWATCH}`, ['Overwatch 2'], []],
    [`ow${far(131_071)}${OVERWATCH}`, [], ['ow no-path']],
    ['agent\0battle.net', [], []],
  ];
  for (const [database, games, failures] of cases) {
    lay(pc, { [`${AGENT}\\product.db`]: database });
    const found = scanBattleNet(pc);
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
  lay(pc, { [`${OVERWATCH}\\Overwatch.exe`]: 1, 'D:\\Été\\cod.exe': 1, [`${AGENT}\\product.db`]: 0 });
  const nothing = scanBattleNet(pc).diagnostics;
  assert.deepEqual([nothing.dbFound, nothing.aggFound, nothing.codesSeen], [false, false, []]);
  assert.deepEqual([nothing.dbPath, nothing.aggPath], [`${AGENT}\\product.db`, `${AGENT}\\aggregate.json`]);

  lay(pc, {
    [`${OWN_AGENT}\\product.db`]: `ow\0${OVERWATCH}`,
    [`${OWN_AGENT}\\aggregate.json`]: JSON.stringify({
      installed: [{ cod: { path: 7, location: 'D:\\Été' } }, { uid: 'mw', folder: 'D:\\Été' }, { ow: [OVERWATCH] }],
    }),
  });
  const { games, diagnostics } = scanBattleNet(pc);
  assert.deepEqual(
    games.map(({ name, installDir, exe }) => [name, installDir, exe]),
    [
      ['Overwatch 2', OVERWATCH, `${OVERWATCH}\\Overwatch.exe`],
      ['Call of Duty', 'D:\\Été', 'D:\\Été\\cod.exe'],
      ['Call of Duty', 'D:\\Été', 'D:\\Été\\cod.exe'],
    ],
  );
  assert.deepEqual(diagnostics.dbCandidates, [
    { path: `${AGENT}\\product.db`, found: false, bytes: 0 },
    { path: `${OWN_AGENT}\\product.db`, found: true, bytes: 21 },
  ]);
  assert.deepEqual(
    [diagnostics.dbStrings, diagnostics.aggFound, diagnostics.codesSeen],
    [2, true, ['ow', 'cod', 'mw']],
  );
});

test('games are found by the codes that the agent really writes', t => {
  const pc = freshPc(t);
  const games = [
    { code: 's1', name: 'StarCraft', exeName: 'x86_64\\StarCraft.exe' },
    { code: 'w3', name: 'Warcraft III', exeName: '_retail_\\x86_64\\Warcraft III.exe' },
    { code: 'pro', name: 'Overwatch 2', exeName: '_retail_\\Overwatch.exe' },
    { code: 'fenris', name: 'Diablo IV', exeName: 'Diablo IV.exe' },
    { code: 'hero', name: 'Heroes of the Storm', exeName: 'Heroes of the Storm.exe' },
    { code: 'osi', name: 'Diablo II: Resurrected', exeName: 'D2R.exe' },
    { code: 'osib', name: 'Diablo II: Resurrected', exeName: 'D2R.exe', folder: 'D:\\D2R Beta' },
    { code: 'odin', name: 'Call of Duty: Modern Warfare', exeName: 'ModernWarfare.exe' },
  ];
  const installed = installBattleNetGames(pc, games);
  pc.blockingFiles.remove(`${AGENT}\\aggregate.json`);
  assert.deepEqual(
    scanBattleNet(pc).games.map(({ name, exe }) => [name, exe]),
    games.map(({ name }, at) => [name, installed[at]?.exe]),
  );
});
