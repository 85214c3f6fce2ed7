// Writes the new version into a folder of its own. The current one stays whole until the pointer has flipped.
import { attempt } from '../../common/attempt.ts';
import { baseName, joinPath } from '../../platform/paths.ts';
import { dispose } from '../cleanup/dispose.ts';
import { writeJson } from '../disk/json-files.ts';
import { samePath } from '../disk/paths.ts';
import { readPointer, writePointer } from '../layout/pointer.ts';
import { verifyInstalledTree } from '../layout/trees.ts';
import { type ResolvedVersion, versionDirOf } from '../layout/versions.ts';
import { isoNow } from '../machine.ts';
import { PAYLOAD_COMPLETE_NAME } from '../names.ts';
import { incompletePayload, writingRoot } from './refusal.ts';
import type { InstallRun } from './run.ts';
import { stagePayloadTree } from './staging.ts';

interface VersionPlace {
  dir: string;
  /** Where the current version waits while the same version is installed again. */
  setAside?: string;
}

function freeAttemptDir({ machine, installDir, version }: InstallRun): string {
  for (let number = 1; ; number++) {
    const dir = versionDirOf(installDir, `${version}.attempt-${number}`);
    if (!machine.blockingFiles.exists(dir)) return dir;
  }
}

/** Frees the folder of the version's name, or else finds another one. */
export function makeRoom(run: InstallRun, payloadDir: string, prior: ResolvedVersion | null): VersionPlace {
  const { blockingFiles: files } = run.machine;
  const dir = versionDirOf(run.installDir, run.version);
  if (!files.exists(dir)) return { dir };
  const other = freeAttemptDir(run);
  if (samePath(dir, payloadDir)) return { dir: other };
  // The pointer's word counts too: its folder may only look incomplete because a file cannot be examined just now.
  const isCurrent = samePath(dir, prior?.dir ?? '') || readPointer(files, run.installDir)?.dir === run.version;
  if (!isCurrent) return { dir: dispose(files, run.guard, dir) ? dir : other };
  try {
    files.rename(dir, other);
    return { dir, setAside: other };
  } catch {
    return { dir: other };
  }
}

/** After a refusal: the new folder goes, and the current version returns to its place. */
export async function giveUpRoom(run: InstallRun, { dir, setAside }: VersionPlace, prior: ResolvedVersion | null) {
  const { machine, installDir, guard } = run;
  const { blockingFiles: files } = machine;
  dispose(files, guard, dir);
  if (!setAside) return;
  attempt(() => files.rename(setAside, dir));
  if (!files.exists(setAside)) return;
  // It has to stay where it is. Without a pointer to it, an older version might count as current.
  const pointer = { ...prior?.pointer, version: prior?.version, dir: baseName(setAside) };
  await writePointer(machine, installDir, pointer).catch(() => {});
}

/** Copies, checks and seals. The seal comes last, for the launcher starts any folder that has it. */
export async function writeVersion({ machine, version, result }: InstallRun, payloadDir: string, dir: string) {
  const { blockingFiles: disk } = machine;
  const { staged, files, bytes } = await stagePayloadTree(machine, { payloadDir, targetDir: dir });
  result.payloadEntries = staged;
  const [problem] = verifyInstalledTree(disk, dir).problems;
  if (problem) throw incompletePayload(problem);
  const seal = { version, completedAt: isoNow(machine), files, bytes };
  writingRoot(() => writeJson(disk, joinPath(dir, PAYLOAD_COMPLETE_NAME), seal));
}
