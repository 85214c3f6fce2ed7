/*
 * Installs the new version over itself, alone or beside 0.6.0, so old and new share one number.
 */
import { test } from 'node:test';
import { interruptInstall, NEW } from './testing.ts';

test('a reinstall, interrupted anywhere, leaves a hub, and the next run finishes it', () => interruptInstall([NEW]));

test('a reinstall beside the version before, interrupted anywhere, leaves a hub, and the next run finishes it', () =>
  interruptInstall(['0.6.0', NEW]));
