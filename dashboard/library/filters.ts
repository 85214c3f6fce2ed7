// Which games the Library shows, and in which order: a search, five filters and a sort.
import { searchText } from '../../common/names.ts';
import { isRecord } from '../../common/records.ts';
import { ensureAudio } from '../core/sound/sounds.ts';
import { collectionById, collections } from '../core/stores/collections.ts';
import { GAMES } from '../core/stores/library.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { pinnedGames, pinOrder } from '../core/stores/pins.ts';
import { type LibrarySort, sortLibList } from '../core/stores/sorting.ts';
import { readJson, writeJson } from '../core/stores/storage.ts';
import { byId } from '../core/ui/dom.ts';
import { ddSetValue } from '../core/ui/dropdowns.ts';

const LIB_FILTER_KEY = 'zolvarin-lib-filters-v1';

/** The lists to choose from, by the names under which the choices are stored. */
const LISTS = {
  status: 'lib-f-status',
  pinned: 'lib-f-pinned',
  rating: 'lib-f-rating',
  platform: 'lib-f-platform',
  collection: 'lib-f-collection',
  sort: 'lib-sort',
};
type Choices = Record<keyof typeof LISTS, string>;

const listOf = (name: string) => byId<HTMLSelectElement>(LISTS[name as keyof Choices]);
/**
 * Read from the page at each call, so the lists themselves hold the state. The search text is not
 * among them and is therefore never stored.
 */
const choices = () => Object.fromEntries(Object.keys(LISTS).map(name => [name, listOf(name).value])) as Choices;
const searchField = () => byId<HTMLInputElement>('lib-search');

export const libPinnedFilterActive = () => choices().pinned !== 'all';

/** With "none", the games of every collection. */
const filedIn = (choice: string) =>
  new Set(choice === 'none' ? collections.flatMap(({ games }) => games) : collectionById(choice)?.games);

/**
 * A game must pass every test, and "all" lets a test pass without looking further. The status,
 * pinned and collection tests compare two booleans: with "unpinned" a game passes when `pins.has`
 * is false. For a collection the game must be in `filed`, for "none" it must be missing from it.
 */
export function libFiltered(): LibraryGame[] {
  const { status, pinned, rating, platform, collection, sort } = choices();
  const wanted = searchText(searchField().value);
  // A choice that is not a number gives NaN, which becomes 0 and sets no lower limit.
  const leastStars = Number.parseInt(rating, 10) || 0;
  const pins = new Set(pinOrder);
  const filed = filedIn(collection);
  const shown = GAMES.filter(
    game =>
      searchText(game.title).includes(wanted) &&
      (status === 'all' || game.installed === (status === 'installed')) &&
      (pinned === 'all' || pins.has(game.key) === (pinned === 'pinned')) &&
      game.rating >= leastStars &&
      (platform === 'all' || game.platform === platform) &&
      (collection === 'all' || filed.has(game.key) === (collection !== 'none')),
  );
  return sortLibList(shown, sort as LibrarySort);
}

/**
 * `renderLibrary` hands in the count it already has; without one the whole library is filtered
 * anew.
 */
export function syncLibCount(shown = libFiltered().length) {
  const games = shown === 1 ? 'game' : 'games';
  byId('lib-count').textContent = `${shown} ${games} shown · ${GAMES.length} total · ${pinnedGames().length} pinned`;
}

/** Leaves an open list alone while the collections stay as they are. */
export function fillCollectionFilter() {
  const list = listOf('collection');
  // The first two options stand for no collection and stay in place. The copy also keeps the loop
  // below from skipping entries while it removes them.
  const options = [...list.options].slice(2);
  // Order and names count too, so a renamed or moved collection also leads to a refill.
  const isCurrent =
    options.length === collections.length &&
    collections.every(({ id, name }, index) => options[index]?.value === id && options[index]?.textContent === name);
  if (isCurrent) return;

  // Read before the options go, because removing the selected one changes the list's value.
  const chosen = list.value;
  for (const option of options) option.remove();
  list.append(...collections.map(({ id, name }) => new Option(name, id)));
  // The choice falls back to "all" when its collection has been deleted.
  ddSetValue(list, chosen === 'none' || collectionById(chosen) ? chosen : 'all');
}

/** A stored choice that its list does not offer counts as none. */
function restoreLibFilters() {
  // The collections must be in their list first, or a stored collection would match no option and
  // be dropped.
  fillCollectionFilter();
  const stored = readJson(LIB_FILTER_KEY);
  if (!isRecord(stored)) return;
  for (const name of Object.keys(LISTS)) {
    const list = listOf(name);
    // Strict comparison: a stored number 3 does not match the option "3".
    const choice = [...list.options].find(({ value }) => value === stored[name]);
    if (choice) ddSetValue(list, choice.value);
  }
}

export function startFilters(render: () => void) {
  restoreLibFilters();
  searchField().addEventListener('input', render);
  for (const name of Object.keys(LISTS)) {
    listOf(name).addEventListener('change', () => {
      ensureAudio();
      writeJson(LIB_FILTER_KEY, choices());
      render();
    });
  }
}
