// The uninstall cannot run from the folder it deletes, so a copy of the program does it from the temp folder.
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { entriesPresent } from '../layout/trees.ts';
import { resolveCurrentVersion } from '../layout/versions.ts';
import { APP_EXE_NAME, HELPER_PAYLOAD_ENTRIES } from '../names.ts';

/** The folder to copy the helper from. */
export const resolveUninstallSourceDir = (files: BlockingFiles, installDir: string, fallback: string) =>
  resolveCurrentVersion(files, installDir)?.dir ?? fallback;

export function stageUninstallHelper(
  files: BlockingFiles,
  { sourceDir, helperDir }: { sourceDir: string; helperDir: string },
) {
  files.makeDir(helperDir);
  const staged = entriesPresent(files, sourceDir, HELPER_PAYLOAD_ENTRIES);
  for (const name of staged) files.copy(joinPath(sourceDir, name), joinPath(helperDir, name));
  const helperExe = joinPath(helperDir, APP_EXE_NAME);
  if (!files.exists(helperExe)) throw new Error(`The uninstaller's program was not found in ${sourceDir}.`);
  return { helperExe, staged };
}
