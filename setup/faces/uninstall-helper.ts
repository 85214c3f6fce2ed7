// The last step of an uninstall, in a copy in the temp folder: close the hub, clean up, report, and remove itself.
import { attempt } from '../../common/attempt.ts';
import { diagReason } from '../../common/words.ts';
import { baseName, joinPath, parentPath } from '../../platform/paths.ts';
import { closeAppProcesses } from '../closing/close.ts';
import { realDataDir } from '../data/folder.ts';
import { deleteSelf, deleteSelfTree, isStagedHelperDir } from '../helpers/self-delete.ts';
import { selfExePath } from '../launch-mode.ts';
import { resolvedSetupDir } from '../layout/install-dir.ts';
import { isoNow } from '../machine.ts';
import { HOST_EXE_NAME } from '../names.ts';
import { createSetupAdapter } from '../registration/adapter.ts';
import { performUninstallCleanup, scheduleRemoval, type UninstallReport } from '../uninstall/cleanup.ts';
import { type FaceParts, leaveRecord, setupDataDir } from './parts.ts';
import { showUninstallDoneWindow } from './windows.ts';

const CLOSING = { gracefulMs: 5000, forceWaitMs: 5000, handoffBudgetMs: 0 };
/** A process that has ended still holds its files for a moment. */
const SETTLING_MS = 600;

const failureReport = (error: unknown, dataKept: boolean): UninstallReport & { detail: string } => ({
  ok: false,
  error: 'The uninstaller hit a problem and stopped. Nothing further was removed.',
  detail: diagReason(error),
  removed: [],
  dataKept,
  parentRemoved: false,
  shortcuts: { removed: [], stragglers: [] },
  installDirRemoved: false,
  registrationRemoved: false,
  residueScheduled: false,
  refusals: [],
  stragglers: [],
  stragglerLabels: [],
});

export function createUninstallHelper(parts: FaceParts) {
  const { platform, mainDiag, launch } = parts;
  const { app, env, clock, blockingFiles } = platform;
  const { args, sandboxRoot } = launch;
  const helperDir = parentPath(selfExePath(platform));
  const keepData = args.dataChoice !== 'delete';
  let uninstallReport: UninstallReport | null = null;
  let uninstallFinished: Promise<void> | null = null;

  /** The uninstall face waits for this file. */
  function acknowledge() {
    const started = { at: isoNow(platform), pid: app.pid };
    if (args.ackPath) attempt(() => leaveRecord(platform, parentPath(args.ackPath), baseName(args.ackPath), started));
  }

  const leaveReport = (folder: string, report: object) =>
    attempt(() => leaveRecord(platform, folder, 'uninstall-report.json', report));

  async function runUninstallCleanup() {
    const installDir = args.installDirArg || resolvedSetupDir(platform, launch);
    await closeAppProcesses(platform, [installDir], { ...CLOSING, hostToolPath: joinPath(helperDir, HOST_EXE_NAME) });
    await clock.sleep(SETTLING_MS);
    const adapter = createSetupAdapter(platform, sandboxRoot);
    const dataDir = realDataDir(platform);
    const report = await performUninstallCleanup(platform, { installDir, adapter, dataDir, keepData, helperDir });
    const verdict = report.ok ? 'complete' : `incomplete: ${report.error ?? 'unknown reason'}`;
    mainDiag('setup', `uninstall cleanup ${verdict}`);
    return report;
  }

  function cleanupFailed(error: unknown) {
    mainDiag('setup', `uninstall failed: ${diagReason(error)}`);
    return failureReport(error, keepData || blockingFiles.exists(realDataDir(platform)));
  }

  async function helperDeleteSelf() {
    // Outside a packaged build, our program file is the runtime of whoever develops it.
    if (sandboxRoot || !app.packaged) return;
    if (!isStagedHelperDir(platform, helperDir)) return deleteSelf(platform, selfExePath(platform));
    if ((await deleteSelfTree(platform, helperDir)) || uninstallReport?.residueScheduled) return;
    // Newer versions of Windows run no VBScript.
    const adapter = createSetupAdapter(platform, '');
    await scheduleRemoval(platform, { paths: [helperDir], root: parentPath(helperDir), adapter, helperDir });
  }

  function finishUninstall() {
    uninstallFinished ??= helperDeleteSelf()
      .catch(() => {})
      .then(() => attempt(() => app.quit()));
    return uninstallFinished;
  }

  async function runUninstallHelper() {
    acknowledge();
    uninstallReport = await runUninstallCleanup().catch(cleanupFailed);
    leaveReport(sandboxRoot || setupDataDir(platform), uninstallReport);
    if (sandboxRoot && env.ZOLVARIN_UNINSTALL_POPUP !== '1') return finishUninstall();
    showUninstallDoneWindow(parts).on('closed', () => void finishUninstall());
  }

  function lastResort(error: unknown) {
    const detail = diagReason(error);
    mainDiag('setup', `uninstall helper failed before it could report: ${detail}`);
    leaveReport(setupDataDir(platform), {
      ok: false,
      error: 'The uninstaller stopped before it could finish.',
      detail,
    });
    attempt(() => app.quit());
  }

  return {
    run: () => runUninstallHelper().catch(lastResort),
    getUninstallResult: () => uninstallReport,
    finishUninstall,
  };
}
