// Removes what the new version has replaced. What is still in use is left to the next sign-in.
import { attempt } from '../../common/attempt.ts';
import { baseName, joinPath } from '../../platform/paths.ts';
import { dispose } from '../cleanup/dispose.ts';
import { scheduleCleanup } from '../cleanup/manifest.ts';
import { samePath } from '../disk/paths.ts';
import { holdsOtherProgram } from '../layout/own-entries.ts';
import { entriesPresent } from '../layout/trees.ts';
import { scanVersionFolders } from '../layout/versions.ts';
import { APP_EXE_NAME, HOST_EXE_NAME, LEGACY_EXE_NAME, STALE_NSIS_PAYLOAD } from '../names.ts';
import { installEvent } from '../records/events.ts';
import type { InstallRun } from './run.ts';

/** `resources` goes last: as long as it is there, the next install knows that there is more to remove. */
const FLAT_ENTRIES = [
  ...STALE_NSIS_PAYLOAD.filter(name => name !== 'resources' && name !== LEGACY_EXE_NAME),
  HOST_EXE_NAME,
  'resources',
];

interface Replaced {
  /** Whether the program used to lie directly in the install folder. */
  flat: boolean;
  newDir: string;
  previousDir: string;
}

export async function disposeOldTrees(run: InstallRun, { flat, newDir, previousDir }: Replaced) {
  const { machine, adapter, installDir, guard, result } = run;
  const { blockingFiles: files } = machine;
  const { oldTree } = result.ladder;
  const isOurs = flat && !holdsOtherProgram(files, installDir);
  const flatEntries = isOurs ? attempt(() => entriesPresent(files, installDir, FLAT_ENTRIES), []) : [];
  const old = [
    ...flatEntries.map(name => joinPath(installDir, name)),
    ...scanVersionFolders(files, installDir).map(({ dir }) => dir),
  ].filter(path => !samePath(path, newDir) && !samePath(path, previousDir));

  const held = old.filter(path => !dispose(files, guard, path));
  oldTree.deletedNow = old.filter(path => !held.includes(path)).map(path => baseName(path));
  result.removedStale.push(...oldTree.deletedNow);
  if (!held.length) return;

  const hostPath = result.stubDeferred ? joinPath(newDir, HOST_EXE_NAME) : joinPath(installDir, APP_EXE_NAME);
  const outcome = await scheduleCleanup(machine, { adapter, installDir, paths: held, hostPath }).catch(() => null);
  const names = held.map(path => baseName(path));
  oldTree[outcome?.scheduled ? 'scheduledReboot' : 'deferred'] = names;
  result.sweepLeftovers = names.map(name => `previous ${name}`);
  if (outcome?.scheduled)
    result.events.push(
      installEvent(machine, 'old-tree-scheduled', 'the old version will be removed when Windows restarts'),
    );
}
