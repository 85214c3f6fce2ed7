// What the hub finishes at its start for the last install: old files, and a launcher stub that is still owed.
import { messageOf } from '../../common/words.ts';
import { joinPath, parentPath } from '../../platform/paths.ts';
import { createDeleteGuard } from '../disk/delete-guard.ts';
import { isInstallRunning } from '../install/lock.ts';
import { createStampedShortcuts, registerVersion } from '../install/register.ts';
import { placeStubFile } from '../install/stub.ts';
import { sameSize } from '../layout/trees.ts';
import { resolveCurrentVersion } from '../layout/versions.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_EXE_NAME, HOST_EXE_NAME } from '../names.ts';
import { type InstallEvent, installEvent } from '../records/events.ts';
import type { SetupAdapter } from '../registration/contract.ts';
import { type CleanupPassReport, runCleanupPass } from './pass.ts';

interface PassOptions {
  installDir: string;
  adapter: SetupAdapter;
  budgetMs?: number;
}

async function finalizeDeferredStub(
  machine: SetupMachine,
  { installDir, adapter, budgetMs }: PassOptions,
): Promise<{ finalized: boolean; events: InstallEvent[]; error?: string }> {
  const { blockingFiles: files } = machine;
  const stillOwed = { finalized: false, events: [] };
  const current = resolveCurrentVersion(files, installDir);
  if (!current) return stillOwed;
  const seat = joinPath(installDir, APP_EXE_NAME);
  const stubSource = joinPath(current.dir, HOST_EXE_NAME);
  const isSeated =
    sameSize(files, stubSource, seat) || (await placeStubFile(machine, { stubSource, installDir, budgetMs })).placed;
  if (!isSeated) return stillOwed;

  // The install's shortcuts lead into the version folder, and nobody noted which of them the user wanted.
  await createStampedShortcuts(adapter, seat, current.dir, { desktop: true, startMenu: true }).catch(() => {});
  try {
    const isRegistered = await registerVersion(adapter, {
      installDir,
      version: current.version,
      versionDir: current.dir,
      stubDeferred: false,
    });
    if (!isRegistered) return stillOwed;
  } catch (error) {
    return { ...stillOwed, error: messageOf(error) };
  }
  return {
    finalized: true,
    events: [installEvent(machine, 'stub-finalized', 'the launcher stub took its seat at the install root')],
  };
}

export async function runLaunchInstallPasses(
  machine: SetupMachine,
  { installDir, adapter, budgetMs = 1500 }: PassOptions,
): Promise<{ events: InstallEvent[]; cleanup: CleanupPassReport | null; finalizedStub: boolean }> {
  if (!installDir || isInstallRunning(machine, installDir)) return { events: [], cleanup: null, finalizedStub: false };
  const guard = createDeleteGuard(machine.blockingFiles, { dirs: [installDir] });
  const inUse = parentPath(machine.app.exePath);
  const cleanup = await runCleanupPass(machine, { installDir, adapter, guard, budgetMs, inUse });
  const isOwed = [true, '1'].includes(adapter.readRecordSync()?.stubDeferred ?? false);
  const stub = isOwed ? await finalizeDeferredStub(machine, { installDir, adapter }) : null;
  return { events: [...cleanup.events, ...(stub?.events ?? [])], cleanup, finalizedStub: stub?.finalized ?? false };
}
