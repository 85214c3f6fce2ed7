// Three switches in Settings that trade background motion for processor time.

import { settingsPanel } from '../../settings/api.ts';
import { on } from '../events.ts';
import { isUserAway } from '../shell/focus.ts';
import { settings } from '../stores/settings.ts';
import { pressSwitch } from '../ui/setting-switch.ts';

const toggleIdleSettle = () =>
  pressSwitch('idleSettle', {
    apply: isOn => (isOn ? settingsPanel.ask.idleSettleNoteActivity() : settingsPanel.ask.idleSettleWake()),
    on: 'Idle CPU settle on. After about 90 seconds without input the background calms down, and any input wakes it up.',
    off: 'Idle CPU settle off. The background stays animated as it is now.',
  });

const toggleLowCpuUnfocused = () =>
  pressSwitch('lowCpuUnfocused', {
    apply: isOn => {
      // Releases whether or not the user is away; switching on holds the background at once only
      // if the user has already left.
      if (!isOn) settingsPanel.ask.focusSettleRelease();
      else if (isUserAway()) settingsPanel.ask.focusSettleEngage();
    },
    on: 'Low CPU when not focused on. When you switch to another window, the background holds still until you come back.',
    off: 'Low CPU when not focused off. The background stays animated even when the app is not the focused window.',
  });

/**
 * Works the class out anew from the setting and the user's presence, so repeated calls do no harm.
 * It ignores the `isOn` of the switch: the new setting must be stored before `apply` runs. While
 * the class is there, bgMotionAllowed() answers false and the ambient gate stands still.
 */
const syncAnimPause = () =>
  document.documentElement.classList.toggle('anim-paused', settings.pauseAnimsUnfocused && isUserAway());

const togglePauseAnimsUnfocused = () =>
  pressSwitch('pauseAnimsUnfocused', {
    apply: syncAnimPause,
    on: 'Pause animations when not focused on. The background animations hold still while you are in another window.',
    off: 'Pause animations when not focused off. The background animations keep moving even when the app is not the focused window.',
  });

const SWITCHES = {
  'set-idle-toggle': toggleIdleSettle,
  'set-lowcpu-toggle': toggleLowCpuUnfocused,
  'set-animpause-toggle': togglePauseAnimsUnfocused,
};

export function startCpuSwitches() {
  // The buttons must be in the document by now; a missing one is passed over and gets no listener
  // later.
  for (const [id, toggle] of Object.entries(SWITCHES)) document.getElementById(id)?.addEventListener('click', toggle);
  on('userAway', syncAnimPause);
  on('userBack', syncAnimPause);
  // With the setting on, a page that starts while the user is away is paused without waiting for
  // an event.
  syncAnimPause();
}
