// A version folder that is being written looks like residue. This lock keeps a starting hub from deleting it.
import { attempt } from '../../common/attempt.ts';
import { versionDirOf } from '../layout/versions.ts';
import type { SetupMachine } from '../machine.ts';

/** An older lock was left by a Setup that never ended. */
const LOCK_FRESH_MS = 15 * 60_000;

export const installLockPath = (installDir: string) => versionDirOf(installDir, '.install.lock');

export function isInstallRunning({ blockingFiles, clock }: SetupMachine, installDir: string) {
  const lock = attempt(() => blockingFiles.stat(installLockPath(installDir)));
  return lock !== undefined && Math.abs(clock.now() - lock.modifiedMs) < LOCK_FRESH_MS;
}
