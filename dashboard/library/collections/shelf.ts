// The open collection: its name, its order and settings, and its games as tiles.

import { counted } from '../../../common/words.ts';
import { enter } from '../../core/motion/entrance.ts';
import { changeCollection, collectionById } from '../../core/stores/collections.ts';
import { gameByKey } from '../../core/stores/library.ts';
import type { CollectionSort, GameCollection, LibraryGame } from '../../core/stores/model.ts';
import { moveWithin } from '../../core/stores/move-within.ts';
import { sortLibList } from '../../core/stores/sorting.ts';
import { el } from '../../core/ui/dom.ts';
import { ddAttach, ddSetValue } from '../../core/ui/dropdowns.ts';
import { indexBeside, type Side } from '../../core/ui/reordering.ts';
import { toast } from '../../core/ui/toast.ts';
import { library } from '../api.ts';
import { buildLibTile } from '../tile.ts';
import { arrangeTiles } from '../tiles.ts';
import { type CollectionMenu, collectionMenu } from './menu.ts';
import { collectionName } from './rename.ts';
import { draw, presentGames, state } from './state.ts';

/**
 * The entries' order is also the order of the options in the dropdown.
 */
const SORTS: Record<CollectionSort, string> = {
  'hours-desc': 'Most hours',
  'hours-asc': 'Least hours',
  name: 'Name A–Z',
  rating: 'Highest rated',
  custom: 'Your order',
};

/**
 * Shared by the shelf and its tiles, which add a delay of their own.
 */
const ENTRANCE = { risePx: 22, ms: 500 };
const LONGEST_DELAY_MS = 500;

/** What changes on a shelf while it stands. */
interface Shelf {
  count: HTMLElement;
  sort: HTMLSelectElement;
  menu: CollectionMenu;
  note: HTMLElement;
  grid: HTMLElement;
}

/**
 * The parts of the shelf built last. It is not emptied when the cards return, so it may point at
 * elements that no longer stand on the page.
 */
let shelf: Shelf | null = null;

/**
 * Finds nothing while "all" is chosen, which is how callers learn that no shelf is open.
 */
export const openCollection = () => collectionById(state.activeCollFilter);

const shownGames = (collection: GameCollection) => sortLibList(presentGames(collection), collection.sort);

/**
 * Goes back to the cards. The focus moves after the render, because the card does not exist before
 * it.
 */
function close({ id }: GameCollection) {
  state.activeCollFilter = 'all';
  library.ask.renderCollections();
  document.querySelector<HTMLElement>(`.coll-group[data-coll="${CSS.escape(id)}"]`)?.focus();
}

/**
 * Builds only the frame. Count, chosen sort and tiles are filled in by `renderShelf`, which does
 * so after every render and not just after a build.
 */
function buildShelf(collection: GameCollection): HTMLElement[] {
  const { name } = collection;
  const { elements: nameElements, startRename } = collectionName(collection);
  const options = Object.entries(SORTS).map(([value, text]) => new Option(text, value));
  const sort: HTMLSelectElement = el(
    'select',
    {
      className: 'coll-sort glass',
      'aria-label': `Sort ${name}`,
      // Only the stored sort changes here; the tiles are arranged anew by `renderShelf`.
      onchange: () => changeCollection(collection, { sort: sort.value as CollectionSort }),
    },
    ...options,
  );
  const menu = collectionMenu(collection, startRename);
  const count = el('span', { className: 'count' });
  const note = el('p', { className: 'empty' }, 'No games yet. Open a game’s details and choose “Add to collection”.');
  const grid = el('div', { className: 'lib-grid' });
  const head = el('div', { className: 'shelf-head' }, ...nameElements, count, sort, menu.element);
  const section = el('section', { className: 'coll-shelf', 'aria-label': `Collection: ${name}` }, head, note, grid);
  ddAttach(sort);
  // Must be set before this function returns, since `renderShelf` goes on with these parts right
  // after `draw`.
  shelf = { count, sort, menu, note, grid };
  if (state.collJustOpened) enter(section, ENTRANCE);
  return [
    el('button', { className: 'coll-back pill glass', onclick: () => close(collection) }, '← All collections'),
    section,
  ];
}

function shelfTile(game: LibraryGame, index: number) {
  const tile = buildLibTile(game);
  tile.draggable = true;
  tile.setAttribute('aria-keyshortcuts', 'Control+ArrowLeft Control+ArrowRight');
  // Only the tiles that stand at once: those that follow are further down.
  if (state.collJustOpened) enter(tile, { ...ENTRANCE, delayMs: Math.min(35 * index, LONGEST_DELAY_MS) });
  return tile;
}

/** A shelf that stands already stays, with whatever is open or being typed on it. */
export function renderShelf(area: HTMLElement, collection: GameCollection) {
  // Id and name decide whether the shelf is built anew. A changed order, sort or list of games
  // leaves the frame standing and is handled below.
  draw(area, [collection.id, collection.name], () => buildShelf(collection));
  if (!shelf) return;
  const games = shownGames(collection);
  shelf.count.textContent = counted(games.length, 'game');
  ddSetValue(shelf.sort, collection.sort);
  shelf.menu.refresh();
  shelf.note.classList.toggle('hidden', games.length > 0);
  arrangeTiles(shelf.grid, games, shelfTile);
}

/**
 * Does nothing when no shelf has been built yet.
 */
export const closeShelfMenu = () => shelf?.menu.close();

/** The order as it shows becomes the collection's own, with one game at its new place. Games that are missing for now stay. */
export function placeGame(movedKey: string, targetKey: string, side: Side) {
  const collection = openCollection();
  if (!collection) return;
  // Taken from the sorted list and not from `collection.games`, because the drop refers to what
  // was on screen.
  const keys = shownGames(collection).map(({ key }) => key);
  // Either game may have left the shelf since the drag began.
  if (!keys.includes(movedKey) || !keys.includes(targetKey)) return;
  // Keys without a tile, in their stored order. Without them the change below would drop these
  // games from the collection for good.
  const missing = collection.games.filter(key => !keys.includes(key));
  // With Amber, Cedar, Dune shown, dropping Dune to the left of Amber moves index 2 to index 0:
  // Dune, Amber, Cedar. If "gone" is missing, it is stored after these.
  moveWithin(keys, keys.indexOf(movedKey), indexBeside(keys, movedKey, targetKey, side));
  // Order and sort change together. With the old sort still in force, the next render would put
  // the game back where it was.
  if (!changeCollection(collection, { games: [...keys, ...missing], sort: 'custom' })) return;
  toast(`Moved “${gameByKey(movedKey)?.title ?? 'game'}” in “${collection.name}”. Sort is now Your order.`);
}
