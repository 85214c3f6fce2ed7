// The note that the hub leaves for the Setup of an update: which processes are about to end by themselves.
import { attempt } from '../../common/attempt.ts';
import { isRecord } from '../../common/records.ts';
import { joinPath } from '../../platform/paths.ts';
import { readJson, writeJson } from '../disk/json-files.ts';
import type { SetupMachine } from '../machine.ts';

export const UPDATE_HANDOFF_FILE = 'update-handoff.json';
const UPDATE_HANDOFF_MAX_AGE_MS = 600_000;

export interface UpdateHandoff {
  at: string;
  fromVersion: string;
  toVersion: string | null;
  pid: number;
  childPids: number[];
}

export function writeUpdateHandoff({ blockingFiles: files }: SetupMachine, folder: string, marker: UpdateHandoff) {
  return attempt(() => {
    files.makeDir(folder);
    writeJson(files, joinPath(folder, UPDATE_HANDOFF_FILE), marker);
    return true;
  }, false);
}

/** A marker that nobody cleared stops counting by its age. */
export function readUpdateHandoff(
  { blockingFiles, clock }: SetupMachine,
  folder: string,
  maxAgeMs = UPDATE_HANDOFF_MAX_AGE_MS,
): UpdateHandoff | null {
  const marker = folder && readJson(blockingFiles, joinPath(folder, UPDATE_HANDOFF_FILE));
  if (!isRecord(marker)) return null;
  const ageMs = clock.now() - Date.parse(String(marker.at));
  return ageMs >= 0 && ageMs <= maxAgeMs ? (marker as unknown as UpdateHandoff) : null;
}

export function clearUpdateHandoff({ blockingFiles }: SetupMachine, folder: string) {
  if (folder) attempt(() => blockingFiles.remove(joinPath(folder, UPDATE_HANDOFF_FILE)));
}
