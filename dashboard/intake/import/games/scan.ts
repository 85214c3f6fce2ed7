// Game Import's scan: lists what the launchers have installed, and settles which library games are.

import type { GameScanResult, LauncherId } from '../../../../bridge/games.ts';
import { counted } from '../../../../common/words.ts';
import { desktop } from '../../../core/desktop.ts';
import { GAMES, setPlaces } from '../../../core/stores/library.ts';
import { setInstalledFlags } from '../../../core/stores/steam-games.ts';
import { toast } from '../../../core/ui/toast.ts';
import { needsDesktopApp, runScan } from '../scan.ts';
import { type ImportScope, updateImportStatus } from '../scope.ts';
import { byName, pressImport } from '../words.ts';
import { formatScanDiagnostics } from './diagnostics.ts';
import type { ImportCandidate } from './duplicates.ts';
import { installedChanges, movedGames } from './installed.ts';
import { gameList, renderImportResults } from './list.ts';

const SOURCE_NAMES: Record<LauncherId, string> = {
  steam: 'Steam',
  epic: 'Epic',
  gog: 'GOG',
  ubisoft: 'Ubisoft',
  ea: 'EA',
  xbox: 'Xbox',
  battlenet: 'Battle.net',
  riot: 'Riot',
  standalone: 'Standalone',
};

/** One scan at a time, whichever card asks. */
let importScanning = false;

/** Answers what changed, for the summary. */
function reconcileInstalled(found: ImportCandidate[], errors: string[]): string {
  const { marked, unmarked } = installedChanges(GAMES, found, errors);
  setInstalledFlags(marked, unmarked);
  const gone = counted(unmarked.length, 'no longer installed was', 'no longer installed were');
  return (marked.length ? ` ${marked.length} marked installed.` : '') + (unmarked.length ? ` ${gone} unmarked.` : '');
}

const NOT_ALL_READ = ' Some launchers could not be read just now, so scan again for the rest.';

function noticeOf(foundCount: number, newCount: number) {
  if (newCount) return `Scan found ${counted(newCount, 'new game')} to import.`;
  return foundCount
    ? 'Scan finished. Everything found is already in your library.'
    : 'Scan finished. No installed games found. Anything it missed can be added with “Add manually”.';
}

function takeScan({ games, sources, errors = [], diagnostics }: GameScanResult, scope: ImportScope) {
  const { found, newCount, dupCount } = renderImportResults(games.toSorted(byName), scope);
  setPlaces(movedGames(GAMES, found));
  const flagChanges = reconcileInstalled(found, errors);
  if (diagnostics) console.info('[scan-diagnostics]', JSON.stringify(diagnostics));
  const bySource = Object.entries(SOURCE_NAMES).map(([id, name]) => `${name} ${sources?.[id as LauncherId] ?? 0}`);
  updateImportStatus(
    `Found ${counted(found.length, 'installed game')} (${bySource.join(', ')}): ` +
      `${newCount} new, ${dupCount} already in your library.` +
      `${pressImport(newCount)}${flagChanges}${formatScanDiagnostics(diagnostics, sources)}`,
    scope,
  );
  toast(noticeOf(found.length, newCount) + (errors.length ? NOT_ALL_READ : ''));
  return [`${found.length} found, ${newCount} new, ${dupCount} already in library`, ...errors].join('; ');
}

export async function runImportScan(scope: ImportScope) {
  if (importScanning) return;
  const ask = desktop?.scanGames;
  if (!ask) return updateImportStatus(needsDesktopApp('Game Import'), scope);
  importScanning = true;
  await runScan<GameScanResult>(scope, {
    name: 'game import scan',
    texts: {
      atWork: 'Reading launcher records and Games folders: Steam, Epic, GOG, Ubisoft, EA, Xbox, Battle.net and Riot…',
      refused: 'Game Import failed',
      threw: 'Scan failed',
    },
    list: gameList,
    ask,
    take: found => takeScan(found, scope),
  });
  importScanning = false;
}
