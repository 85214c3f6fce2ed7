// Wires the three import cards, in Settings and in the wizard.
import { pokeScrollbar } from '../../core/shell/scrollbar.ts';
import { onPress } from '../../core/ui/press.ts';
import { WIZARD_IDS } from '../wizard/place.ts';
import { importFoundApps, runAppImportScan } from './apps/import.ts';
import { importFoundGames } from './games/import.ts';
import { runImportScan } from './games/scan.ts';
import { importFoundLaunchers, runLauncherImportScan } from './launchers/import.ts';
import { openManualAddChoice } from './manual/choice.ts';
import { importScope } from './scope.ts';

const CARDS = [
  { card: 'import', scan: runImportScan, add: importFoundGames, kind: 'game' },
  { card: 'app-import', scan: runAppImportScan, add: importFoundApps, kind: 'app' },
  { card: 'launcher-import', scan: runLauncherImportScan, add: importFoundLaunchers, kind: 'app' },
] as const;

export function startImportCards() {
  for (const idPrefix of ['', WIZARD_IDS]) {
    for (const { card, scan, add, kind } of CARDS) {
      const scope = importScope(card, idPrefix);
      onPress(scope.scanBtn, () => scan(scope));
      onPress(scope.addBtn, () => add(scope));
      if (scope.manualBtn) onPress(scope.manualBtn, () => openManualAddChoice(kind));
      scope.resultsEl.addEventListener('scroll', pokeScrollbar, { passive: true });
    }
  }
}
