// "Check for updates": asks the host, downloads what it finds, and else sends the user to the release page.
import { askHost, desktop, hasDesktop } from '../../core/desktop.ts';
import { settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { onClick } from '../cards/controls.ts';
import { markUpdateAvailable, setUpdateBusy, showUpdateProgress, showUpdateStatus } from './notice.ts';

/**
 * Also serves as a mark: syncUpdateUI compares the status with it to tell whether the line is free
 * to change.
 */
const RESTING = 'Check any time for the newest version.';

const FAILED = {
  check: 'Update check failed — check the connection and try again.',
  download: "The update couldn't be downloaded in the app — the release page will open in your browser instead.",
};

const checkButton = () => byId<HTMLButtonElement>('btn-check-update');

/** Touches only the resting text: progress, results and warnings stay. */
export function syncUpdateUI() {
  if (!hasDesktop) {
    showUpdateStatus("In-app updates aren't available in this build. Grab new releases from the GitHub repo instead.");
    checkButton().disabled = true;
  } else if (['', RESTING].includes(byId('update-status').textContent ?? '')) {
    // An empty line counts as resting too, so the hint comes back once diagnostics are on. A text
    // such as "Checking for updates…" matches neither and is left alone.
    showUpdateStatus(settings.diagnostics ? RESTING : '');
  }
}

/** The updater's raw error goes to the console only. */
function showFailure(step: keyof typeof FAILED, error: unknown, detail?: string) {
  console.warn(`[brisvalegamehub] update ${step} failed:`, error);
  // The detail is added only with diagnostics on, and only if there is one.
  showUpdateProgress(settings.diagnostics && detail ? `${FAILED[step]} Diagnostics: ${detail}` : FAILED[step]);
}

async function download(version: string) {
  markUpdateAvailable(version, true);
  showUpdateProgress(`Update ${version} is available — downloading…`);
  const asked = desktop?.downloadUpdate?.();
  if (!asked) return;
  // A rejected call is turned into the same shape as a failure the host reports, so both take the
  // path below.
  const answer = await asked.catch(error => ({ ok: false as const, error, detail: error?.message }));
  if (answer?.ok !== false) {
    return showUpdateProgress('Update downloaded — installing now. The app will restart on the new version.');
  }
  // The message announces the release page, which the next line asks the host to open.
  showFailure('download', answer.error || 'download-failed', answer.detail);
  void askHost('openReleasePage');
}

async function check() {
  showUpdateProgress('Checking for updates…');
  const asked = desktop?.checkForUpdate?.();
  if (!asked) return showUpdateProgress("Update check isn't available in this build.");
  const { error, detail, needsToken, available, version } = (await asked) ?? {};
  // The order decides: an error ends the check before the other fields are looked at, and
  // needsToken sends the user to the browser even if a version is available.
  if (error) return showFailure('check', error, detail);
  if (needsToken) {
    showUpdateProgress(
      "The app couldn't download the update itself, so the latest release page is opening in your browser instead.",
    );
    return void askHost('openReleasePage');
  }
  // The download is returned, not just started, so the caller waits for it and the button stays
  // busy until it ends.
  if (available) return download(version ?? '');
  showUpdateProgress(version ? `You're up to date (v${version}).` : "You're up to date.");
}

export function startUpdateCheck() {
  onClick('btn-check-update', async () => {
    setUpdateBusy(true);
    // Failures are caught here, so the busy state is lifted after a failed check as well.
    await check().catch(error => showFailure('check', error));
    setUpdateBusy(false);
  });
  // Sets the first text, or disables the button where there is no desktop host.
  syncUpdateUI();
}
