// Fills the library in memory from its stores.
import { restoreCollections } from './collections.ts';
import { restoreGames } from './library.ts';
import { overrides, restoreOverrides, saveOv } from './overrides.ts';
import { restorePinsAndRatings } from './pins.ts';
import { once } from './storage.ts';
import { restoreTrailers } from './trailers.ts';

/** Runs once. The games come first: the arrangement of the library drops what no game carries. */
export function restoreLibrary() {
  restoreTrailers();
  restoreGames();
  restorePinsAndRatings();
  restoreCollections();
  restoreOverrides();
  once('zolvarin-preset-removed-v1', removePresetGame);
}

/** Older versions shipped one game of their own. */
function removePresetGame() {
  if (!overrides.gta6) return;
  delete overrides.gta6;
  saveOv();
}
