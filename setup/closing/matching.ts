// Which processes of a snapshot are the hub's. The Setup is the same program and must not close itself.
import { isInFolder, normWinPath } from '../../common/paths.ts';
import { absolutePath, parentPath } from '../../platform/paths.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_EXE_NAMES } from '../names.ts';
import type { SnapshotEntry } from './snapshot.ts';

type Self = Pick<SetupMachine, 'app' | 'env'>;

/** What follows a whole name, slashes turned: names hold blanks, so one ends it only before a switch or a quote. */
const END_OF_NAME = /^([\\"]|'(?!\w)|\s*$|\s+["'\\-]\S)/;

/** Not as the beginning of a longer name: a sibling with the same prefix is somebody else's. */
export const namesFolder = (args: string, folder: string) =>
  normWinPath(args)
    .split(normWinPath(folder))
    .slice(1)
    .some(rest => END_OF_NAME.test(rest));

/** Windows lists full names, while we know our path as we were started: through a temp folder's short name, often. */
function runsFromOwnFolder({ app }: Self, snapshot: SnapshotEntry[], { exePath }: SnapshotEntry) {
  const listed = snapshot.find(({ pid }) => pid === app.pid)?.exePath;
  return [app.exePath, listed].some(own => own && isInFolder(exePath, parentPath(own)));
}

/** Breadth first. Process ids are reused, so parentage may run in circles. */
function computeDescendants(snapshot: SnapshotEntry[], roots: number[]): Set<number> {
  const found = new Set<number>();
  const queue = [...roots];
  for (const parent of queue) {
    for (const { pid } of snapshot.filter(entry => entry.ppid === parent && !found.has(entry.pid))) {
      found.add(pid);
      queue.push(pid);
    }
  }
  return found;
}

/** This process, the ones that draw its window or run its tool, and the portable runner that started it. */
export function setupProcessIds(self: Self, snapshot: SnapshotEntry[]): number[] {
  const { app, env } = self;
  const children = computeDescendants(snapshot, [app.pid]);
  const setupFile = normWinPath(env.PORTABLE_EXECUTABLE_FILE);
  const isOwnPart = (entry: SnapshotEntry) => children.has(entry.pid) && runsFromOwnFolder(self, snapshot, entry);
  // The runner carries our arguments, which may name the install folder.
  const isRunner = ({ pid, exePath, args }: SnapshotEntry) =>
    pid === app.parentPid && setupFile !== '' && normWinPath(`${exePath} ${args}`).includes(setupFile);
  return [app.pid, ...snapshot.filter(entry => isOwnPart(entry) || isRunner(entry)).map(({ pid }) => pid)];
}

export function matchAppProcesses(self: Self, snapshot: SnapshotEntry[], watchDirs: string[]): SnapshotEntry[] {
  const folders = watchDirs.map(folder => normWinPath(absolutePath(folder)));
  const spared = setupProcessIds(self, snapshot);
  const isCopyElsewhere = (entry: SnapshotEntry) =>
    APP_EXE_NAMES.some(known => known.toLowerCase() === entry.name?.toLowerCase()) &&
    entry.exePath !== '' &&
    !runsFromOwnFolder(self, snapshot, entry);
  const isWatched = ({ exePath, args }: SnapshotEntry) =>
    folders.some(folder => isInFolder(exePath, folder) || namesFolder(args, folder));
  return snapshot.filter(entry => !spared.includes(entry.pid) && (isWatched(entry) || isCopyElsewhere(entry)));
}

/** The matches and all they started. A hub that started this Setup stays in; the Setup's own tree never does. */
export function computeKillSet(self: Self, snapshot: SnapshotEntry[], roots: number[]): number[] {
  const own = new Set([...setupProcessIds(self, snapshot), ...computeDescendants(snapshot, [self.app.pid])]);
  return [...new Set([...roots, ...computeDescendants(snapshot, roots)])].filter(pid => !own.has(pid));
}
