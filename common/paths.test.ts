/*
 * Checks the path helpers as pure text work, so none of these folders or programs has to exist.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isInFolder, normWinPath, unquotedPath, winBase, winDirname } from './paths.ts';

test('every spelling of a Windows path gives one key', () => {
  const cases: [unknown, string][] = [
    ['C:/Games/Orbit/', 'c:\\games\\orbit'],
    ['C:\\Games\\Orbit\\\\', 'c:\\games\\orbit'],
    ['D:\\', 'd:'],
    ['E:\\ÉTÉ\\Jeu.EXE', 'e:\\été\\jeu.exe'],
    ['', ''],
    [null, ''],
    [undefined, ''],
  ];
  for (const [written, same] of cases) assert.equal(normWinPath(written), same);
});

test('a copied path loses its blanks and one pair of quotes', () => {
  const path = 'C:\\Orbit\\Orbit.exe';
  for (const copied of [path, ` ${path}\n`, `"${path}"`, ` " ${path} " `]) assert.equal(unquotedPath(copied), path);
  // The quotes go only as a pair around the whole text. A lone quote is no pair, and of '"a" "b"'
  // just the outermost two are taken, which leaves the inner ones.
  assert.deepEqual(['""', '"', '"a" "b"', '"a'].map(unquotedPath), ['', '"', 'a" "b', '"a']);
});

test('a path lies in a folder however both are written, and a sibling never does', () => {
  // Both sides are compared with a closing backslash, so `orbit 2\` does not begin with `orbit\`,
  // while the folder itself counts as inside. An empty folder holds nothing, not even a network
  // path.
  const cases: [path: string, folder: string, isInside: boolean][] = [
    ['C:\\Games\\Orbit\\Orbit.exe', 'c:/games/orbit/', true],
    ['C:\\Games\\Orbit', 'C:\\Games\\Orbit\\', true],
    ['D:\\Orbit.exe', 'D:\\', true],
    ['C:\\Games\\Orbit 2\\Orbit.exe', 'C:\\Games\\Orbit', false],
    ['C:\\Games', 'C:\\Games\\Orbit', false],
    ['\\\\nas\\games\\Orbit.exe', '', false],
    ['', 'C:\\Games', false],
  ];
  for (const [path, folder, isInside] of cases)
    assert.equal(isInFolder(path, folder), isInside, `${path} in ${folder}`);
});

test('a Windows path has a last segment and a folder, whatever its slashes', () => {
  // 'C:\' loses its separator first, so 'C:' is the last segment and no folder remains around it.
  const cases: [path: string, base: string, folder: string][] = [
    ['C:\\Games\\Orbit\\Orbit.exe', 'Orbit.exe', 'C:\\Games\\Orbit'],
    ['C:/Program Files/Ubisoft/games/Ember Tide/', 'Ember Tide', 'C:/Program Files/Ubisoft/games'],
    ['C:\\Games', 'Games', 'C:'],
    ['C:\\', 'C:', ''],
    ['Game', 'Game', ''],
    ['', '', ''],
  ];
  for (const [path, base, folder] of cases) assert.deepEqual([winBase(path), winDirname(path)], [base, folder], path);
});
