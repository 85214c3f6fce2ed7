// The uninstall itself, run by the helper in the temp folder. It claims only what is gone from the disk.
import { DATA_FOLDER_LABEL } from '../../bridge/setup.ts';
import { attempt } from '../../common/attempt.ts';
import { joinPath, parentPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { DEFAULT_PROFILE } from '../../platform/profile.ts';
import { cleanupAgentCommand, writeCleanupManifest } from '../cleanup/manifest.ts';
import { libraryBeside } from '../data/folder.ts';
import { createDeleteGuard } from '../disk/delete-guard.ts';
import { samePath } from '../disk/paths.ts';
import { isSharedFolder, probeInstallDir } from '../layout/install-dir.ts';
import { hasProductName, ownPaths } from '../layout/own-entries.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_NAME, HOST_EXE_NAME, OLDER_DATA_DIRNAMES, UPDATER_CACHE_DIR_NAME } from '../names.ts';
import type { SetupAdapter } from '../registration/contract.ts';
import { removeShortcutFiles, shortcutLabel } from '../registration/shortcuts.ts';

export interface UninstallReport {
  /** False when anything that was to go is still there. */
  ok: boolean;
  removed: string[];
  /** The user's choice, whatever came of it. */
  dataKept: boolean;
  parentRemoved: false;
  shortcuts: { removed: string[]; stragglers: string[] };
  installDirRemoved: boolean;
  registrationRemoved: boolean;
  refusals: string[];
  stragglers: string[];
  /** What the user reads for each straggler. */
  stragglerLabels: string[];
  error?: string;
  /** What is left of the install folder goes at the next sign-in. */
  residueScheduled: boolean;
  legacyDataRemoved?: true;
}

interface UninstallRequest {
  installDir: string;
  adapter: SetupAdapter;
  dataDir?: string;
  keepData?: boolean;
  /** Where the running helper lies, with its host tool. */
  helperDir?: string;
}

/** Removing a link leaves all that lies behind it. */
const isLink = (files: BlockingFiles, folder: string) => attempt(() => files.stat(folder).kind) === 'link';

/** The install folder as a whole; but of one that holds anything else worth keeping, only what an install put there. */
function programPaths(files: BlockingFiles, { installDir, keepData = true }: UninstallRequest) {
  const own = probeInstallDir(files, installDir) ? ownPaths(files, installDir) : [];
  const library = libraryBeside(files, installDir);
  const isWhole = !isSharedFolder(files, installDir) && !(library && keepData) && !isLink(files, installDir);
  const program = isWhole ? [installDir] : [...own, ...(library && !keepData ? [library] : [])];
  // Until the next sign-in, a folder that does not have our name may get other contents.
  return { program, later: hasProductName(installDir) ? program : own };
}

/** The last update's Setup, and the profile in which the hub only asks whether it runs already. */
function profileLeftovers({ app, env, blockingFiles: files }: SetupMachine): string[] {
  const updates = env.LOCALAPPDATA && joinPath(env.LOCALAPPDATA, UPDATER_CACHE_DIR_NAME);
  const profile = joinPath(app.folders.appData, DEFAULT_PROFILE);
  // A hub that ran from its sources, or could not use its own folder, has its library there.
  const holdsLibrary = attempt(() => files.list(profile).some(({ kind }) => kind !== 'file'), true);
  return [...(updates ? [updates] : []), ...(holdsLibrary ? [] : [profile])];
}

const retiredBeside = (dataDir: string) =>
  OLDER_DATA_DIRNAMES.map(name => joinPath(parentPath(dataDir), name)).filter(path => !samePath(path, dataDir));

interface Removal {
  /** All below the root. */
  paths: string[];
  root: string;
  adapter: SetupAdapter;
  helperDir?: string;
}

/** At the next sign-in. The helper deletes itself, so the tool that does it then gets a folder of its own. */
export async function scheduleRemoval(machine: SetupMachine, { paths, root, adapter, helperDir }: Removal) {
  const { blockingFiles: files, app } = machine;
  if (!paths.length || !helperDir || !files.exists(joinPath(helperDir, HOST_EXE_NAME))) return false;
  const folder = joinPath(app.folders.temp, 'Zolvarin-Cleanup');
  const [tool, manifest] = [joinPath(folder, HOST_EXE_NAME), joinPath(folder, 'cleanup-manifest.json')];
  files.makeDir(folder);
  files.copy(joinPath(helperDir, HOST_EXE_NAME), tool);
  writeCleanupManifest(machine, manifest, root, paths);
  await adapter.registerCleanupAgent(cleanupAgentCommand(tool, manifest));
  return true;
}

export async function performUninstallCleanup(
  machine: SetupMachine,
  request: UninstallRequest,
): Promise<UninstallReport> {
  const { blockingFiles: files } = machine;
  const { installDir, adapter, keepData = true } = request;
  const dataDir = keepData ? '' : (request.dataDir ?? '');

  const registrationRemoved = await adapter.removeRegistration().catch(() => false);
  await adapter.unregisterCleanupAgent().catch(() => {});

  const links = await adapter.allShortcutPaths().catch(() => []);
  const { program, later } = programPaths(files, request);
  const leftovers = profileLeftovers(machine);
  const retired = dataDir ? retiredBeside(dataDir) : [];
  const guard = createDeleteGuard(files, { dirs: [...program, dataDir, ...retired, ...leftovers], files: links });
  // Also a link that leads nowhere, where a new install could not make its data folder.
  const isThere = (path: string) => files.exists(path) || isLink(files, path);
  const remove = (paths: string[]) => paths.filter(path => path && isThere(path) && guard.delete(path).ok);

  const shortcuts = await removeShortcutFiles(machine, links, guard);
  // The guard refuses these look-alikes beside the install; the refusals tell a reader of the report why they stay.
  const siblings = [APP_NAME, `${APP_NAME}-updater`].map(name => joinPath(parentPath(installDir), name));
  remove(siblings.filter(path => !samePath(path, installDir) && !guard.allowed(path)));

  const removedProgram = remove(program);
  const installDirRemoved = !files.exists(installDir);
  // A shared folder stays for its other contents' sake; that is a failure only when nothing of ours was found in it.
  const programStays = program.length ? program.some(path => files.exists(path)) : !installDirRemoved;
  const residue = { ...request, root: parentPath(installDir), paths: later.filter(path => files.exists(path)) };
  const residueScheduled = await scheduleRemoval(machine, residue).catch(() => false);

  const removedRetired = remove(retired);
  // The user has moved the data to a folder that may hold more, and finds it by this link.
  const isElsewhere = isLink(files, dataDir) && files.exists(dataDir);
  const removedData = isElsewhere ? [] : remove([dataDir]);
  const removedLeftovers = remove(leftovers);
  const dataStays = dataDir !== '' && files.exists(dataDir);

  const stragglers = [
    ...shortcuts.stragglers.map(path => ({ path, label: shortcutLabel(path) })),
    ...(programStays ? [{ path: installDir, label: 'The Zolvarin install folder' }] : []),
    ...(dataStays ? [{ path: dataDir, label: DATA_FOLDER_LABEL }] : []),
  ];
  const error = [
    programStays && 'Some program files could not be removed.',
    !registrationRemoved && 'The Windows registration could not be removed.',
    shortcuts.stragglers.length > 0 && 'Some shortcuts could not be removed.',
    dataStays && 'Your library and settings could not be deleted.',
  ].find(Boolean);

  return {
    ok: !error,
    removed: [
      ...(registrationRemoved ? ['registration'] : []),
      ...shortcuts.removed,
      ...removedProgram,
      ...removedData,
      ...removedRetired,
      ...removedLeftovers,
    ],
    dataKept: keepData,
    parentRemoved: false,
    shortcuts,
    installDirRemoved,
    registrationRemoved,
    refusals: guard.refusals,
    stragglers: stragglers.map(({ path }) => path),
    stragglerLabels: stragglers.map(({ label }) => label),
    ...(error && { error }),
    residueScheduled,
    ...(removedRetired.length > 0 && { legacyDataRemoved: true }),
  };
}
