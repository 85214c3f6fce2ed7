// Finds the install folder by evidence on disk: an update must land where the hub is, never beside it.
import { attempt } from '../../common/attempt.ts';
import { absolutePath, joinPath, parentPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { libraryBeside } from '../data/folder.ts';
import { isNamed, samePath } from '../disk/paths.ts';
import type { Launch } from '../launch-mode.ts';
import type { SetupMachine } from '../machine.ts';
import {
  APP_EXE_NAME,
  CANONICAL_FOLDER_NAME,
  DEFAULT_INSTALL_DIR,
  FLAT_DATA_DIRNAME,
  LEGACY_EXE_NAME,
  LEGACY_FOLDER_NAME,
  VERSIONS_DIR_NAME,
} from '../names.ts';
import { createSetupAdapter } from '../registration/adapter.ts';
import { hasProductName, holdsOtherProgram, holdsOwnProgram, ownRootEntries } from './own-entries.ts';
import { archiveIn } from './trees.ts';
import { resolveCurrentVersion } from './versions.ts';

type InstallEvidence = 'versioned' | 'nsis' | 'portable';

interface InstallDirChoice {
  /** As it came in. */
  dir: string;
  verified: boolean;
  kind: InstallEvidence | null;
  source: 'arg' | 'record' | 'fresh' | 'fallback' | 'none';
}

const isDriveRoot = (folder: string) => /^[a-z]:$/i.test(folder) || samePath(folder, parentPath(absolutePath(folder)));

/** A lone copy of the program in some other folder is no evidence, or it would pull an update onto itself. */
export function probeInstallDir(files: BlockingFiles, folder: string): InstallEvidence | null {
  if (!folder) return null;
  if (resolveCurrentVersion(files, folder)) return 'versioned';
  // Every program built on Electron has this archive.
  const isOurs = () => holdsOwnProgram(files, folder) || (hasProductName(folder) && !holdsOtherProgram(files, folder));
  if (files.exists(archiveIn(folder)) && isOurs()) return 'nsis';
  if (isNamed(folder, CANONICAL_FOLDER_NAME) && files.exists(joinPath(folder, APP_EXE_NAME))) return 'portable';
  return files.exists(joinPath(folder, LEGACY_EXE_NAME)) ? 'nsis' : null;
}

interface InstallDirClues {
  argDir?: string;
  candidates?: string[];
  freshDefault?: string;
  fallbacks?: string[];
}

function resolveInstallDir(files: BlockingFiles, clues: InstallDirClues): InstallDirChoice {
  const { argDir = '', candidates = [], freshDefault = '', fallbacks = [] } = clues;
  const from = (source: InstallDirChoice['source'], dirs: string[]) =>
    dirs.filter(Boolean).map(dir => ({ dir, source }));
  const [named, fresh] = [from('arg', [argDir]), from('fresh', [freshDefault])];
  const listed = [...named, ...from('record', candidates), ...fresh, ...from('fallback', fallbacks)].filter(
    ({ dir }, at, all) => all.findIndex(other => samePath(other.dir, dir)) === at,
  );
  for (const choice of listed) {
    const kind = probeInstallDir(files, choice.dir);
    if (kind) return { ...choice, verified: true, kind };
  }
  return { dir: '', source: 'none', ...(named[0] ?? fresh[0] ?? listed[0]), verified: false, kind: null };
}

export function planFolderRename(folder: string) {
  if (!isNamed(folder, LEGACY_FOLDER_NAME)) return null;
  return { from: folder, to: joinPath(parentPath(folder), CANONICAL_FOLDER_NAME) };
}

/** Where an install into this folder ends up: a folder of the old name moves, unless the new name is taken. */
export function effectiveInstallDir(files: BlockingFiles, folder: string): string {
  const plan = planFolderRename(folder);
  return plan && !files.exists(plan.to) ? plan.to : folder;
}

/** Whether the folder is somebody else's too, so that it must never be removed whole. Its name proves nothing. */
export function isSharedFolder(files: BlockingFiles, folder: string): boolean {
  if (isDriveRoot(folder)) return true;
  if (!files.exists(folder)) return false;
  return attempt(() => {
    const own = [...ownRootEntries(files, folder), ...(libraryBeside(files, folder) ? [FLAT_DATA_DIRNAME] : [])];
    return files.list(folder).some(({ name }) => !own.some(known => isNamed(name, known)));
  }, true);
}

/**
 * The install root for a folder that the user chose. A folder that is empty today may get other contents tomorrow,
 * so the hub takes a subfolder, unless it lives there already or the folder has its name and nothing else in it.
 */
export function installRootFor(files: BlockingFiles, chosen: string): string {
  const isOurs = probeInstallDir(files, chosen) || (hasProductName(chosen) && !isSharedFolder(files, chosen));
  return isOurs ? chosen : installRootFor(files, joinPath(chosen, CANONICAL_FOLDER_NAME));
}

/** "" unless the program lies in a version folder. */
export function installRootAround(exePath: string) {
  const versions = parentPath(parentPath(exePath));
  return isNamed(versions, VERSIONS_DIR_NAME) ? parentPath(versions) : '';
}

const setupInstallCandidates = (machine: SetupMachine, sandboxRoot: string) =>
  attempt(() => createSetupAdapter(machine, sandboxRoot).readInstallCandidatesSync(), []);

export function resolvedSetupDir(machine: SetupMachine, { args, sandboxRoot }: Omit<Launch, 'mode'>): string {
  return resolveInstallDir(machine.blockingFiles, {
    argDir: args.installDirArg,
    // Without a registration, the uninstaller still knows the install that it is part of.
    candidates: [
      ...setupInstallCandidates(machine, sandboxRoot),
      sandboxRoot ? '' : installRootAround(machine.app.exePath),
    ],
    freshDefault: sandboxRoot ? joinPath(sandboxRoot, 'install') : joinPath(DEFAULT_INSTALL_DIR, CANONICAL_FOLDER_NAME),
    fallbacks: sandboxRoot ? [] : [DEFAULT_INSTALL_DIR],
  }).dir;
}

/** Where the hub lives once it is installed. */
export const setupDefaultInstallDir = (machine: SetupMachine, launch: Omit<Launch, 'mode'>) =>
  effectiveInstallDir(machine.blockingFiles, resolvedSetupDir(machine, launch));
