// The Settings window: its tabs, and the repaint of every control from the settings record.

import { byId } from '../core/dom.ts';
import { dismissOnScrim } from '../core/scrim.ts';
import { ensureAudio, sndBack, sndFocus } from '../core/sounds.ts';
import { hideWindow, showWindow } from '../core/windows.ts';
import { library } from '../library/api.ts';
import { syncAppearanceUI } from './appearance-card.ts';
import { syncSwitches } from './faces.ts';
import { syncSoundUI } from './sound-card.ts';
import { syncFullscreenSwitch } from './window-mode.ts';

let isOpen = false;

/** Remembered until the page goes. */
let settingsTab = 'app';

const cards = () => [...byId('set-cards').children] as HTMLElement[];
const tabs = () => [...document.querySelectorAll<HTMLElement>('.set-tab')];

export const settingsOpen = () => isOpen;

export function syncSettingsUI() {
  syncAppearanceUI();
  syncSoundUI();
  syncSwitches();
  library.ask.syncProfileUI();
}

export function setSettingsTab(tab: string) {
  settingsTab = tab || 'app';
  byId('set-cards').dataset.tab = settingsTab;
  for (const button of tabs()) {
    const isChosen = button.dataset.setTab === settingsTab;
    button.classList.toggle('on', isChosen);
    button.setAttribute('aria-selected', String(isChosen));
  }
  for (const card of cards()) card.classList.toggle('hidden', card.dataset.setCard !== settingsTab);
}

export function openSettings(tab = settingsTab) {
  isOpen = true;
  showWindow(byId('settings-modal'));
  setSettingsTab(tab);
  syncSettingsUI();
  syncFullscreenSwitch();
}

export function closeSettings() {
  if (!isOpen) return;
  isOpen = false;
  hideWindow(byId('settings-modal'));
  sndBack();
}

function press(act: () => void) {
  return () => {
    ensureAudio();
    sndFocus();
    act();
  };
}

export function startPanel() {
  const filled = new Set(cards().map(card => card.dataset.setCard));
  for (const tab of tabs()) {
    tab.classList.toggle('hidden', !filled.has(tab.dataset.setTab));
    tab.addEventListener(
      'click',
      press(() => setSettingsTab(tab.dataset.setTab ?? '')),
    );
  }
  byId('btn-settings').addEventListener(
    'click',
    press(() => openSettings()),
  );
  byId('set-close').addEventListener('click', closeSettings);
  dismissOnScrim(byId('settings-modal'), closeSettings);
}
