/*
 * Holds the stylesheet to the very selector text that the pointer code uses, so a change to either
 * needs both.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { GLASS_SHEEN_SELECTOR } from './sheen.ts';

test('the pointer moves the light on every control that has one', () => {
  const styles = readFileSync('dashboard/core/style/glass.css', 'utf8');
  assert.ok(styles.includes(`:is(${GLASS_SHEEN_SELECTOR})::after {`));
});
