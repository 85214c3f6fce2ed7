// One install or update as the Setup page asks for it: where it goes, the engine's run, and the record of it.
import type { Answer } from '../../bridge/contract.ts';
import type { InstallDone, InstallOptions, SetupProgress } from '../../bridge/setup.ts';
import { isRecord } from '../../common/records.ts';
import { diagReason } from '../../common/words.ts';
import { joinPath, parentPath } from '../../platform/paths.ts';
import { installOutcomeDataDir } from '../data/folder.ts';
import { isOrLiesInside, samePath } from '../disk/paths.ts';
import { performInstall } from '../install/ladder.ts';
import { installErrorCause, plainInstallReason, refusal } from '../install/refusal.ts';
import { selfExePath } from '../launch-mode.ts';
import { installRootFor, probeInstallDir, resolvedSetupDir } from '../layout/install-dir.ts';
import {
  CANONICAL_FOLDER_NAME,
  DATA_DIRNAME,
  HOST_EXE_NAME,
  LEGACY_FOLDER_NAME,
  OLDER_DATA_DIRNAMES,
} from '../names.ts';
import { installCompletionNotes } from '../records/events.ts';
import { clearUpdateHandoff, readUpdateHandoff, type UpdateHandoff } from '../records/handoff.ts';
import { createSetupAdapter } from '../registration/adapter.ts';
import type { FaceParts } from './parts.ts';
import type { createAttemptRecords } from './records.ts';

interface InstallParts extends FaceParts {
  persistOutcome: ReturnType<typeof createAttemptRecords>['persistOutcome'];
  sendSetupProgress(progress: SetupProgress): void;
}

/**
 * Takes a drive alone or with a slash (D:, D:\Hub, D:/Hub), a network path with two backslashes,
 * and a path from "/". It refuses Games, \Hub and D:Hub, which depend on the current folder or
 * drive.
 */
const FULL_PATH = /^([a-z]:($|[\\/])|\\\\|\/)/i;

/**
 * Builds the one log line for a failed install. Pieces without a value turn falsy and are filtered
 * out, so an error with no known cause leaves just the first sentence.
 */
function failureLine(stage: string, error: unknown) {
  const { code, message, file, sourceFile } = installErrorCause(error);
  // The retry figures are read from the thrown error itself, not from its cause. An error that is
  // not a record gets an empty object, so the bracket with the attempts falls away.
  const { attempts, elapsedMs } = isRecord(error) ? error : ({} as Record<string, unknown>);
  const cause = [code, message, file].filter(Boolean).join(' | ');
  // With attempts 3 and elapsedMs 1234.6 the last bracket reads "[attempts: 3, elapsed: 1235ms]".
  // An elapsed time that is no number counts as 0.
  return [
    `install failed during ${stage}: ${diagReason(error)}`,
    cause && `[cause: ${cause}]`,
    sourceFile && `[sourceFile: ${sourceFile}]`,
    Number.isFinite(attempts) && `[attempts: ${attempts}, elapsed: ${Math.round(Number(elapsedMs) || 0)}ms]`,
  ]
    .filter(Boolean)
    .join(' ');
}

