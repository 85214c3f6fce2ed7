import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installRiotGame } from '../../../platform/standin/pc/install/games.ts';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { scanRiotGames } from './riot.ts';

const INSTALLS = 'C:\\ProgramData\\Riot Games\\RiotClientInstalls.json';

test('installs are found at any depth of the file, without the client itself', t => {
  const pc = freshPc(t);
  const file = {
    associated: [
      { path: 'D:/Riot Games/VALORANT/', more: { path: 'D:\\Riot Games\\League', name: 'League of Legends®' } },
    ],
    client: { path: 'D:\\Riot Games\\Riot Client' },
    named: { path: 'D:\\Riot Games\\VALORANT', name: 'Riot client' },
    again: { path: 'D:\\Riot Games\\League', name: 'league-of-legends' },
    gone: { path: 'D:\\Riot Games\\Gone' },
    bare: { path: 'D:\\Riot Games\\Bare', name: '' },
    other: { path: 'D:\\Riot Games\\New', name: 7 },
    odd: [{ path: 7 }, { path: '' }, null, 'text'],
  };
  lay(pc, {
    [INSTALLS]: JSON.stringify(file),
    'D:\\Riot Games\\VALORANT\\live\\VALORANT.exe': 1,
    'D:\\Riot Games\\VALORANT\\VALORANT.exe': 99,
    'D:\\Riot Games\\League\\LeagueClient.exe': 1,
    'D:\\Riot Games\\League\\League of Legends.exe': 99,
    'D:\\Riot Games\\Riot Client\\RiotClient.exe': 1,
    'D:\\Riot Games\\Bare\\readme.txt': 1,
    'D:\\Riot Games\\New\\bin\\New.exe': 1,
  });
  assert.deepEqual(
    scanRiotGames(pc).map(({ name, installDir, exe }) => [name, installDir, exe]),
    [
      ['VALORANT', 'D:/Riot Games/VALORANT/', 'D:\\Riot Games\\VALORANT\\live\\VALORANT.exe'],
      ['League of Legends', 'D:\\Riot Games\\League', 'D:\\Riot Games\\League\\LeagueClient.exe'],
      ['New', 'D:\\Riot Games\\New', 'D:\\Riot Games\\New\\bin\\New.exe'],
    ],
  );
  lay(pc, { [INSTALLS]: '{"a": {"path":' });
  assert.deepEqual(scanRiotGames(pc), []);
});

test('the games are the folders that the client notes as its own', t => {
  const pc = freshPc(t);
  installRiotGame(pc, { name: 'VALORANT', folder: 'D:\\Riot Games\\VALORANT\\live', exeName: 'VALORANT.exe' });
  installRiotGame(pc, { name: 'League of Legends', exeName: 'LeagueClient.exe' });
  const runeterra = { name: 'Legends of Runeterra', folder: 'C:\\Riot Games\\LoR\\live', exeName: 'Game\\LoR.exe' };
  installRiotGame(pc, runeterra);
  const games = scanRiotGames(pc);
  assert.deepEqual(
    games.map(({ name, installDir, exe }) => [name, installDir, exe]),
    [
      ['VALORANT', 'D:\\Riot Games\\VALORANT', 'D:\\Riot Games\\VALORANT\\live\\VALORANT.exe'],
      ['League of Legends', 'C:\\Riot Games\\League of Legends', 'C:\\Riot Games\\League of Legends\\LeagueClient.exe'],
      ['Legends of Runeterra', 'C:\\Riot Games\\LoR', 'C:\\Riot Games\\LoR\\live\\Game\\LoR.exe'],
    ],
  );
  const shortcuts = 'C:\\ProgramData\\Microsoft\\Windows\\Start Menu\\Programs\\Riot Games';
  assert.deepEqual(games[0]?.launch, { exe: `${shortcuts}\\VALORANT.lnk` });
  assert.deepEqual(games[2]?.launch, { exe: `${shortcuts}\\Legends of Runeterra.lnk` });
  pc.blockingFiles.remove(shortcuts);
  assert.equal(scanRiotGames(pc)[0]?.launch, undefined);
});
