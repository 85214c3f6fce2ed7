// Words what the app scan tells about the places it looked in and what it skipped.

import type {
  AppScanDiagnostics,
  LeftOut,
  RegistryAppDiagnostics,
  StartMenuAppDiagnostics,
  StoreAppDiagnostics,
} from '../../../../bridge/scans.ts';
import { counted } from '../../../../common/words.ts';
import { diagnosticsSentence, listed, NO_DIAGNOSTICS, scanFinished } from '../diagnostics.ts';

/**
 * Caps the names for each kind of skipped entry; appDiagNameList tells the rest as a number.
 */
const NAMES_SHOWN = 8;

/**
 * Partial, because a reader may report no tallies, and nullish, because a reader may be absent
 * from the scan's answer.
 */
type Source = Partial<LeftOut<string>> | null | undefined;

/**
 * Zero, empty text and undefined all give an empty string, so a missing total or error leaves no
 * stray brackets.
 */
const inBrackets = (text: string | number | undefined, unit = '') => (text ? ` (${text}${unit})` : '');

/**
 * The leading number counts keys without a name too, though the list after it leaves them out:
 * three keys, one unnamed, read as 3 with two listed.
 */
function registryPlace({ keysChecked, entriesSeen }: RegistryAppDiagnostics): string {
  if (keysChecked.length === 0) return '';
  const keys = keysChecked.filter(({ key }) => key).map(({ key, entries }) => `${key} (${entries} entries)`);
  const total = inBrackets(entriesSeen, ' entries');
  return `${keysChecked.length} registry Uninstall keys${total}${listed(': ', keys, { end: '' })}`;
}

const storeFolder = ({ dir }: StoreAppDiagnostics) => `the Microsoft Store apps folder${dir ? ` ${dir}` : ''}`;

/**
 * An unreadable folder gets no package count here; unlistedOf names it again with its error.
 */
const storePlace = (store: StoreAppDiagnostics) =>
  storeFolder(store) + (store.unreadable ? '' : inBrackets(store.dirsSeen, ' packages'));

/**
 * Counts per folder win over the bare paths in dirsChecked, which serve when dirCounts is empty.
 * With neither, the empty string makes placesOf drop the Start Menu.
 */
function startMenuPlace({ dirCounts, dirsChecked, shortcutsSeen }: StartMenuAppDiagnostics): string {
  const count = dirCounts.length || dirsChecked.length;
  if (count === 0) return '';
  const folders = dirCounts.length
    ? dirCounts.filter(({ dir }) => dir).map(({ dir, shortcuts }) => `${dir} (${counted(shortcuts, 'shortcut')})`)
    : dirsChecked;
  const total = inBrackets(shortcutsSeen, ' shortcuts');
  return `${counted(count, 'Start Menu folder')}${total}${listed(': ', folders, { end: '' })}`;
}

/**
 * Turning falsy places into an empty array drops a missing reader and a reader with nothing to
 * tell in one step.
 */
const placesOf = ({ registry, store, startMenu }: AppScanDiagnostics) =>
  [registry && registryPlace(registry), store && storePlace(store), startMenu && startMenuPlace(startMenu)].flatMap(
    place => place || [],
  );

/**
 * A registry key needs both a name and an error to be listed; a Start Menu folder needs just its
 * path, and the error is optional.
 */
const unlistedOf = ({ registry, store, startMenu }: AppScanDiagnostics) => [
  ...(registry?.keysChecked ?? []).flatMap(({ key, error }) => (key && error ? `${key} (${error})` : [])),
  ...(store?.unreadable ? [storeFolder(store) + inBrackets(store.unreadableError)] : []),
  ...(startMenu?.dirsUnreadable ?? []).flatMap(({ dir, error }) => (dir ? dir + inBrackets(error) : [])),
];

/**
 * Repeated names go before the cut, so a name found by two readers takes one of the eight places.
 */
function appDiagCollectNames(sources: Source[], reasons: string[]): string[] {
  const names = sources.flatMap(source => reasons.flatMap(reason => source?.filteredNames?.[reason] ?? []));
  return [...new Set(names)].slice(0, NAMES_SHOWN);
}

/**
 * The count comes from the tallies and not from the names: 12 skipped with 8 names ends in ", and
 * 4 more".
 */
const appDiagNameList = (names: string[], count: number) =>
  listed(': ', names, { end: count > names.length ? `, and ${count - names.length} more` : '' });

/**
 * The order of the rows is the order in the sentence. Reasons in one row are added up across its
 * sources: 2 under "duplicate" in the registry and 3 under "duplicates" in the merge give 5.
 */
function skippedOf(merge: AppScanDiagnostics): string[] {
  const { registry, store, startMenu } = merge;
  const readers = [registry, store, startMenu];
  const knownGames = ' (already in your library or known games)';
  const kinds: [sources: Source[], reasons: string[], one: string, many?: string][] = [
    [[store, merge], ['games'], `game${knownGames}`, `games${knownGames}`],
    [[registry], ['runtime'], 'runtime and redistributable', 'runtimes and redistributables'],
    [[...readers, merge], ['generic'], 'generic system entry', 'generic system entries'],
    [[registry], ['systemComponent'], 'system component'],
    [readers, ['noName'], 'entry with no display name', 'entries with no display name'],
    [[registry], ['noDir'], 'entry with no install folder', 'entries with no install folder'],
    [readers, ['noExe', 'nonExe'], 'entry with no launchable exe', 'entries with no launchable exe'],
    [[startMenu], ['uninstaller'], 'uninstaller/updater shortcut'],
    [[...readers, merge], ['duplicate', 'duplicates'], 'duplicate'],
  ];
  return kinds.flatMap(([sources, reasons, one, many]) => {
    const counts = sources.flatMap(source => reasons.map(reason => source?.filtered?.[reason] ?? 0));
    const count = counts.reduce((sum, next) => sum + next, 0);
    return count > 0 ? counted(count, one, many) + appDiagNameList(appDiagCollectNames(sources, reasons), count) : [];
  });
}

/**
 * The last sentence is the fallback for diagnostics that are there but yield no places, errors or
 * skipped entries.
 */
export function formatAppImportDiagnostics(diagnostics: AppScanDiagnostics | null | undefined): string {
  if (!diagnostics) return NO_DIAGNOSTICS;
  return (
    diagnosticsSentence([
      listed('Looked in ', placesOf(diagnostics)),
      listed('Could not list: ', unlistedOf(diagnostics)),
      listed('Skipped: ', skippedOf(diagnostics)),
    ]) || scanFinished('registry Uninstall keys, the Microsoft Store apps folder and Start Menu folders checked')
  );
}
