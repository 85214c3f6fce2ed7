// What the rest of the page may ask of the Settings panel and the ambient look.
import { feature } from '../core/feature.ts';

export const settingsPanel = feature<{
  openSettings(tab?: string): void;
  closeSettings(): void;
  settingsOpen(): boolean;
  syncSettingsUI(): void;
  closeUpdatePopup(): void;
  closeNotesModal(): void;
  pollForUpdates(): void;
  markUpdateAvailable(version: string): void;
  /** The About tab's update status line. */
  showUpdateStatus(text: string): void;

  /** True while the screensaver is up: the controller rests, so that the waking press does nothing else. */
  ssPadBlocked(): boolean;
  idleSettleNoteActivity(): void;
  idleSettleWake(): void;
  focusSettleEngage(): void;
  focusSettleRelease(): void;
}>('settings');
