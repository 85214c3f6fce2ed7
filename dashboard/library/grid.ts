// The Library view: every game as a tile, narrowed and ordered by the filters.

import { art } from '../art/api.ts';
import { on } from '../core/events.ts';
import { currentView } from '../core/shell/views.ts';
import { GAMES, gamesByKey } from '../core/stores/library.ts';
import { byId } from '../core/ui/dom.ts';
import { news } from '../news/api.ts';
import { renderChips } from './collections/chips.ts';
import { renderShelves } from './collections/view.ts';
import { fillCollectionFilter, libFiltered, libPinnedFilterActive, syncLibCount } from './filters.ts';
import { refreshPinStates } from './pinning.ts';
import { refreshTile, watchTiles } from './tile.ts';
import { fillOnScroll } from './near-tiles.ts';
import { arrangeTiles } from './tiles.ts';
import { letWalk } from './walking.ts';

const grid = () => byId('lib-grid');

/** The size of the library at the last render. */
let gamesRendered = GAMES.length;

/** Collections are drawn along, so that a change made anywhere shows there too. */
export function renderLibrary() {
  gamesRendered = GAMES.length;
  fillCollectionFilter();
  renderShelves();
  const games = libFiltered();
  arrangeTiles(grid(), games);
  art.ask.repairMissingArt();
  syncLibCount(games.length);
  byId('lib-empty').classList.toggle('hidden', games.length > 0);
  renderChips();
  news.ask.updateBackTop();
  art.ask.resolveSteamArtIfStale();
}

export function paintLibraryArt() {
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
  fillOnScroll();
  watchTiles(grid());
  letWalk(grid(), '.lib-tile');
}
