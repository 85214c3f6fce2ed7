import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normWinPath } from './paths.ts';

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
