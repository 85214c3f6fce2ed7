// What every piece of a Setup face works with.
import type { WriteDiag } from '../../common/diag.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { sanitizedEnv } from '../helpers/environment.ts';
import type { Launch } from '../launch-mode.ts';
import { SETUP_DATA_DIRNAME } from '../names.ts';

export interface FaceParts {
  platform: Platform;
  mainDiag: WriteDiag;
  launch: Launch;
  iconPath: string;
}

export const inTemp = ({ app }: Platform, name: string) => joinPath(app.folders.temp, name);

/** The faces' own folder; it also takes the evidence that has no other place. */
export const setupDataDir = (platform: Platform) => inTemp(platform, SETUP_DATA_DIRNAME);

/** Writes plain JSON, with the folder when that is missing. */
export function leaveRecord({ blockingFiles }: Platform, folder: string, name: string, record: object) {
  blockingFiles.makeDir(folder);
  blockingFiles.write(joinPath(folder, name), JSON.stringify(record));
}

/** Detached, and by default in the temp folder: a working folder cannot be removed, and ours may lie in the install. */
export const startProgram = (
  { commands, env, app }: Platform,
  program: string,
  args: string[],
  cwd = app.folders.temp,
) => commands.start(program, args, { cwd, env: sanitizedEnv(env) });
