// Copies of the hub's program under their final names; the name decides which face a copy shows.
import type { BlockingFiles } from '../../platform/platform.ts';
import { retry } from '../disk/retry.ts';
import type { SetupMachine } from '../machine.ts';

export const BRIEF_PATIENCE = { budgetMs: 4000, pauseMs: 250 };

export function placeProgram(files: BlockingFiles, source: string, target: string) {
  files.copy(source, `${target}.new`);
  files.rename(`${target}.new`, target);
}

/** Whether it worked; an install without its uninstaller still runs. */
export const placeUninstaller = async ({ blockingFiles, clock }: SetupMachine, source: string, target: string) =>
  (await retry(clock, BRIEF_PATIENCE, () => placeProgram(blockingFiles, source, target))).ok;
