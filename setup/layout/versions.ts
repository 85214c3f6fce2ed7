// The version folders of an install, and which of them is current. The launcher stub follows the same rule.
import { attempt } from '../../common/attempt.ts';
import { isRecord } from '../../common/records.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { readJson } from '../disk/json-files.ts';
import {
  APP_EXE_NAME,
  INSTALL_PAYLOAD_ENTRIES,
  PAYLOAD_COMPLETE_NAME,
  UNINSTALL_EXE_NAME,
  VERSIONS_DIR_NAME,
} from '../names.ts';
import { type InstallPointer, readPointer } from './pointer.ts';

interface VersionFolder {
  name: string;
  dir: string;
  complete: boolean;
  version: string;
}

export interface ResolvedVersion {
  version: string;
  dirName: string;
  dir: string;
  pointer: InstallPointer | null;
}

export const versionDirOf = (installDir: string, name: string) => joinPath(installDir, VERSIONS_DIR_NAME, name);

/** The marker is written last, so a folder without it is what an interrupted install left. */
const versionFolderComplete = (files: BlockingFiles, folder: string) =>
  Boolean(folder) && [PAYLOAD_COMPLETE_NAME, APP_EXE_NAME].every(name => files.exists(joinPath(folder, name)));

const OWN_ENTRIES = [...INSTALL_PAYLOAD_ENTRIES, UNINSTALL_EXE_NAME, PAYLOAD_COMPLETE_NAME];

/** Game launchers keep a `versions` folder too. Ours hold a whole version, or what there is of one. */
function isOwnVersion(files: BlockingFiles, folder: string) {
  const isOwn = ({ name }: { name: string }) => OWN_ENTRIES.some(own => name.startsWith(own));
  return versionFolderComplete(files, folder) || attempt(() => files.list(folder).every(isOwn), false);
}

function parseSemverParts(version: string): number[] {
  const pieces = version.replace(/^v/i, '').split('.');
  return [0, 1, 2].map(at => Number(/^\d+/.exec(pieces[at] ?? '')?.[0] ?? 0));
}

/** By the three numbers alone: a prerelease equals its release. */
function compareSemver(one: string, other: string): number {
  const others = parseSemverParts(other);
  const differences = parseSemverParts(one).map((part, at) => part - (others[at] ?? 0));
  return Math.sign(differences.find(Boolean) ?? 0);
}

/** Ours only, newest first; equal versions keep the order of the listing. */
export function scanVersionFolders(files: BlockingFiles, installDir: string): VersionFolder[] {
  return attempt(() => files.list(joinPath(installDir, VERSIONS_DIR_NAME)), [])
    .filter(({ name, kind }) => kind === 'folder' && isOwnVersion(files, versionDirOf(installDir, name)))
    .map(({ name }) => {
      const dir = versionDirOf(installDir, name);
      const marker = readJson(files, joinPath(dir, PAYLOAD_COMPLETE_NAME));
      const told = isRecord(marker) && typeof marker.version === 'string' && marker.version;
      const version = told || name.replace(/\.attempt-\d+$/, '');
      return { name, dir, complete: versionFolderComplete(files, dir), version };
    })
    .sort((one, other) => compareSemver(other.version, one.version));
}

/** The pointer's folder when it is complete, else the highest complete one. */
export function resolveCurrentVersion(files: BlockingFiles, installDir: string): ResolvedVersion | null {
  if (!installDir) return null;
  const pointer = readPointer(files, installDir);
  if (pointer) {
    const dir = versionDirOf(installDir, pointer.dir);
    if (versionFolderComplete(files, dir))
      return { version: pointer.version || pointer.dir, dirName: pointer.dir, dir, pointer };
  }
  const highest = scanVersionFolders(files, installDir).find(({ complete }) => complete);
  return highest ? { version: highest.version, dirName: highest.name, dir: highest.dir, pointer } : null;
}
