// What the Settings feature starts with: the ambient look as the user chose it, then the window to change it.
import { settingsPanel } from './api.ts';
import { createAppearance } from './appearance.ts';
import { startAppearanceCard } from './appearance-card.ts';
import { startAurora } from './aurora.ts';
import { initGoldFlakes } from './flakes.ts';
import { focusSettleEngage, focusSettleRelease, idleSettleWake, startIdleSettle } from './idle.ts';
import { closeSettings, openSettings, settingsOpen, startPanel, syncSettingsUI } from './panel.ts';
import { startSoundCard } from './sound-card.ts';
import { startWindowMode } from './window-mode.ts';

const RESIZE_PAUSE_MS = 350;

export function startSettings() {
  startWindowMode();
  const applyAppearance = createAppearance(initGoldFlakes());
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
  settingsPanel.offer({
    applyAppearance,
    openSettings,
    closeSettings,
    settingsOpen,
    syncSettingsUI,
    idleSettleNoteActivity: idleSettleWake,
    idleSettleWake,
    focusSettleEngage,
    focusSettleRelease,
  });
}
