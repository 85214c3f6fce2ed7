// What the Settings feature starts with: the ambient look as the user chose it, then the window to change it.

import { debounced } from '../core/debounced.ts';
import { exposeHooks } from '../core/hooks.ts';
import { startAbout } from './about/about.ts';
import { createAppearance } from './ambience/appearance.ts';
import { startAurora } from './ambience/aurora.ts';
import { initGoldFlakes } from './ambience/flakes.ts';
import { focusSettleEngage, focusSettleRelease, idleSettleWake, startIdleSettle } from './ambience/idle.ts';
import { settingsPanel } from './api.ts';
import { startAppearanceCard } from './cards/appearance.ts';
import { startSoundCard } from './cards/sound.ts';
import { startWindowMode } from './cards/window-mode.ts';
import { startDiagnosticsCard } from './diagnostics/card.ts';
import { sampleFrames } from './diagnostics/frames.ts';
import { startFeedback } from './feedback/feedback.ts';
import { closeSettings, openSettings, settingsOpen, startPanel, syncSettingsUI } from './panel.ts';
import { watchActivity } from './screensaver/activity.ts';
import { startScreensaverCard } from './screensaver/card.ts';
import { ssHealth, ssIsUp } from './screensaver/screensaver.ts';
import { startUpdateCheck } from './updates/check.ts';
import { closeNotesModal, startNotesWindow } from './updates/notes-window.ts';
import { closeUpdatePopup, markUpdateAvailable, showUpdateStatus, startUpdateNotice } from './updates/notice.ts';
import { pollForUpdates } from './updates/poll.ts';

const RESIZE_PAUSE_MS = 350;

// Offered as the module loads, before startSettings runs, so other features can reach the window
// through settingsPanel without importing it. Two of the names lead to the same idleSettleWake.
settingsPanel.offer({
  openSettings,
  closeSettings,
  settingsOpen,
  syncSettingsUI,
  pollForUpdates,
  markUpdateAvailable,
  showUpdateStatus,
  closeUpdatePopup,
  closeNotesModal,
  ssPadBlocked: ssIsUp,
  idleSettleNoteActivity: idleSettleWake,
  idleSettleWake,
  focusSettleEngage,
  focusSettleRelease,
});

/**
 * Builds the one function that applies the chosen look and runs it at once. It is returned so that
 * the Appearance card uses the same one as the resize listener.
 */
function startAmbience() {
  const applyAppearance = createAppearance(initGoldFlakes());
  applyAppearance();
  startAurora();

  // Dragging a window edge sends a stream of resize events; the look is applied again only after a
  // pause of 350 ms.
  addEventListener('resize', debounced(applyAppearance, RESIZE_PAUSE_MS));
  return applyAppearance;
}

export function startSettings() {
  startWindowMode();
  const applyAppearance = startAmbience();
  // Comes ahead of the panel and the cards: an input that wakes the screensaver can be held back
  // only from window listeners added after these.
  watchActivity();
  startIdleSettle();
  sampleFrames();
  // The screensaver's tests read this from the page to learn whether it is up and which game it
  // shows.
  exposeHooks({ __ssHealth: ssHealth });

  startPanel();
  // Takes the function from startAmbience, so a change on the card and a resize apply the look in
  // the same way.
  startAppearanceCard(applyAppearance);
  startSoundCard();
  startScreensaverCard();
  startDiagnosticsCard();
  startFeedback();
  startAbout();
  startUpdateCheck();
  startUpdateNotice();
  startNotesWindow();
}
