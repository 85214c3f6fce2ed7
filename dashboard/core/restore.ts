// The first code of the page: makes storage trustworthy and fills the stores, so that every module
// loaded after it finds the library and the settings in place.
import { restoreCollections } from './collections.ts';
import { desktop } from './desktop.ts';
import { restoreGames } from './library.ts';
import { importOldStorage, renameOldKeys } from './migration.ts';
import { overrides, restoreOverrides, saveOv } from './overrides.ts';
import { restorePinsAndRatings } from './pins.ts';
import { loadSettings } from './settings.ts';
import { once, pageStorage } from './storage.ts';
import { restoreTrailers } from './trailers.ts';

const storage = pageStorage();
if (storage) {
  importOldStorage(storage, location.protocol, desktop);
  renameOldKeys(storage);
}

restoreTrailers();
restoreGames();
restorePinsAndRatings();
restoreCollections();
restoreOverrides();
once('zolvarin-preset-removed-v1', () => {
  // older versions shipped one game of their own
  if (!overrides.gta6) return;
  delete overrides.gta6;
  saveOv();
});

loadSettings();
