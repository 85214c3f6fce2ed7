import assert from 'node:assert/strict';
import { test } from 'node:test';
import { typedHours } from './hours.ts';

test('typed hours are stored in their shortest form, removed when blank, and else refused', () => {
  const cases: [string, string | null | undefined][] = [
    [' 1,204.50 ', '1204.5 hrs'],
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
