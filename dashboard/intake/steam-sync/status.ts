// The status line of the Steam key card, on which the library import reports.
import { settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { diagnosticsOn } from '../import/status.ts';

const NO_KEY = 'No key saved yet.';

function restingNote({ steamKey, steamLastSync } = settings) {
  if (!steamKey) return NO_KEY;
  return steamLastSync
    ? `Key saved — last synced ${steamLastSync}.`
    : 'Key saved. Press Save & sync to load your library.';
}

/** A message always shows; without one the line rests, which is a note only while Diagnostics is on. */
export function updateSteamStatus(message = '') {
  byId('steam-status').textContent = message || (diagnosticsOn() ? restingNote() : '');
}

/** Leaves an import's result where it stands. */
export function refreshRestingNote() {
  const shown = byId('steam-status').textContent;
  if (!shown || shown === NO_KEY || shown.startsWith('Key saved')) updateSteamStatus();
}
