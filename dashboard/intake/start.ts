// Library intake's start: opens its door and wires its cards, its menu and the wizard.
import { on } from '../core/events.ts';
import { intake } from './api.ts';
import { startImportCards } from './import/cards.ts';
import { enrichImportedGame } from './import/games/art.ts';
import { launcherMenu, startLauncherMenu } from './import/launchers/menu.ts';
import { closeManualAddChoice, startManualAdd } from './import/manual/choice.ts';
import { applyDiagnosticsVisibility, setDiagStatus } from './import/status.ts';
import { startSgdbKeyCard } from './keys/sgdb-key.ts';
import { startSteamKeyCard } from './keys/steam-key.ts';
import { autoImportSteamLibrary, startSteamSyncSchedule } from './steam-sync/auto-import.ts';
import { refreshSteamInstalled } from './steam-sync/installed.ts';
import { updateSteamStatus } from './steam-sync/status.ts';
import { closeWizard, openWizard, startWizard } from './wizard/wizard.ts';

// Runs when the module loads, ahead of `startIntake`, so the offers are in place before any card
// is wired. The launcher menu's functions are handed over detached from their object.
intake.offer({
  openWizard,
  closeWizard,
  closeManualAddChoice,
  enrichImportedGame,
  launcherMenuOpen: launcherMenu.isOpen,
  positionLauncherMenu: launcherMenu.position,
  closeLauncherMenu: launcherMenu.close,
  autoImportSteamLibrary,
  refreshSteamInstalled,
  startSteamSyncSchedule,
  updateSteamStatus,
  setDiagStatus,
});

/**
 * Wires the page but starts no sync timers: `startSteamSyncSchedule` is only offered above, for a
 * caller to start.
 */
export function startIntake() {
  startSteamKeyCard();
  startSgdbKeyCard();
  startImportCards();
  startManualAdd();
  startLauncherMenu();
  startWizard();
  // Covers the lines listed in `status.ts`. The Steam key card's status line is not among them and
  // has its own listener in `startSteamKeyCard`.
  on('diagnosticsToggled', applyDiagnosticsVisibility);
}
