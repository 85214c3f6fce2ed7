// Fills the library in memory from its stores.
import { attempt } from '../../../common/attempt.ts';
import { COLL_KEY, restoreCollections } from './collections.ts';
import { CUSTOM_KEY, LS_KEY, restoreGames, SYNC_KEY } from './library.ts';
import { overrides, restoreOverrides, saveOv } from './overrides.ts';
import { PIN_KEY, RATE_KEY, restorePins, restoreRatings } from './pins.ts';
import { copyAside, once, readText } from './storage.ts';
import { restoreTrailers } from './trailers.ts';

/** Runs once. The games come first: the arrangement of the library drops what no game carries. A step that throws costs only its own store. */
export function restoreLibrary() {
  const steps = [restoreTrailers, restoreGames, restorePins, restoreRatings, restoreCollections, restoreOverrides];
  const gameStores = [SYNC_KEY, CUSTOM_KEY].filter(readText);
  for (const step of steps) attempt(step);
  // A damaged store has left its key. The next save of these would drop its games from them for good.
  if (!gameStores.every(readText)) for (const key of [PIN_KEY, RATE_KEY, COLL_KEY, LS_KEY]) copyAside(key);
  once('zolvarin-preset-removed-v1', removePresetGame);
}

/** Older versions shipped one game of their own. */
function removePresetGame() {
  if (!overrides.gta6) return;
  delete overrides.gta6;
  saveOv();
}
