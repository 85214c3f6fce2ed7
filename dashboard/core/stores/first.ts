// The first code of the page: makes storage trustworthy and fills the stores, so that every module
// that loads after it finds the user's library and settings in place.
import { desktop } from '../desktop.ts';
import { openDiagLog } from '../diag.ts';
import { importOldStorage, renameOldKeys } from './migration.ts';
import { restoreLibrary } from './restore.ts';
import { loadSettings } from './settings.ts';
import { pageStorage } from './storage.ts';

const startedAt = performance.now();
openDiagLog();

const storage = pageStorage();
if (storage) {
  importOldStorage(storage, location.protocol, desktop);
  renameOldKeys(storage);
}

restoreLibrary();
loadSettings();

performance.measure('library restored', { start: startedAt });
