// The Library view: every game as a tile, narrowed and ordered by the filters.

import { art } from '../art/api.ts';
import { on } from '../core/events.ts';
import { currentView } from '../core/shell/views.ts';
import { GAMES, gamesByKey } from '../core/stores/library.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { byId } from '../core/ui/dom.ts';
import { news } from '../news/api.ts';
import { renderChips } from './collections/chips.ts';
import { renderShelves } from './collections/view.ts';
import { fillCollectionFilter, libFiltered, libPinnedFilterActive, syncLibCount } from './filters.ts';
import { fillOnScroll } from './near-tiles.ts';
import { refreshPinStates } from './pinning.ts';
import { refreshTile, watchTiles } from './tile.ts';
import { arrangeTiles } from './tiles.ts';
import { letWalk } from './walking.ts';

const grid = () => byId('lib-grid');

/** Enough to fill the largest window with the smallest tiles. */
const FIRST_SIGHT = 240;

/** Every tile would be styled at the moment the view opens, so out of sight the grid keeps only its first ones. */
const showTiles = (games: LibraryGame[]) =>
  arrangeTiles(grid(), currentView === 'library' ? games : games.slice(0, FIRST_SIGHT));

function followView() {
  if (currentView !== 'library' && grid().childElementCount > FIRST_SIGHT) showTiles(libFiltered());
}

/** The size of the library at the last render. */
let gamesRendered = GAMES.length;

/** Collections are drawn along, so that a change made anywhere shows there too. */
export function renderLibrary() {
  gamesRendered = GAMES.length;
  fillCollectionFilter();
  renderShelves();
  const games = libFiltered();
  news.ask.updateBackTop();
  showTiles(games);
  art.ask.repairMissingArt();
  syncLibCount(games.length);
  byId('lib-empty').classList.toggle('hidden', games.length > 0);
  renderChips();
  art.ask.resolveSteamArtIfStale();
}

export function paintLibraryArtInPlace() {
  const byKey = gamesByKey();
  for (const tile of grid().querySelectorAll<HTMLElement>('.lib-tile')) {
    const game = byKey.get(tile.dataset.gameKey ?? '');
    if (game) refreshTile(tile, game);
  }
  return true;
}

/** Both views are rendered when they are entered, so a small change can wait for that. */
function renderWhileShown() {
  if (currentView === 'library' || currentView === 'collections') renderLibrary();
}

function followGames() {
  if (GAMES.length === gamesRendered) renderWhileShown();
  else renderLibrary();
}

function followPins() {
  refreshPinStates();
  if (libPinnedFilterActive()) renderLibrary();
  else syncLibCount();
}

export function startGrid() {
  // One listener for both, so that a batch that adds games and changes others renders once.
  on('libraryChanged', followGames);
  on('gameChanged', followGames);
  on('ratingChanged', renderWhileShown);
  on('collectionsChanged', renderWhileShown);
  on('pinsChanged', followPins);
  on('viewChanged', followView);
  fillOnScroll();
  watchTiles(grid());
  letWalk(grid(), '.lib-tile');
}
