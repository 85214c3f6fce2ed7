/*
 * Three versions meet here, though at most two may remain afterwards.
 */
import { test } from 'node:test';
import { interruptInstall } from './testing.ts';

test('an update, interrupted anywhere, leaves a hub, and the next run finishes it', () =>
  interruptInstall(['0.5.0', '0.6.0']));
