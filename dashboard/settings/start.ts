// What the Settings feature starts with: the ambient look as the user chose it, then the window to change it.

import { createAppearance } from './ambience/appearance.ts';
import { startAurora } from './ambience/aurora.ts';
import { initGoldFlakes } from './ambience/flakes.ts';
import { focusSettleEngage, focusSettleRelease, idleSettleWake, startIdleSettle } from './ambience/idle.ts';
import { settingsPanel } from './api.ts';
import { startAppearanceCard } from './cards/appearance.ts';
import { startSoundCard } from './cards/sound.ts';
import { startWindowMode } from './cards/window-mode.ts';
import { closeSettings, openSettings, settingsOpen, startPanel, syncSettingsUI } from './panel.ts';
import { pollForUpdates } from './updates/poll.ts';

const RESIZE_PAUSE_MS = 350;

/** Exists once the canvases do; the door is open before that, and stays open when they fail. */
let applyAppearance: (withFade?: boolean) => void = () => {};

settingsPanel.offer(
  {
    applyAppearance: withFade => applyAppearance(withFade),
    openSettings,
    closeSettings,
    settingsOpen,
    syncSettingsUI,
    pollForUpdates,
    idleSettleNoteActivity: idleSettleWake,
    idleSettleWake,
    focusSettleEngage,
    focusSettleRelease,
  },
  { toCome: ['closeUpdatePopup', 'closeNotesModal', 'markUpdateAvailable', 'showUpdateStatus'] },
);

export function startSettings() {
  startWindowMode();
  applyAppearance = createAppearance(initGoldFlakes());
  applyAppearance();
  startAurora();

  let resizing: ReturnType<typeof setTimeout> | undefined;
  addEventListener('resize', () => {
    clearTimeout(resizing);
    resizing = setTimeout(applyAppearance, RESIZE_PAUSE_MS);
  });

  startPanel();
  startAppearanceCard(applyAppearance);
  startSoundCard();
  startIdleSettle();
}
