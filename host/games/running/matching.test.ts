import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { RunningApp } from '../../../bridge/games.ts';
import { normWinPath } from '../../../common/paths.ts';
import { familyNames, familyRoot, familyRoots, isVersionSegment, matchWinProcs } from './matching.ts';

interface Library {
  exes?: string[];
  dirs?: string[];
  apps?: RunningApp[];
}

/** The matches of made-up processes; one without a backslash has an unreadable path. */
const matches = (processes: string[], { exes = [], dirs = [], apps = [] }: Library) =>
  matchWinProcs(
    processes.map((program, index) => ({
      pid: index + 1,
      path: program.includes('\\') ? program : '',
      name: program.split('\\').at(-1) ?? '',
    })),
    new Set(exes.map(normWinPath)),
    dirs.map(normWinPath),
    apps,
  ).map(({ pid, kind, key }) => `${pid} ${kind} ${key}`);

const DISCORD = {
  exe: 'C:\\Users\\Ana\\AppData\\Local\\Discord\\Update.exe',
  dir: 'C:\\Users\\Ana\\AppData\\Local\\Discord\\app-1.0.9012',
  title: 'Discord',
};
const DISCORD_KEY = normWinPath(DISCORD.exe);

test('a game is known by its executable, then by its folder', () => {
  const library = {
    exes: ['D:/Shelf/Orbit/Orbit.exe', 'D:\\Other\\Tide.exe'],
    dirs: ['D:\\Shelf\\Orbit\\', 'C:\\Ember'],
  };
  const processes = [
    'D:\\shelf\\orbit\\ORBIT.EXE',
    'D:\\Shelf\\Orbit\\bin\\server.exe',
    'C:\\EmberTide\\x.exe',
    'C:\\Ember\\x.exe',
    'Tide.exe',
    'C:\\Elsewhere\\Tide.exe',
  ];
  assert.deepEqual(matches(processes, library), [
    '1 exe d:\\shelf\\orbit\\orbit.exe',
    '2 dir d:\\shelf\\orbit',
    '4 dir c:\\ember',
    '5 name d:\\other\\tide.exe',
  ]);
});

test('a folder of many games or apps says nothing about what runs in it', () => {
  const cases: [exe: string, dir: string, neighbour: string][] = [
    ['D:\\Games\\Loose.exe', 'D:\\Games', 'D:\\Games\\Steam\\steam.exe'],
    ['C:\\Users\\Ana\\Downloads\\Loose.exe', 'C:\\Users\\Ana\\Downloads', 'C:\\Users\\Ana\\Downloads\\setup.exe'],
    ['D:\\Loose.exe', 'D:\\', 'D:\\Orbit\\Orbit.exe'],
  ];
  for (const [exe, dir, neighbour] of cases)
    assert.deepEqual(matches([neighbour, exe], { exes: [exe], dirs: [dir] }), [`2 exe ${normWinPath(exe)}`], dir);

  // It may have any name: then a launcher that runs there tells, or the other games in it.
  const shelf = ['D:\\Spiele\\Steam\\steam.exe', 'D:\\Spiele\\Steam\\bin\\steamwebhelper.exe'];
  assert.deepEqual(matches(shelf, { dirs: ['D:\\Spiele'] }), []);
  const neighbours = ['D:\\Spiele\\Chatter\\Chatter.exe', 'D:\\Spiele\\Orbit\\bin\\server.exe'];
  const dirs = ['D:\\Spiele', 'D:\\Spiele\\Orbit'];
  for (const sent of [dirs, dirs.toReversed()]) {
    assert.deepEqual(matches(neighbours, { dirs: sent }), ['2 dir d:\\spiele\\orbit']);
  }
});

test('an app that updated itself into a new folder is still that app', () => {
  const local = 'C:\\Users\\Ana\\AppData\\Local\\Discord';
  const processes = [
    `${local}\\app-1.0.9013\\Discord.exe`,
    `${local}\\app-1.0.9013\\helper.exe`,
    'Discord.exe',
    'Update.exe',
    `${local} PTB\\app-1.0.9013\\Discord.exe`,
  ];
  const orbit = { exe: 'D:\\Orbit\\Orbit.exe', dir: '', title: 'Discord' };
  assert.deepEqual(matches(processes, { apps: [orbit, DISCORD] }), [
    `1 family ${DISCORD_KEY}`,
    '3 name d:\\orbit\\orbit.exe',
  ]);
  assert.deepEqual(matches(processes, { apps: [{ ...DISCORD, exe: '' }] }), []);

  const ubisoft = 'C:\\Ubisoft\\Ubisoft Game Launcher';
  const connect = { exe: `${ubisoft}\\UbisoftConnect.exe`, dir: ubisoft, title: 'Ubisoft Connect' };
  const running = [`${ubisoft}\\upc.exe`, `${ubisoft}\\games\\Crane\\Crane.exe`];
  assert.deepEqual(matches(running, { apps: [connect] }), [`1 family ${normWinPath(connect.exe)}`]);
});

test('a folder of many apps never stands for one of them', () => {
  const roots: [exe: string, dir: string, roots: string[]][] = [
    [DISCORD.exe, DISCORD.dir, ['c:\\users\\ana\\appdata\\local\\discord']],
    ['C:\\Program Files\\Foo\\foo.exe', 'C:\\Program Files', ['c:\\program files\\foo']],
    ['C:\\Program Files\\foo.exe', '', []],
    ['C:\\Users\\Ana\\foo.exe', '', []],
    ['C:\\Users\\Ana\\Tools\\foo.exe', 'C:\\', ['c:\\users\\ana\\tools']],
    ['C:\\foo.exe', 'C:\\Program Files\\12', ['c:\\program files\\12']],
    ['D:\\Foo\\stub.exe', 'D:\\Foo\\bin', ['d:\\foo\\bin', 'd:\\foo']],
  ];
  for (const [exe, dir, expected] of roots) {
    const paths = [normWinPath(exe), normWinPath(dir)] as const;
    assert.deepEqual(familyRoots(...paths), expected);
    assert.equal(familyRoot(...paths), expected[0] ?? '');
  }
  assert.deepEqual(familyNames('c:\\chrome\\stub.exe', 'c:\\chrome', 'Google Chrome™'), [
    'stub.exe',
    'chrome.exe',
    'googlechrome.exe',
  ]);
});

test('version folders are told from others', () => {
  const versions = ['app-1.0.9012', '1.0.9012', 'v2.3', 'APP_1.0', 'app1', '12', '1.2.3-beta', 'v2-rc1'];
  const others = ['discord', 'app', 'v', 'x64', '1.2.3-beta.4', '1.0.0_1', ''];
  assert.deepEqual([...versions, ...others].filter(isVersionSegment), versions);
});
