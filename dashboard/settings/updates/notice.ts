// Tells the user that an update waits: a glow, the status line, one toast, and a window once for each version.
import { byId } from '../../core/ui/dom.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { toast } from '../../core/ui/toast.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { onClick } from '../cards/controls.ts';

const WIZARD_RETRY_MS = 3000;

let isBusy = false;
let updateGlowNotified = false;
let updatePopupShownFor: string | null = null;

export function showUpdateStatus(text: string) {
  byId('update-status').textContent = text;
}

/** How the user's own update goes, also for a user who started it from the window. */
export function showUpdateProgress(text: string) {
  showUpdateStatus(text);
  byId('update-modal-msg').textContent = text;
}

/** While the user's own check or download runs. */
export function setUpdateBusy(isOn: boolean) {
  isBusy = isOn;
  for (const id of ['btn-check-update', 'btn-update-now']) byId<HTMLButtonElement>(id).disabled = isOn;
}

export const closeUpdatePopup = () => hideWindow(byId('update-modal'));

function maybeShowUpdatePopup(version: string) {
  if (version === updatePopupShownFor) return;
  if (document.getElementById('setup-wizard')?.classList.contains('open')) {
    setTimeout(markUpdateAvailable, WIZARD_RETRY_MS, version);
    return;
  }
  updatePopupShownFor = version;
  const update = version ? `Zolvarin v${version}` : 'A new Zolvarin update';
  byId('update-modal-msg').textContent =
    `${update} is ready to download. The app restarts on the new version when it installs.`;
  showWindow(byId('update-modal'));
}

/** An update that the user's own check found needs no window: its download starts at once. */
export function markUpdateAvailable(version: string, updatePopupFromButton = false) {
  // The user's own check is the one to tell about it.
  if (!updatePopupFromButton && isBusy) return;
  for (const id of ['btn-settings', 'set-tab-about']) byId(id).classList.add('has-update');
  showUpdateStatus(`Update ${version} is available — open Settings to download it.`);
  if (!updateGlowNotified) toast('A Zolvarin update is available.');
  updateGlowNotified = true;
  if (!updatePopupFromButton) maybeShowUpdatePopup(version);
}

export function startUpdateNotice() {
  onClick('btn-update-later', closeUpdatePopup);
  onClick('btn-update-now', () => byId('btn-check-update').click());
  dismissOnScrim(byId('update-modal'), closeUpdatePopup);
}