export function createInstall({ platform, mainDiag, launch, persistOutcome, sendSetupProgress }: InstallParts) {
  const { app, env, blockingFiles: files } = platform;

  // Settles the root in a fixed order: an install already there wins, then the typed folder, then
  // the default. A refusal is thrown, so it reaches the page by the same way as a failure of the
  // engine.
  function installRoot(typed = '') {
    const resolved = resolvedSetupDir(platform, launch);
    // A second folder would leave the first install behind, whose shortcuts then open its old Setup.
    if (probeInstallDir(files, resolved)) return resolved;
    // A field left empty or filled with spaces means the default folder.
    const chosen = typed.trim() || resolved;
    // It would land below our working folder, which is the temp folder.
    if (!FULL_PATH.test(chosen)) throw refusal('root-unwritable', new Error('the folder is not a full path'));
    // Outside the sandbox the root may become a subfolder of what was typed, so D:\Games turns
    // into D:\Games\Zolvarin. The check against the data folders below therefore looks at the root
    // and not at the typed text.
    const root = launch.sandboxRoot ? chosen : installRootFor(files, chosen);
    // The hub would take the program for its library, and deletes the older data folders at every start.
    const dataDirs = [DATA_DIRNAME, ...OLDER_DATA_DIRNAMES].map(name => joinPath(app.folders.appData, name));
    if (dataDirs.some(folder => isOrLiesInside(root, folder)))
      throw refusal('root-unwritable', new Error('the folder lies in a data folder'));
    return root;
  }

  /** A copy may still run from a sibling under either of the product's names. */
  function watchedFolders(installDir: string) {
    const siblings = [LEGACY_FOLDER_NAME, CANONICAL_FOLDER_NAME].map(name => joinPath(parentPath(installDir), name));
    // The install folder can bear one of the two names itself; samePath keeps it from being listed
    // twice.
    return [installDir, ...siblings.filter(folder => files.exists(folder) && !samePath(folder, installDir))];
  }

  async function runEngine(options: InstallOptions, handoff: UpdateHandoff | null, onStep: typeof sendSetupProgress) {
    // Runs before the engine is called, so a refused folder ends the attempt with nothing copied
    // and the stage still at "Starting".
    const installDir = installRoot(options.installDir);
    // For a portable Setup this is the unpack folder, where the host tool is also looked for. The
    // program to install comes from selfExePath unless the environment names a payload.
    const sourceDir = parentPath(app.exePath);
    // A shortcut choice that was not sent counts as yes; only an explicit false leaves the
    // shortcut out.
    return performInstall(platform, {
      sourceExe: env.ZOLVARIN_SETUP_PAYLOAD || selfExePath(platform),
      sourceDir,
      installDir,
      adapter: createSetupAdapter(platform, launch.sandboxRoot),
      version: app.version,
      createDesktop: options.desktop !== false,
      createStartMenu: options.startMenu !== false,
      handoff,
      watchDirs: watchedFolders(installDir),
      hostToolPath: joinPath(sourceDir, HOST_EXE_NAME),
      onProgress: (percent, text) => onStep({ percent, text }),
    });
  }

  return async function install(options: InstallOptions): Promise<Answer<InstallDone>> {
    // Read once, before the engine runs, so the record, the engine and the clean-up at the end all
    // go by the same marker.
    const handoff = readUpdateHandoff(platform, installOutcomeDataDir(platform));
    // Both the good and the bad record take these fields. handoffDetached is null without a
    // marker, false when the marker's process is still our parent, and true when it is another.
    const origin = {
      flow: handoff ? 'updater' : 'standalone',
      handoffDetached: handoff && app.parentPid !== handoff.pid,
    };
    let installStage = 'Starting';
    try {
      const result = await runEngine(options, handoff, progress => {
        // Remembers the last text shown, because a thrown error does not say how far the run had
        // come. A step with an empty text leaves the former stage standing.
        installStage = progress.text || installStage;
        sendSetupProgress(progress);
      });
      // Written before the answer goes out, so the record is there by the time the page can ask
      // for a report.
      persistOutcome({ ...result, ...origin, stage: 'Complete' });
      const { installDir, exePath, renamedFrom, renameFallback, sweepLeftovers, shortcutFailures } = result;
      const notes = installCompletionNotes(result.events);
      return { ok: true, installDir, exePath, renamedFrom, renameFallback, sweepLeftovers, shortcutFailures, notes };
    } catch (err) {
      mainDiag('setup', failureLine(installStage, err));
      // The record gets the error itself, while the page is given only a fixed sentence and, where
      // there is one, a plain reason.
      persistOutcome({
        ...origin,
        ok: false,
        stage: installStage,
        err,
        closeVerdict: isRecord(err) ? err.closeVerdict : null,
      });
      const reason = plainInstallReason(err);
      const error = 'The install could not finish. Your existing Zolvarin and your data were not changed.';
      // An empty reason is left out of the answer altogether, so the page can go by whether the
      // field is there.
      return { ok: false, error, ...(reason && { reason }) };
    } finally {
      // Or a later run by hand would be taken for this update.
      if (handoff) clearUpdateHandoff(platform, installOutcomeDataDir(platform));
    }
  };
}
