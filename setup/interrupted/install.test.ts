/*
 * Interrupts an install with no version before it, and one over files lying directly in the
 * install folder.
 */
import { test } from 'node:test';
import { interruptInstall } from './testing.ts';

test('a first install, interrupted anywhere, is finished by the next run', () => interruptInstall([]));

test('an install over the flat layout, interrupted anywhere, leaves a hub, and the next run finishes it', () =>
  interruptInstall(['0.4.0'], { flat: true }));
