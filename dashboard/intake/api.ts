// What the rest of the page may ask of library intake: imports, the Steam sync, the first-run wizard.
import { feature } from '../core/feature.ts';

export const intake = feature<{
  openWizard(): void;
  /** With `done` the wizard never opens by itself again. */
  closeWizard(done?: boolean): void;
  openManualAddChoice(kind: 'game' | 'app'): void;
  closeManualAddChoice(): void;
  enrichImportedGame(game: {
    name: string;
    launcher: string;
  }): Promise<{ coverUrl: string; heroUrl: string; steamAppid: number | null }>;

  launcherMenuOpen(): boolean;
  positionLauncherMenu(): void;
  closeLauncherMenu(): void;

  refreshSteamInstalled(force?: boolean): void;
  startSteamSyncSchedule(): void;
  updateSteamStatus(message?: string): void;
}>('intake');
