// Fills the library in memory from its stores.
import { attempt } from '../../../common/attempt.ts';
import { restoreCollections } from './collections.ts';
import { restoreGames } from './library.ts';
import { overrides, restoreOverrides, saveOv } from './overrides.ts';
import { restorePins, restoreRatings } from './pins.ts';
import { once } from './storage.ts';
import { restoreTrailers } from './trailers.ts';

/** Runs once. The games come first, for the ratings are noted on them. A step that throws costs only its own store. */
export function restoreLibrary() {
  const steps = [restoreTrailers, restoreGames, restorePins, restoreRatings, restoreCollections, restoreOverrides];
  for (const step of steps) attempt(step);
  once('zolvarin-preset-removed-v1', removePresetGame);
}

/** Older versions shipped one game of their own. */
function removePresetGame() {
  if (!overrides.gta6) return;
  delete overrides.gta6;
  saveOv();
}
