// The Library's start: opens its door to the rest of the page and wires its views.
import { library } from './api.ts';
import { renderCollections, startCollections } from './collections/view.ts';
import { startDice } from './dice.ts';
import { clearLibrarySearch, startFilters } from './filters.ts';
import { paintLibraryArt, renderLibrary, startGrid } from './grid.ts';
import { startTileSize } from './tile-size.ts';

library.offer({ renderLibrary, renderCollections, paintLibraryArt, clearLibrarySearch });

export function startLibrary() {
  startTileSize();
  startFilters();
  startGrid();
  startCollections();
  startDice();
}
