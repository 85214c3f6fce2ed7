// The Settings window: its tabs, and the repaint of every control from the settings record.

import { announce } from '../core/events.ts';
import { sndBack } from '../core/sound/sounds.ts';
import { byId } from '../core/ui/dom.ts';
import { onPress } from '../core/ui/press.ts';
import { dismissOnScrim } from '../core/ui/scrim.ts';
import { hideWindow, showWindow } from '../core/ui/windows.ts';
import { library } from '../library/api.ts';
import { syncAppearanceUI } from './cards/appearance.ts';
import { syncSwitches } from './cards/controls.ts';
import { syncSoundUI } from './cards/sound.ts';
import { syncFullscreenSwitch } from './cards/window-mode.ts';
import { syncFreezeBackdropToggle } from './diagnostics/card.ts';
import { ensureFeedbackForm } from './feedback/feedback.ts';
import { ensureRoadmap } from './feedback/roadmap.ts';
import { syncScreensaverCard } from './screensaver/card.ts';
import { syncUpdateUI } from './updates/check.ts';

/**
 * Shared by openSettings and closeSettings and read by other features through settingsOpen.
 */
let isOpen = false;

/** Remembered until the page goes. */
let settingsTab = 'app';

const cards = () => [...byId('set-cards').children] as HTMLElement[];
const tabs = () => [...document.querySelectorAll<HTMLElement>('.set-tab')];

export const settingsOpen = () => isOpen;

/**
 * Paints the controls from the stored settings, so it can run at any time, whether or not the
 * window is open. The announcement goes out last, when the calls before it have been made.
 */
export function syncSettingsUI() {
  syncAppearanceUI();
  syncSoundUI();
  syncSwitches();
  syncFreezeBackdropToggle();
  syncScreensaverCard();
  library.ask.syncProfileUI();
  announce('settingsSynced');
}

function setSettingsTab(tab: string) {
  // A button without a data-set-tab hands over an empty string through startPanel, and that falls
  // back to 'app'.
  settingsTab = tab || 'app';
  byId('set-cards').dataset.tab = settingsTab;
  for (const button of tabs()) {
    const isChosen = button.dataset.setTab === settingsTab;
    button.classList.toggle('on', isChosen);
    button.setAttribute('aria-selected', String(isChosen));
  }
  // Cards are matched by value, so several cards can share one tab.
  for (const card of cards()) card.classList.toggle('hidden', card.dataset.setCard !== settingsTab);
  byId('set-scroll').scrollTop = 0;
  if (settingsTab === 'feedback') ensureFeedbackForm();
  if (settingsTab === 'roadmap') void ensureRoadmap();
  announce('settingsTabShown', settingsTab);
}

/**
 * The default is read at each call, so opening without a tab returns to the one shown last.
 */
export function openSettings(tab = settingsTab) {
  isOpen = true;
  showWindow(byId('settings-modal'));
  setSettingsTab(tab);
  syncSettingsUI();
  syncFullscreenSwitch();
  syncUpdateUI();
  announce('settingsOpened');
}

export function closeSettings() {
  // The close button, the scrim and other features can all ask for this. Without the check, a call
  // on a closed window would play the back sound again.
  if (!isOpen) return;
  isOpen = false;
  hideWindow(byId('settings-modal'));
  sndBack();
}

export function startPanel() {
  for (const tab of tabs()) onPress(tab, () => setSettingsTab(tab.dataset.setTab ?? ''));
  // The wrapper keeps anything onPress might pass from being taken for the tab.
  onPress(byId('btn-settings'), () => openSettings());
  byId('set-close').addEventListener('click', closeSettings);
  dismissOnScrim(byId('settings-modal'), closeSettings);
}
