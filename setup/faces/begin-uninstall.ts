// The second step of an uninstall. No program can delete the folder it runs from, so the uninstall face
// starts a copy in the temp folder, and leaves only once that copy has shown that it lives.
import type { Answer } from '../../bridge/contract.ts';
import { diagReason } from '../../common/words.ts';
import { joinPath, parentPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { waitUntilNone } from '../disk/retry.ts';
import { letPagesRead } from '../disk/rights.ts';
import { quitAfter } from '../helpers/quit.ts';
import { selfExePath } from '../launch-mode.ts';
import { resolvedSetupDir } from '../layout/install-dir.ts';
import { archiveIn } from '../layout/trees.ts';
import { APP_EXE_NAME } from '../names.ts';
import { resolveUninstallSourceDir, stageUninstallHelper } from '../uninstall/helper-staging.ts';
import { type FaceParts, inTemp, leaveRecord, startProgram } from './parts.ts';

/**
 * The failure text in startHelper says "within 20s" in words of its own, so a change of budgetMs
 * has to be made there too.
 */
const ACKNOWLEDGEMENT_WAIT = { budgetMs: 20_000, pauseMs: 150 };

/** Answers the helper's program. */
async function stageHelper(platform: Platform, installDir: string) {
  const files = platform.blockingFiles;
  // The clock's time in the name gives an attempt its own folder, so an acknowledgement file left
  // by an earlier helper cannot pass for this one's.
  const helperDir = inTemp(platform, `Zolvarin-Uninstall-${platform.clock.now()}`);
  const sourceDir = resolveUninstallSourceDir(files, installDir, parentPath(selfExePath(platform)));
  files.makeDir(helperDir);
  await letPagesRead(platform, helperDir);
  // An install folder with an archive is staged by stageUninstallHelper. Without one the running
  // program is copied alone, under the hub's program name.
  if (files.exists(archiveIn(sourceDir))) return stageUninstallHelper(files, { sourceDir, helperDir }).helperExe;
  const helperExe = joinPath(helperDir, APP_EXE_NAME);
  files.copy(selfExePath(platform), helperExe);
  return helperExe;
}

/** Answers why the helper did not start; "" when it did. */
async function startHelper(platform: Platform, helperExe: string, installDir: string, keepData: boolean) {
  // The path lies beside the helper and is also sent to it as --uninstall-ack, so both sides mean
  // the same file.
  const ackPath = joinPath(parentPath(helperExe), 'helper-started.json');
  try {
    // A start that goes through proves only that Windows took the command. The wait below decides
    // whether the helper counts as running.
    await startProgram(platform, helperExe, [
      '--brisvale-uninstall-helper',
      `--install-dir=${installDir}`,
      `--data-choice=${keepData ? 'keep' : 'delete'}`,
      `--uninstall-ack=${ackPath}`,
    ]);
  } catch (error) {
    return diagReason(error);
  }
  // The wait runs until a list is empty, so the list holds the files not there yet: [ackPath]
  // before the helper answers, [] after.
  const missing = (paths: string[]) => paths.filter(path => !platform.blockingFiles.exists(path));
  const stillMissing = await waitUntilNone(platform.clock, ACKNOWLEDGEMENT_WAIT, missing([ackPath]), missing);
  return stillMissing.length ? 'no start acknowledgement within 20s' : '';
}

async function handOver(
  { platform, mainDiag, launch }: FaceParts,
  keepData: boolean,
): Promise<Answer<{ dryRun?: true }>> {
  const installDir = resolvedSetupDir(platform, launch);
  // A sandbox run ends here: it writes down what would have been asked for, and no helper is
  // staged or started.
  if (launch.sandboxRoot) {
    leaveRecord(platform, launch.sandboxRoot, 'uninstall-intent.json', { installDir, keepData });
    return { ok: true, dryRun: true };
  }
  // Staging finishes before the start is tried. If staging throws, the error passes this function
  // by and beginUninstall turns it into an answer; a failed start comes back as text.
  const failure = await startHelper(platform, await stageHelper(platform, installDir), installDir, keepData);
  if (failure) {
    mainDiag('setup', `uninstall helper did not start: ${failure}`);
    return { ok: false, error: 'The uninstaller could not start. Nothing was removed.' };
  }
  mainDiag('setup', `uninstall helper started (${keepData ? 'keep data' : 'delete everything'})`);
  return { ok: true };
}

export async function beginUninstall(parts: FaceParts, keepData: boolean): Promise<Answer<{ dryRun?: true }>> {
  try {
    const answer = await handOver(parts, keepData);
    // A failed answer keeps the face open so that the page can show it. A dry run is ok too, so it
    // also quits. The quit is asked for before the answer is returned, and the 400 ms leave time
    // for it to reach the page.
    if (answer.ok) quitAfter(parts.platform, 400);
    return answer;
  } catch (error) {
    parts.mainDiag('setup', `uninstall helper could not be staged: ${diagReason(error)}`);
    return { ok: false, error: 'The uninstaller could not start.' };
  }
}
