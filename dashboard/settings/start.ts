// What the Settings feature starts with: the ambient look, as the user chose it.
import { settingsPanel } from './api.ts';
import { createAppearance } from './appearance.ts';
import { startAurora } from './aurora.ts';
import { initGoldFlakes } from './flakes.ts';

const RESIZE_PAUSE_MS = 350;

export function startSettings() {
  const applyAppearance = createAppearance(initGoldFlakes());
  applyAppearance();
  startAurora();
  settingsPanel.offer({ applyAppearance });

  let resizing: ReturnType<typeof setTimeout> | undefined;
  addEventListener('resize', () => {
    clearTimeout(resizing);
    resizing = setTimeout(applyAppearance, RESIZE_PAUSE_MS);
  });
}
