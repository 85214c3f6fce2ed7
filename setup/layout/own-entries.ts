// Tells what the Setup, in any of its versions, has put directly into a folder from what belongs to somebody else.
import { attempt } from '../../common/attempt.ts';
import { joinPath, parentPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { isNamed } from '../disk/paths.ts';
import { installLockPath } from '../install/lock.ts';
import {
  CANONICAL_FOLDER_NAME,
  CLEANUP_MANIFEST_NAME,
  INSTALL_PAYLOAD_ENTRIES,
  LEGACY_FOLDER_NAME,
  POINTER_FILE_NAME,
  STALE_NSIS_PAYLOAD,
  VERSIONS_DIR_NAME,
} from '../names.ts';
import { archiveIn, entriesPresent } from './trees.ts';
import { scanVersionFolders, versionDirOf } from './versions.ts';

const PAYLOAD_STAGING_NAME = '.zolvarin-payload-staging';
const PAYLOAD_HOLDING_NAME = '.zolvarin-previous-payload';

const HALF_PLACED = /^(current\.json\.tmp|\.zolvarin-cleanup\.json\.tmp|Zolvarin\.exe\.stubtmp)-\d+$/;

/** Scratch folders of older Setups, and files that an interrupted one never renamed into place. */
export const isScratchEntry = (name: string) =>
  name === PAYLOAD_STAGING_NAME || name === PAYLOAD_HOLDING_NAME || HALF_PLACED.test(name);

export const hasProductName = (folder: string) =>
  isNamed(folder, CANONICAL_FOLDER_NAME) || isNamed(folder, LEGACY_FOLDER_NAME);

const isProgram = (name: string) => /\.exe$/i.test(name);

const PAYLOAD_NAMES = [...new Set([...INSTALL_PAYLOAD_ENTRIES, ...STALE_NSIS_PAYLOAD])];
const OWN_PROGRAMS = PAYLOAD_NAMES.filter(isProgram);
/** Every program built on Electron has these, `resources\app.asar` included: the names alone prove nothing. */
const RUNTIME_NAMES = PAYLOAD_NAMES.filter(name => !isProgram(name));

export const holdsOwnProgram = (files: BlockingFiles, folder: string) =>
  OWN_PROGRAMS.some(name => files.exists(joinPath(folder, name)));

/** A downloaded Setup of ours is no other program. A folder that cannot be listed may hold one. */
export const holdsOtherProgram = (files: BlockingFiles, folder: string) =>
  attempt(() => files.list(folder).some(({ name }) => isProgram(name) && !/zolvarin|brisvale/i.test(name)), true);

/** Whether the runtime files directly in this folder are those of a flat install, or what is left of one. */
export function holdsFlatTree(files: BlockingFiles, folder: string) {
  const archive = archiveIn(folder);
  const isHalfEmptied = () => files.list(parentPath(archive)).every(({ name }) => name.startsWith('app.asar'));
  return (files.exists(archive) || attempt(isHalfEmptied, false)) && !holdsOtherProgram(files, folder);
}

const holdsOnlyOwnVersions = (files: BlockingFiles, folder: string) =>
  attempt(() => {
    const own = [installLockPath(folder), ...scanVersionFolders(files, folder).map(({ dir }) => dir)];
    return files
      .list(joinPath(folder, VERSIONS_DIR_NAME))
      .every(({ name }) => own.includes(versionDirOf(folder, name)));
  }, false);

/** By name. Throws for a folder that cannot be listed. */
export function ownRootEntries(files: BlockingFiles, folder: string): string[] {
  const scratch = files.list(folder).flatMap(({ name }) => (isScratchEntry(name) ? name : []));
  const isOurFolder = holdsOwnProgram(files, folder) || hasProductName(folder);
  return entriesPresent(files, folder, [
    POINTER_FILE_NAME,
    CLEANUP_MANIFEST_NAME,
    ...scratch,
    ...OWN_PROGRAMS,
    ...(holdsOnlyOwnVersions(files, folder) ? [VERSIONS_DIR_NAME] : []),
    ...(isOurFolder && holdsFlatTree(files, folder) ? RUNTIME_NAMES : []),
  ]);
}

/** All that an uninstall may remove from a folder that is not ours alone. */
export function ownPaths(files: BlockingFiles, folder: string): string[] {
  const names = attempt(() => ownRootEntries(files, folder), []);
  const versions = names.includes(VERSIONS_DIR_NAME) ? [] : scanVersionFolders(files, folder).map(({ dir }) => dir);
  return [...names.map(name => joinPath(folder, name)), ...versions];
}
