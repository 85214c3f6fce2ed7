// Game Import's results list, which the launcher scan and the folder scan fill.
import { GAMES } from '../../../core/stores/library.ts';
import { platformName } from '../../../core/stores/values.ts';
import { el } from '../../../core/ui/dom.ts';
import { createResultsList } from '../results-list.ts';
import type { ImportScope } from '../scope.ts';
import { gameDuplicateTest, type ImportCandidate } from './duplicates.ts';

export const gameList = createResultsList<ImportCandidate>({
  noun: 'game',
  judge() {
    const importIsDuplicate = gameDuplicateTest(GAMES);
    return candidate => (importIsDuplicate(candidate) ? 'duplicate' : 'new');
  },
  duplicateNote: 'already in library',
  countedAs: 'found',
  tagOf: ({ launcher }) => el('span', { className: 'imp-tag', 'data-launcher': launcher }, platformName(launcher)),
});

/** What the last scan found, imported or not: App Import leaves these out. */
export let lastFoundGames: ImportCandidate[] = [];

type Found = Pick<ImportCandidate, 'name'> & Partial<ImportCandidate>;

const candidateOf = (found: Found): ImportCandidate => ({
  name: found.name,
  localName: found.localName,
  launcher: found.launcher || 'standalone',
  appid: Number(found.appid) || null,
  installDir: found.installDir ?? '',
  exe: found.exe ?? '',
  launch: found.launch,
  source: found.source ?? '',
  epicAppName: found.epicAppName ?? '',
});

export function renderImportResults(found: Found[], scope: ImportScope) {
  lastFoundGames = found.map(candidateOf);
  return gameList.render(lastFoundGames, scope);
}
