// The status line of the SteamGridDB key card in Settings.
import { settings } from '../core/stores/settings.ts';
import { countArtSources } from './mirror.ts';

function sourcesLine() {
  if (!settings.sgdbKey) {
    return 'No SteamGridDB key saved. Steam art is used either way; a key only fills art for the rare game Steam has none for.';
  }
  // Counted in slots, not games, so one game can add several.
  const { steam, sgdb } = countArtSources();
  return `Art resolver: ${steam} slots resting on Steam art, ${sgdb} filled by SteamGridDB, only where Steam has none.`;
}

/**
 * A message is shown as given; without one, or with an empty one, the line falls back to the
 * counts or the hint about the key.
 */
export function updateSgdbStatus(message?: string) {
  const line = document.getElementById('sgdb-status');
  if (line) line.textContent = message || sourcesLine();
}
