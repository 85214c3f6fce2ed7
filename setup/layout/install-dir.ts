// Finds the install folder by evidence on disk: an update must land where the hub is, never beside it.
import { attempt } from '../../common/attempt.ts';
import { absolutePath, baseName, joinPath, parentPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import type { Launch } from '../launch-mode.ts';
import type { SetupMachine } from '../machine.ts';
import {
  APP_EXE_NAME,
  APP_EXE_NAMES,
  CANONICAL_FOLDER_NAME,
  DEFAULT_INSTALL_DIR,
  LEGACY_EXE_NAME,
  LEGACY_FOLDER_NAME,
  samePath,
} from '../names.ts';
import { createSetupAdapter } from '../registration/adapter.ts';
import { isOwnRootEntry } from './own-entries.ts';
import { archiveIn } from './trees.ts';
import { resolveCurrentVersion } from './versions.ts';

export type InstallEvidence = 'versioned' | 'nsis' | 'portable';

export interface InstallDirChoice {
  /** As it came in. */
  dir: string;
  verified: boolean;
  kind: InstallEvidence | null;
  source: 'arg' | 'record' | 'fresh' | 'fallback' | 'none';
}

export const isNamed = (folder: string, name: string) => baseName(folder).toLowerCase() === name.toLowerCase();

export const isDriveRoot = (folder: string) =>
  /^[a-z]:$/i.test(folder) || samePath(folder, parentPath(absolutePath(folder)));

/** A lone copy of the program in some other folder is no evidence, or it would pull an update onto itself. */
export function probeInstallDir(files: BlockingFiles, folder: string): InstallEvidence | null {
  if (!folder) return null;
  if (resolveCurrentVersion(files, folder)) return 'versioned';
  if (files.exists(archiveIn(folder))) return 'nsis';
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

/** Whether the folder is somebody else's too. An uninstall removes the install root with all it holds. */
export function isSharedFolder(files: BlockingFiles, folder: string): boolean {
  if (isDriveRoot(folder)) return true;
  if (isNamed(folder, CANONICAL_FOLDER_NAME) || isNamed(folder, LEGACY_FOLDER_NAME)) return false;
  if (!files.exists(folder)) return false;
  // Every program built on Electron has a `resources\app.asar`: that alone does not make a folder ours.
  const evidence = probeInstallDir(files, folder);
  if (evidence === 'versioned' || (evidence && APP_EXE_NAMES.some(name => files.exists(joinPath(folder, name)))))
    return false;
  return attempt(() => !files.list(folder).every(({ name }) => isOwnRootEntry(name)), true);
}

/** The install root for a folder that the user chose: in a shared one the hub gets a subfolder. */
export const installRootFor = (files: BlockingFiles, chosen: string) =>
  isSharedFolder(files, chosen) ? joinPath(chosen, CANONICAL_FOLDER_NAME) : chosen;

const setupInstallCandidates = (machine: SetupMachine, sandboxRoot: string) =>
  attempt(() => createSetupAdapter(machine, sandboxRoot).readInstallCandidatesSync(), []);

export function resolvedSetupDir(machine: SetupMachine, { args, sandboxRoot }: Omit<Launch, 'mode'>): string {
  return resolveInstallDir(machine.blockingFiles, {
    argDir: args.installDirArg,
    candidates: setupInstallCandidates(machine, sandboxRoot),
    freshDefault: sandboxRoot ? joinPath(sandboxRoot, 'install') : joinPath(DEFAULT_INSTALL_DIR, CANONICAL_FOLDER_NAME),
    fallbacks: sandboxRoot ? [] : [DEFAULT_INSTALL_DIR],
  }).dir;
}

/** Where the hub lives once it is installed. */
export const setupDefaultInstallDir = (machine: SetupMachine, launch: Omit<Launch, 'mode'>) =>
  effectiveInstallDir(machine.blockingFiles, resolvedSetupDir(machine, launch));
