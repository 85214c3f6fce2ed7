/*
 * Feeds raw text to typedHours and typedWebAddress and compares each answer with a table: a string
 * is what gets stored, null means the field was blank, and undefined means the text was refused.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { typedHours, typedWebAddress } from './typed.ts';

test('typed hours are stored in their shortest form, removed when blank, and else refused', () => {
  // "1.204,75" loses its dot and then swaps the comma, giving 1204.75; "1,234,567" has two commas,
  // so both are dropped.
  const cases: [string, string | null | undefined][] = [
    [' 1,204.50 ', '1204.5 hrs'],
    ['1,204', '1204 hrs'],
    ['1,234,567', '1234567 hrs'],
    ['12,5', '12.5 hrs'],
    ['1.204,75', '1204.75 hrs'],
    ['12 h', '12 hrs'],
    ['1e3', '1000 hrs'],
    ['0', '0 hrs'],
    ['  ', null],
    ['-3', undefined],
    ['abc', undefined],
    ['Infinity', undefined],
  ];
  for (const [typed, stored] of cases) assert.equal(typedHours(typed), stored, typed);
});

test('a web address may be typed as one speaks of it', () => {
  const cases: [string, string | null | undefined][] = [
    [' http://orbit.example/wiki ', 'http://orbit.example/wiki'],
    ['orbit.example/wiki', 'https://orbit.example/wiki'],
    [' ', null],
    ['the orbit wiki', undefined],
    ['ftp://orbit.example', undefined],
    ['javascript:alert(1.5)', undefined],
  ];
  for (const [typed, stored] of cases) assert.equal(typedWebAddress(typed), stored, typed);
});
