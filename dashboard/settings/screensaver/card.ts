// The Screensaver card: on or off, and after how long.

import { playbackDiag } from '../../core/diag.ts';
import { SCREENSAVER_MINUTES, saveSettings, settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { ddSetValue } from '../../core/ui/dropdowns.ts';
import { flipSetting } from '../../core/ui/setting-switch.ts';
import { toast } from '../../core/ui/toast.ts';
import { onClick } from '../cards/controls.ts';
import { ssDismiss } from './screensaver.ts';

const minutesChoice = () => byId<HTMLSelectElement>('set-screensaver-minutes');

/**
 * The wait cannot be chosen while the screensaver is off, but its stored value still shows.
 */
export function syncScreensaverCard() {
  minutesChoice().disabled = !settings.screensaver;
  ddSetValue(minutesChoice(), String(settings.screensaverMinutes));
}

const logChange = (change: string) => playbackDiag('screensaver', `setting changed: ${change}`);

function toggleScreensaver() {
  const isOn = flipSetting('screensaver');
  const minutes = settings.screensaverMinutes;
  // Takes down a screensaver that is up, and drops one whose first picture is still loading. Later
  // starts are refused by ssEngage, which reads the setting itself.
  if (!isOn) ssDismiss();
  logChange(isOn ? `on, starts after ${minutes} minutes idle` : 'off');
  const wait = minutes === 60 ? '1 hour' : `${minutes} minutes`;
  toast(isOn ? `Screensaver on. It starts after ${wait} idle.` : 'Screensaver off.');
}

function chooseMinutes() {
  // The value is a string and counts only if it equals an offered number. Text such as "abc"
  // becomes NaN, matches nothing, and leaves the setting unsaved.
  const minutes = SCREENSAVER_MINUTES.find(offered => offered === Number(minutesChoice().value));
  if (!minutes) return;
  // The idle check reads this at every run, so a new wait holds from the next check on.
  settings.screensaverMinutes = minutes;
  saveSettings();
  logChange(`starts after ${minutes} minutes idle`);
}

export function startScreensaverCard() {
  onClick('set-screensaver-toggle', toggleScreensaver);
  minutesChoice().addEventListener('change', chooseMinutes);
}
