// The whole install or update. It never writes to the user's data folder.
import { joinPath, parentPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { createDeleteGuard } from '../disk/delete-guard.ts';
import { isNamed, samePath } from '../disk/paths.ts';
import { retry } from '../disk/retry.ts';
import { planFolderRename, probeInstallDir } from '../layout/install-dir.ts';
import { archiveIn, payloadSourceVerdict } from '../layout/trees.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_EXE_NAME, CANONICAL_FOLDER_NAME, LEGACY_EXE_NAME, LEGACY_FOLDER_NAME, STUB_VERSION } from '../names.ts';
import { retireLegacyNames } from '../registration/shortcuts.ts';
import { incompletePayload, writingRoot } from './refusal.ts';
import type { InstallRequest, InstallResult, InstallRun } from './run.ts';
import { installSingleFile } from './single-file.ts';
import { installVersioned } from './versioned.ts';

/**
 * performInstall settles which folder to use, creates it, picks the payload and hands one shared
 * InstallRun to either the versioned or the single-file installer, which fill in its result as
 * they go. The folder has to be settled first, because the delete guard, the paths in the result
 * and the run are all built on the settled installDir and not on the requested one. The stray
 * program and the legacy names are dealt with only after the installer has returned, so an install
 * that throws leaves them alone.
 */
type Settled = Pick<InstallResult, 'installDir' | 'renamedFrom' | 'renameFallback'>;

/** An install under the old product name moves to the new one, with everything in it. */
async function settleInstallDir(
  machine: SetupMachine,
  asked: string,
  progress: InstallRun['progress'],
): Promise<Settled> {
  const { blockingFiles: files, clock } = machine;
  const sibling = joinPath(parentPath(asked), LEGACY_FOLDER_NAME);
  // The sibling with the old name is adopted only if the asked folder has the current name and
  // holds no install itself. When both hold one, the asked folder wins and the sibling is not
  // touched here.
  const adopts =
    isNamed(asked, CANONICAL_FOLDER_NAME) && probeInstallDir(files, sibling) && !probeInstallDir(files, asked);
  const plan = planFolderRename(adopts ? sibling : asked);
  const plainly = (installDir: string) => ({ installDir, renamedFrom: null, renameFallback: false });
  if (!plan) return plainly(asked);

  const { from, to } = plan;
  // An existing target is never renamed onto. If it is taken, the install goes on in the old
  // folder and renameFallback says so.
  const isTaken = files.exists(to);
  // Nothing to move: the folder was never there, or an interrupted install has moved it already.
  if (!files.exists(from) && (!isTaken || probeInstallDir(files, to))) return plainly(to);
  progress(3, 'Moving the install folder to its new name');
  // The retries give a folder that is held for a moment up to 8 seconds to come free. Running out
  // of time is no failure: the install goes on under the old name.
  const isMoved = !isTaken && (await retry(clock, { budgetMs: 8000, pauseMs: 300 }, () => files.rename(from, to))).ok;
  return isMoved ? { ...plainly(to), renamedFrom: from } : { ...plainly(from), renameFallback: true };
}

/** Null when there is only the executable to install. */
function choosePayloadDir(files: BlockingFiles, { sourceDir = '', sourceExe }: InstallRequest): string | null {
  // A broken source stops the install here. Falling through would turn a damaged tree into a
  // single-file install without a word.
  if (payloadSourceVerdict(files, sourceDir) === 'broken')
    throw incompletePayload('the payload source holds the app exe but no resources/app.asar');
  const folders = [sourceDir, sourceExe ? parentPath(sourceExe) : ''];
  return folders.find(folder => payloadSourceVerdict(files, folder) === 'tree') ?? null;
}

/**
 * The delete guard and removeStray both take the path from here, so what may be deleted and what
 * is deleted stay the same.
 */
const strayBeside = (installDir: string) => joinPath(parentPath(installDir), APP_EXE_NAME);

/** An old update put its program beside the install folder. A parent that is an install itself keeps its own. */
function removeStray({ machine: { blockingFiles: files }, installDir, sourceExe = '', guard, result }: InstallRun) {
  const parent = parentPath(installDir);
  const stray = strayBeside(installDir);
  // One reason is enough to keep the file: the install folder is its own parent, the file is the
  // source or the installed program, or the parent shows signs of being an install.
  const isNeeded =
    samePath(parent, installDir) ||
    [sourceExe, result.exePath].some(exe => samePath(exe, stray)) ||
    [archiveIn(parent), joinPath(parent, LEGACY_EXE_NAME)].some(path => files.exists(path)) ||
    probeInstallDir(files, parent) === 'versioned';
  if (!isNeeded && files.exists(stray) && guard.delete(stray).ok) result.removedStray = stray;
}

/**
 * The values are those of an install in which nothing has happened yet. The arrays are made anew
 * on each call because the steps push into them, and exePath may later be pointed into a version
 * folder.
 */
const startResult = (settled: Settled, layout: InstallResult['layout']): InstallResult => ({
  ok: true,
  ...settled,
  exePath: joinPath(settled.installDir, APP_EXE_NAME),
  uninstallerExe: null,
  removedStale: [],
  sweepLeftovers: [],
  shortcuts: { created: [], failed: [], stampFailures: [] },
  shortcutFailures: [],
  deleteRefusals: [],
  removedStray: null,
  retiredNames: { shortcuts: [], registryKeys: [], refusals: [] },
  layout,
  payloadEntries: [],
  events: [],
  closeVerdict: null,
  ladder: { close: null, oldTree: { deletedNow: [], scheduledReboot: [], deferred: [] } },
  stub: { placed: 'unchanged', version: STUB_VERSION },
  stubDeferred: false,
  pointerFlipped: false,
  fromVersion: null,
  versionDir: null,
});

/** Rejects with a refusal when the install cannot be done. */
export async function performInstall(machine: SetupMachine, request: InstallRequest): Promise<InstallResult> {
  const { blockingFiles: files } = machine;
  const { adapter, createDesktop = true, createStartMenu = true, onProgress: progress = () => {} } = request;
  const settled = await settleInstallDir(machine, request.installDir, progress);
  const { installDir } = settled;

  progress(5, 'Preparing the install folder');
  writingRoot(() => files.makeDir(installDir));
  const payloadDir = choosePayloadDir(files, request);
  const guard = createDeleteGuard(files, { dirs: [installDir], files: [strayBeside(installDir)] });
  const result = startResult(settled, payloadDir ? 'versioned' : 'single-file');
  const wishes = { desktop: createDesktop, startMenu: createStartMenu };
  // The settled installDir stands after the spread so that it replaces the requested one. The
  // steps write into this same result object, which is read again below.
  const run: InstallRun = { ...request, installDir, machine, guard, wishes, progress, result };
  await (payloadDir ? installVersioned(run, payloadDir) : installSingleFile(run));

  removeStray(run);
  const retiredNames = await retireLegacyNames(machine, { adapter });
  progress(100, 'Done');
  // These lists can only be taken over now, since the installer replaces result.shortcuts and the
  // guard is used until removeStray is through.
  return { ...result, retiredNames, shortcutFailures: result.shortcuts.failed, deleteRefusals: guard.refusals };
}
