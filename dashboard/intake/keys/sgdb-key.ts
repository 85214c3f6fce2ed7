// The card for the user's own SteamGridDB key. The build's key is never shown.
import { art } from '../../art/api.ts';
import { on } from '../../core/events.ts';
import { DEFAULT_SGDB_KEY, settings, storeSettings } from '../../core/stores/settings.ts';
import { byId, fillField } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { notSaved } from '../follow-up.ts';

/**
 * Picked once, when the module loads. With a built-in key, clearing falls back to it; without one,
 * clearing leaves no key at all, so the two sets promise different things.
 */
const WORDS = DEFAULT_SGDB_KEY
  ? {
      clear: 'Use the built-in key',
      empty: 'Paste your SteamGridDB key first, or choose Use the built-in key.',
      saved: 'Your SteamGridDB key is saved on this PC and now fills art gaps instead of the built-in key.',
      cleared: 'Back to the built-in SteamGridDB key.',
    }
  : {
      clear: 'Remove my key',
      empty: 'Paste your SteamGridDB key first.',
      saved: 'Your SteamGridDB key is saved on this PC and now fills art gaps.',
      cleared: 'SteamGridDB art is off. Steam art still works as usual.',
    };

const keyField = () => byId<HTMLInputElement>('sgdb-key');

/** A key that cannot be stored still holds until the hub is closed. */
function useKey(ownKey: string, { status, notice }: { status?: string; notice: string }) {
  settings.sgdbKey = ownKey || DEFAULT_SGDB_KEY;
  // Kept apart from `sgdbKey`, which may hold the built-in key. The field is filled from this
  // flag, so that key does not appear in it.
  settings.sgdbKeySet = ownKey !== '';
  const failure = storeSettings() ? '' : `${notSaved('Your choice of SteamGridDB key')}.`;
  // Clearing passes no status, so unless storing fails this hands over undefined and the wording
  // is left to the art side.
  art.ask.updateSgdbStatus(failure || status);
  if (settings.sgdbKey) art.ask.fetchSgdbArt();
  toast(failure || notice);
}

function saveOwnKey() {
  // A field of blanks trims to "" and stops here, so an accidental save does not remove the key in
  // use. Removal goes through `clearOwnKey`.
  const key = keyField().value.trim();
  if (!key) return art.ask.updateSgdbStatus(WORDS.empty);
  useKey(key, { status: WORDS.saved, notice: 'SteamGridDB key saved.' });
}

function clearOwnKey() {
  keyField().value = '';
  useKey('', { notice: WORDS.cleared });
}

export function startSgdbKeyCard() {
  byId('sgdb-why-built-in').classList.toggle('hidden', !DEFAULT_SGDB_KEY);
  byId('sgdb-why').classList.toggle('hidden', Boolean(DEFAULT_SGDB_KEY));
  byId('sgdb-save').addEventListener('click', saveOwnKey);
  byId('sgdb-clear').textContent = WORDS.clear;
  byId('sgdb-clear').addEventListener('click', clearOwnKey);
  on('settingsSynced', () => fillField(keyField(), settings.sgdbKeySet ? settings.sgdbKey : ''));
}
