// What the rest of the page may ask of library intake: imports, the Steam sync, the first-run wizard.
import { feature } from '../core/feature.ts';

/** Who starts a Steam library import; "boot", "timer" and "focus" are the schedule's. */
export type ImportReason = 'signin' | 'key' | 'boot' | 'timer' | 'focus' | 'queued';

/** A game's first pictures and the Steam app they come from; each may be empty. */
export interface ImportArt {
  coverUrl: string;
  heroUrl: string;
  /** 0 when Steam could not be asked for it. */
  steamAppid: number | null;
}

export const intake = feature<{
  openWizard(): void;
  /** With `done` the wizard never opens by itself again. */
  closeWizard(done?: boolean): void;
  closeManualAddChoice(): void;
  enrichImportedGame(game: { name: string; launcher: string }): Promise<ImportArt>;

  launcherMenuOpen(): boolean;
  positionLauncherMenu(): void;
  closeLauncherMenu(): void;

  /** Imports the Steam library when there is a key or a sign-in: one run at a time, and one more queued. */
  autoImportSteamLibrary(reason: ImportReason): void;
  refreshSteamInstalled(force?: boolean): void;
  startSteamSyncSchedule(): void;
  updateSteamStatus(message?: string): void;
  /** Writes a line that shows only while Diagnostics is on; those in Settings follow the switch by themselves. */
  setDiagStatus(line: HTMLElement, text: string): void;
}>('intake');
