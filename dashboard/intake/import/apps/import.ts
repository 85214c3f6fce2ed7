// App Import: lists the applications that Windows knows, and adds the ticked ones to the Apps row.

import type { AppScanResult, KnownGame } from '../../../../bridge/games.ts';
import { counted } from '../../../../common/words.ts';
import { desktop } from '../../../core/desktop.ts';
import { APPS, GAMES } from '../../../core/stores/library.ts';
import { toast } from '../../../core/ui/toast.ts';
import { lastFoundGames } from '../games/list.ts';
import { createResultsList } from '../results-list.ts';
import { needsDesktopApp, runScan } from '../scan.ts';
import { type ImportScope, updateImportStatus } from '../scope.ts';
import { byName, pressImport } from '../words.ts';
import { formatAppImportDiagnostics } from './diagnostics.ts';
import { entryOf, type FoundProgram, importIntoApps, isSameApp, takeStoreLinks } from './entries.ts';

/**
 * The two extra fields tell how the Steam type lookup went: whether it was unavailable, and which
 * appids Steam has no entry for.
 */
type AppScan = AppScanResult & { steamTypesUnknown: boolean; steamNoEntryAppids: string[] };

const TYPES_UNKNOWN = ' (Steam type lookup was unavailable, so Steam items not in your library are listed as-is.)';

/** The card whose scan runs now. */
export let appImportActiveScope: ImportScope | null = null;

/**
 * The scan fills this list and importFoundApps reads the ticked rows from it, so both must use the
 * same one.
 */
export const appList = createResultsList<FoundProgram>({
  noun: 'app',
  // APPS is read at each judgement, so links that takeStoreLinks has just moved already count.
  judge: () => found => (APPS.some(app => isSameApp(app, found)) ? 'duplicate' : 'new'),
  duplicateNote: 'already in Apps',
  countedAs: 'found',
});

/** Only installed ones: a game in the backlog must not hide an app of the same name. */
const knownGames = (): KnownGame[] => [
  ...lastFoundGames.map(({ name, installDir, appid }) => ({ name, installDir, appid })),
  ...GAMES.filter(game => game.installed).map(({ title, installDir, appid }) => ({ name: title, installDir, appid })),
];

/**
 * New apps come first; without them, the number found tells a complete Apps row from a scan that
 * found nothing.
 */
function noticeOf(foundCount: number, newCount: number) {
  if (newCount) return `App scan found ${counted(newCount, 'new app')} to import.`;
  return foundCount
    ? 'App scan finished. Everything found is already in your Apps.'
    : 'App scan finished. No installed apps found. Apps can be added with “Add manually”.';
}

/**
 * The Store links must move before the list is drawn. A Store app saved by its program's path and
 * renamed by the user would otherwise match neither by link nor by name, and be offered as new.
 */
function takeScan({ apps, sources, diagnostics, steamTypesUnknown, steamNoEntryAppids }: AppScan, scope: ImportScope) {
  takeStoreLinks(apps);
  const { found, newCount, dupCount } = appList.render(apps.toSorted(byName), scope);
  if (steamNoEntryAppids?.length) {
    const appids = steamNoEntryAppids.join(', ');
    console.info(`[steam-types] Steam has no entry for appids (listed by name, not retried): ${appids}`);
  }
  if (diagnostics) console.info('[app-scan-diagnostics]', JSON.stringify(diagnostics));
  // A scan without sources, or without one of the three numbers, shows 0 there.
  const { registry = 0, store = 0, startMenu = 0 } = sources ?? {};
  updateImportStatus(
    `Found ${counted(found.length, 'installed app')} (registry ${registry}, Store ${store}, Start Menu ${startMenu}): ` +
      `${newCount} new, ${dupCount} already in your Apps.` +
      `${pressImport(newCount)}${steamTypesUnknown ? TYPES_UNKNOWN : ''}${formatAppImportDiagnostics(diagnostics)}`,
    scope,
  );
  toast(noticeOf(found.length, newCount));
  return `${found.length} found, ${newCount} new, ${dupCount} already in Apps`;
}

/**
 * A press during a running scan, from whichever card, does nothing. The check for the desktop
 * function comes before the scope is set, so leaving early does not block later scans.
 */
export async function runAppImportScan(scope: ImportScope) {
  if (appImportActiveScope) return;
  const scanApps = desktop?.scanApps;
  if (!scanApps) return updateImportStatus(needsDesktopApp('App Import'), scope);
  appImportActiveScope = scope;
  await runScan<AppScan>(scope, {
    name: 'app import scan',
    texts: {
      atWork: 'Reading Windows’ installed apps: registry, Store and Start Menu…',
      refused: 'App scan failed',
      threw: 'App scan failed',
    },
    list: appList,
    // Built when the scan asks, so it holds the games known at that moment.
    ask: () => scanApps({ knownGames: knownGames() }),
    take: found => takeScan(found, scope),
  });
  // Cleared after the awaited scan and not before, so the guard covers the whole run.
  appImportActiveScope = null;
}

export const importFoundApps = (scope: ImportScope) =>
  importIntoApps(scope, {
    list: appList,
    noun: 'app',
    duplicateNoun: 'found app',
    // The inner call is the imported entryOf, not this property. The picture is not part of the
    // entry; importIntoApps reads it from the found program to fetch the icon.
    entryOf: app => ({ ...entryOf(app), sub: 'Desktop app', importSource: 'app-scan' }),
  });
