// Downloads the update and hands over to its Setup. That ends the hub.
import type { Answer } from '../../bridge/contract.ts';
import { messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import { installOutcomeDataDir } from '../data/folder.ts';
import { buildDetachedLaunchScript } from '../helpers/launch-scripts.ts';
import { quitAfter } from '../helpers/quit.ts';
import { startScript } from '../helpers/script-host.ts';
import { isoNow } from '../machine.ts';
import { writeUpdateHandoff } from '../records/handoff.ts';
import type { UpdateParts } from './settings.ts';

export function createUpdateDownload({ platform, mainDiag, settings }: UpdateParts) {
  const { app, updater } = platform;
  let underWay: Promise<Answer> | null = null;

  /** Tells the Setup which processes are about to leave, so that it waits for them. */
  async function announceHandoff() {
    const metrics = await app.processMetrics().catch(() => []);
    writeUpdateHandoff(platform, installOutcomeDataDir(platform), {
      at: isoNow(platform),
      fromVersion: app.version,
      toVersion: settings.lastDownloadedUpdateVersion(),
      pid: app.pid,
      childPids: metrics.map(({ pid }) => pid).filter(pid => pid !== app.pid),
    });
  }

  /** Through a script, so that the Setup is no child of the hub that it closes. */
  async function startDetached(targetExe: string) {
    const scriptPath = joinPath(app.folders.temp, `Zolvarin-Launch-Setup-${app.pid}.vbs`);
    const script = buildDetachedLaunchScript({ targetExe, args: ['--updated', '--force-run'], scriptPath });
    try {
      await startScript(platform, scriptPath, script);
      mainDiag('app', 'update hand-off launched detached via the one-shot intermediary');
      return true;
    } catch (error) {
      mainDiag(
        'app',
        `detached update hand-off failed, the updater's own install-on-quit takes over: ${messageOf(error)}`,
      );
      return false;
    }
  }

  async function downloadAndHandOver(): Promise<Answer> {
    const setupFile = (await updater.download()).find(file => /\.exe$/i.test(file));
    mainDiag('app', 'update downloaded; installing now');
    await announceHandoff();
    if (platform.os === 'windows' && setupFile && (await startDetached(setupFile))) quitAfter(platform, 250);
    else updater.installAndRestart();
    return { ok: true };
  }

  function failed(error: unknown): Answer {
    underWay = null;
    const detail = settings.updaterErrorDetail(error);
    mainDiag('app', `update download failed: ${detail}`);
    console.error('[brisvalegamehub] update download failed:', error);
    return { ok: false, error: 'download-failed', detail };
  }

  /** A second click must not start a second Setup. */
  return () => {
    underWay ??= downloadAndHandOver().catch(failed);
    return underWay;
  };
}
