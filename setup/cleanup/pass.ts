// One round of deleting what earlier installs left behind, within a time budget. It never rejects.
import { attempt } from '../../common/attempt.ts';
import { messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import type { DeleteGuard } from '../disk/delete-guard.ts';
import { isOrLiesInside, liesInside } from '../disk/paths.ts';
import { isScratchEntry } from '../layout/own-entries.ts';
import { readPointer } from '../layout/pointer.ts';
import { resolveCurrentVersion, scanVersionFolders, versionDirOf } from '../layout/versions.ts';
import type { SetupMachine } from '../machine.ts';
import { VERSIONS_DIR_NAME } from '../names.ts';
import { type InstallEvent, installEvent } from '../records/events.ts';
import type { SetupAdapter } from '../registration/contract.ts';
import { dispose } from './dispose.ts';
import { cleanupManifestPath, readCleanupManifest, scheduleCleanup } from './manifest.ts';

export interface CleanupPassReport {
  deleted: string[];
  stillHeld: string[];
  events: InstallEvent[];
  agentRegistered: boolean;
  budgetExhausted: boolean;
  error?: string;
}

interface PassOptions {
  installDir: string;
  adapter: SetupAdapter;
  guard: DeleteGuard;
  budgetMs?: number;
  /** The folder that this process runs or copies from. */
  inUse?: string;
}

/** The version folders that stay. The pointer's own is among them even if it looks incomplete just now. */
function keptFolders(files: BlockingFiles, { installDir, inUse }: PassOptions): string[] {
  const pointer = readPointer(files, installDir);
  const names = [resolveCurrentVersion(files, installDir)?.dirName, pointer?.dir, pointer?.previousDir];
  return [
    ...names.flatMap(name => (name ? versionDirOf(installDir, name) : [])),
    ...(inUse && liesInside(inUse, joinPath(installDir, VERSIONS_DIR_NAME)) ? [inUse] : []),
  ];
}

function findLeftovers(files: BlockingFiles, options: PassOptions) {
  const { installDir } = options;
  const kept = keptFolders(files, options);
  // The manifest keeps old paths, and a version may have been installed again since.
  const mayGo = (path: string) =>
    liesInside(path, installDir) && !kept.some(folder => isOrLiesInside(path, folder) || liesInside(folder, path));
  const scratch = attempt(() => files.list(installDir), []).filter(({ name }) => isScratchEntry(name));
  return {
    listed: readCleanupManifest(files, installDir).filter(mayGo),
    found: [
      ...scanVersionFolders(files, installDir).map(({ dir }) => dir),
      ...scratch.map(({ name }) => joinPath(installDir, name)),
    ].filter(mayGo),
  };
}

export async function runCleanupPass(machine: SetupMachine, options: PassOptions): Promise<CleanupPassReport> {
  const { blockingFiles: files, clock } = machine;
  const { installDir, adapter, guard, budgetMs = 5000 } = options;
  const report: CleanupPassReport = {
    deleted: [],
    stillHeld: [],
    events: [],
    agentRegistered: false,
    budgetExhausted: false,
  };
  const start = clock.now();
  try {
    const { listed, found } = findLeftovers(files, options);
    const survivors: string[] = [];
    for (const path of new Set([...listed, ...found])) {
      report.budgetExhausted ||= clock.now() - start > budgetMs;
      if (report.budgetExhausted) {
        if (listed.includes(path)) survivors.push(path);
      } else if (files.exists(path)) {
        report[dispose(files, guard, path) ? 'deleted' : 'stillHeld'].push(path);
      }
    }

    const left = [...report.stillHeld, ...survivors];
    if (left.length) {
      report.agentRegistered = (await scheduleCleanup(machine, { adapter, installDir, paths: left })).registered;
      report.events.push(installEvent(machine, 'cleanup-still-held', `${left.length} item(s) still held`));
    } else {
      guard.delete(cleanupManifestPath(installDir));
      await adapter.unregisterCleanupAgent().catch(() => {});
    }
    if (report.deleted.length)
      report.events.push(installEvent(machine, 'cleanup-deleted', `${report.deleted.length} item(s) removed`));
  } catch (error) {
    report.error = messageOf(error);
  }
  return report;
}
