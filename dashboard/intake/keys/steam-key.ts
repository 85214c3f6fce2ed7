// The Steam API key card. It stands in Settings and in the wizard, and both store the same.
import { on } from '../../core/events.ts';
import { saveSettings, settings, storeSettings } from '../../core/stores/settings.ts';
import { byId, fillField } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { library } from '../../library/api.ts';
import { settingsPanel } from '../../settings/api.ts';
import { notSaved } from '../follow-up.ts';
import { autoImportSteamLibrary } from '../steam-sync/auto-import.ts';
import { refreshRestingNote, updateSteamStatus } from '../steam-sync/status.ts';

interface CardParts {
  idPrefix: string;
  /** Write the card's status line. */
  onSavedWithoutKey(): void;
  onRemoved(): void;
}

/**
 * Wires the card whose element ids start with `idPrefix`. The fields are not filled here: the
 * caller gets `fill` and decides when to run it.
 */
export function wireSteamKeyCard({ idPrefix, onSavedWithoutKey, onRemoved }: CardParts) {
  const keyField = byId<HTMLInputElement>(`${idPrefix}steam-key`);
  const profileField = byId<HTMLInputElement>(`${idPrefix}steam-profile`);

  /** Answers whether it was stored; either way it holds until the hub is closed. */
  function store(change: Partial<typeof settings>): boolean {
    // Memory changes before storage is tried, so the two refreshes below see the new values even
    // when storing fails.
    Object.assign(settings, change);
    const isStored = storeSettings();
    settingsPanel.ask.syncSettingsUI();
    library.ask.syncProfileChip();
    return isStored;
  }

  /** Answers whether there is a key, with which an import has started. */
  function saveAndSync(savedNotice: string): boolean {
    // An empty key field is stored too and replaces an earlier key. The profile is kept either
    // way, and only then does the missing key end the method with false.
    const isStored = store({ steamKey: keyField.value.trim(), steamProfile: profileField.value.trim() });
    if (!settings.steamKey) return false;
    toast(isStored ? savedNotice : `${notSaved('The Steam API key')}.`);
    // Not awaited: the import never rejects and reports on the status line by itself.
    void autoImportSteamLibrary('key');
    return true;
  }

  byId(`${idPrefix}steam-save`).addEventListener('click', () => {
    if (!saveAndSync('Steam API key saved — trying a sync.')) onSavedWithoutKey();
  });
  byId(`${idPrefix}steam-clear`).addEventListener('click', () => {
    keyField.value = '';
    // The last sync goes with the key, or the resting note would show an old date once another key
    // is saved. The profile stays.
    const isStored = store({ steamKey: '', steamLastSync: '' });
    onRemoved();
    toast(isStored ? 'Steam API key removed from this device.' : `${notSaved('The removal of the key')}.`);
  });
  // Leaving the field after an edit is enough to save the profile, without pressing Save and
  // without starting an import.
  profileField.addEventListener('change', () => {
    settings.steamProfile = profileField.value.trim();
    saveSettings();
  });

  function fill() {
    fillField(keyField, settings.steamKey);
    fillField(profileField, settings.steamProfile);
  }

  return { fill, saveAndSync };
}

export function startSteamKeyCard() {
  // The wrapper drops its arguments, so nothing an event hands over can end up as the status
  // message.
  const rest = () => updateSteamStatus();
  const { fill } = wireSteamKeyCard({ idPrefix: '', onSavedWithoutKey: rest, onRemoved: rest });
  on('settingsSynced', fill);
  on('settingsOpened', rest);
  // Unlike `rest`, this leaves an import's result on the line when Diagnostics is switched.
  on('diagnosticsToggled', refreshRestingNote);
}
