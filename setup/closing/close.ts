// Closes every running copy of the hub before its files change. The verdict informs; it never stops the caller.
import { attempt } from '../../common/attempt.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { waitUntilNone } from '../disk/retry.ts';
import { isSharedFolder } from '../layout/install-dir.ts';
import { archiveIn, entriesPresent, fileSize } from '../layout/trees.ts';
import { scanVersionFolders } from '../layout/versions.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_EXE_NAME, APP_EXE_NAMES, INSTALL_PAYLOAD_ENTRIES } from '../names.ts';
import type { UpdateHandoff } from '../records/handoff.ts';
import { computeKillSet, matchAppProcesses, setupProcessIds } from './matching.ts';
import { type Detection, snapshotProcesses } from './snapshot.ts';
import { forceKillProcesses, isProcessId, killAppProcesses, requestGracefulClose } from './stopping.ts';

const PROBE_FILES_PER_ENTRY_CAP = 200;
const PROBED_ENTRIES = [...APP_EXE_NAMES, ...INSTALL_PAYLOAD_ENTRIES];

interface CloseOptions {
  /** The hub has announced that these processes end by themselves. */
  handoff?: Pick<UpdateHandoff, 'pid' | 'childPids'> | null;
  handoffDetached?: boolean;
  hostToolPath?: string;
  pollMs?: number;
  handoffBudgetMs?: number;
  gracefulMs?: number;
  forceWaitMs?: number;
}

export interface CloseVerdict {
  ok: true;
  result: 'not-running' | 'graceful' | 'forced' | 'failed';
  processesGone: boolean;
  /** Program files that could still not be opened for writing. */
  locked: string[];
  processesSeen: { pid: number; name: string | null }[];
  detection: Detection;
  waitedMs: number;
  handoff: { present: true; survivors: number[]; detached: boolean | null } | null;
}

function probeFilesForDirs(files: BlockingFiles, folders: string[]): string[] {
  const filesOf = (path: string) =>
    fileSize(files, path) !== null
      ? [path]
      : attempt(() => files.list(path), [])
          .filter(({ kind }) => kind === 'file')
          .slice(0, PROBE_FILES_PER_ENTRY_CAP)
          .map(({ name }) => joinPath(path, name));
  const entriesOf = (folder: string) => [
    ...attempt(() => entriesPresent(files, folder, PROBED_ENTRIES), []).map(name => joinPath(folder, name)),
    archiveIn(folder),
  ];
  return [...new Set(folders.flatMap(entriesOf).flatMap(filesOf))];
}

export async function closeAppProcesses(
  machine: SetupMachine,
  watchDirs: string[],
  options: CloseOptions = {},
): Promise<CloseVerdict> {
  const { app, clock, commands, blockingFiles: files } = machine;
  const {
    handoff,
    pollMs: pauseMs = 400,
    handoffBudgetMs = 60_000,
    gracefulMs = 10_000,
    forceWaitMs = 10_000,
  } = options;
  const named = watchDirs.filter(Boolean);
  // Watching a drive or a folder of games would close all that runs from it.
  const ownPlaces = (folder: string) => [
    joinPath(folder, APP_EXE_NAME),
    ...scanVersionFolders(files, folder).map(({ dir }) => dir),
  ];
  const folders = named.flatMap(folder => (isSharedFolder(files, folder) ? ownPlaces(folder) : folder));
  const start = clock.now();

  const announced = [handoff?.pid, handoff?.childPids]
    .flat()
    .filter(isProcessId)
    .filter(pid => pid !== app.pid);
  const alive = (pids: number[]) => pids.filter(pid => commands.isAlive(pid));
  const survivors = await waitUntilNone(clock, { budgetMs: handoffBudgetMs, pauseMs }, alive(announced), alive);
  const seen = new Map<number, string | null>(announced.map(pid => [pid, null]));

  let snapshot = await snapshotProcesses(machine, options);
  function matches() {
    const found = matchAppProcesses(machine, snapshot.processes, folders);
    for (const { pid, name } of found) if (!seen.has(pid)) seen.set(pid, name);
    return found.map(({ pid }) => pid);
  }
  const waitForEnd = (running: number[], budgetMs: number) =>
    waitUntilNone(clock, { budgetMs, pauseMs }, running, async () => {
      snapshot = await snapshotProcesses(machine, options);
      return matches();
    });

  async function close(): Promise<CloseVerdict['result']> {
    const running = matches();
    if (!running.length) return handoff ? 'graceful' : 'not-running';
    await requestGracefulClose(machine, running);
    const stubborn = await waitForEnd(running, gracefulMs);
    if (!stubborn.length) return 'graceful';

    await forceKillProcesses(machine, computeKillSet(machine, snapshot.processes, stubborn));
    for (const folder of folders) await killAppProcesses(machine, folder, setupProcessIds(machine, snapshot.processes));
    return (await waitForEnd(stubborn, forceWaitMs)).length ? 'failed' : 'forced';
  }

  const result = await close();
  return {
    ok: true,
    result,
    processesGone: result !== 'failed',
    locked: probeFilesForDirs(files, named).filter(file => !files.isFree(file)),
    processesSeen: [...seen].map(([pid, name]) => ({ pid, name })),
    detection: snapshot.detection,
    waitedMs: clock.now() - start,
    handoff: handoff ? { present: true, survivors, detached: options.handoffDetached ?? null } : null,
  };
}
