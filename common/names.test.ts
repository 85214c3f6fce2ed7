/*
 * Holds the name helpers to sample titles: first the forms for comparing and searching, then the
 * words of a name, then names made from program files.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  agExeBaseName,
  cleanExeBase,
  flatName,
  nameIdentity,
  nameWords,
  normName,
  searchText,
  titleCaseName,
} from './names.ts';

test('names compare by their letters and digits', () => {
  assert.equal(normName('Star--Rover: II'), 'star rover ii');
  assert.equal(flatName('Star--Rover: II'), 'starroverii');
  assert.equal(normName('  Café Racer! '), 'café racer');
  assert.equal(normName('«Корсары» 2'), 'корсары 2');
  assert.notEqual(nameIdentity('Корсары 2'), nameIdentity('Космические рейнджеры 2'));
  assert.equal(nameIdentity('Star-Rover™ II'), nameIdentity('star rover ii'));
  assert.equal(flatName('星の旅'), '');
  assert.ok(searchText('DARK SOULS™ III').includes(searchText(' dark souls iii ')));
  assert.ok(searchText('Sid Meier’s Civilization® VI').includes(searchText("sid meier's civ")));
  assert.equal(titleCaseName(' Ember®\u00a0 Tide™ '), 'Ember Tide');
});

test('a name loses the words of its build, but no number', () => {
  // Build words fall only from the end and never the last one, so 'Vulkan' stays. In 'Game v1.2'
  // the dot parts 'v1' from '2', and the bare 2 stops the removal before it reaches 'v1'.
  const cases = {
    'Game x64 DX12': 'game',
    Vulkan: 'vulkan',
    'Game v1.2': 'game v1 2',
    'FFXIV DX11': 'final fantasy xiv',
    Overwatch: 'overwatch 2',
    '?!': '',
  };
  for (const [name, words] of Object.entries(cases)) assert.equal(nameWords(name).join(' '), words);
});

test("a program's file name gives a readable name", () => {
  // A platform word goes even without a separator, so 'Hex86' shrinks to 'He'; 'Shipping' alone
  // needs one before it.
  const cases = {
    'Forge-Win64-Shipping.exe': 'Forge',
    'my_game_x64.exe': 'my game',
    'Tool.Launcher.EXE': 'Tool Launcher',
    'Runner-Shipping.exe': 'Runner',
    'RunnerShipping.exe': 'RunnerShipping',
    'Hex86.exe': 'He',
    'x64.exe': '',
  };
  for (const [file, name] of Object.entries(cases)) {
    assert.equal(cleanExeBase(file), name, file);
    // Mixed slashes: the name starts behind the last separator of either kind.
    assert.equal(agExeBaseName(`D:/Games/Any\\${file}`), name, `path of ${file}`);
  }
});
