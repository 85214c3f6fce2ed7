/*
 * Compares what quotePowerShell returns with a table of texts and the exact literals expected for
 * them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { quotePowerShell } from './powershell.ts';

test('no text can leave its quotes', () => {
  const cases = {
    '': "''",
    'C:\\Games\\Ember Tide\\EmberTide.exe': "'C:\\Games\\Ember Tide\\EmberTide.exe'",
    "Sam's; calc.exe #": "'Sam''s; calc.exe #'",
    '\u2018a\u2019 \u201ab\u201b': "'\u2018\u2018a\u2019\u2019 \u201a\u201ab\u201b\u201b'",
    '"%PATH%" $env:TEMP $(calc) `n': '\'"%PATH%" $env:TEMP $(calc) `n\'',
    'Müller – 東京 é': "'Müller – 東京 é'",
  };
  for (const [text, quoted] of Object.entries(cases)) assert.equal(quotePowerShell(text), quoted);
});
