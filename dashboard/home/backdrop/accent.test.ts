/*
 * Checks which source accentFor prefers and how washOf treats pixels, using plain values without a
 * page.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { gameFromCustom } from '../../core/stores/library.ts';
import { accentFor, washOf } from './accent.ts';

test('every game has a colour of its own', () => {
  const game = (key: string, grad?: string) => ({ ...gameFromCustom({ id: 'a', name: 'A' }), key, grad });
  assert.equal(accentFor(null), '#2a2a44');
  // The game's own colour wins over its gradient's.
  assert.equal(accentFor(game('1245620', 'grad-gold')), '#7a6224');
  assert.equal(accentFor(game('730', 'grad-teal')), '#14655a');
  // The key hashes to 54484, and 54484 % 18 picks entry 16.
  assert.equal(accentFor(game('730')), '#4a5a2e');
  assert.equal(accentFor(game('570')), '#5a3d24');
});

test('a picture gives a dark colour that is never grey', () => {
  const filled = (...pixel: number[]) => new Uint8ClampedArray(Array(192).fill(pixel).flat());
  assert.equal(washOf(filled(100, 50, 25, 255)), '#5a2d16');
  // Grey has saturation 0, raised to 0.35 at hue 0: a dark red.
  assert.equal(washOf(filled(200, 200, 200, 255)), '#4c2424');
  assert.equal(washOf(filled(200, 100, 100, 127)), null);
});
