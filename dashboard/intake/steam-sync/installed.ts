// Keeps the Steam games' installed flags in step with Steam's own files, and takes in what is installed but not owned.
import { isRecent } from '../../../common/units.ts';
import { art } from '../../art/api.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import { playbackDiag } from '../../core/diag.ts';
import { inBatch } from '../../core/events.ts';
import { GAMES, type SyncedGame } from '../../core/stores/library.ts';
import { setInstalledFlags, takeSteamGames } from '../../core/stores/steam-games.ts';
import { steamDoorConfigured, steamSync } from '../../core/stores/steam-sync.ts';
import { players } from '../../players/api.ts';
import { notSaved, startArtIntake } from '../follow-up.ts';

const LEAST_PAUSE_MS = 20_000;

function applyInstalledAppids(appids: number[]) {
  const onDisk = new Set(appids.map(Number));
  const changed = GAMES.filter(game => game.appid && !game.userAdded && game.installed !== onDisk.has(game.appid));
  setInstalledFlags(
    changed.filter(game => !game.installed),
    changed.filter(game => game.installed),
  );
}

/** Steam's list of owned games leaves out borrowed ones, another account's and those of a free weekend. */
function addInstalledSteamGames(manifests: { appid: number; name: string }[] = []) {
  const known = new Set(GAMES.map(game => game.appid));
  const added: SyncedGame[] = [];
  for (const manifest of manifests) {
    const appid = Number(manifest.appid);
    if (!appid || !manifest.name || known.has(appid)) continue;
    known.add(appid);
    added.push({ title: manifest.name, appid, hours: '', steamLocalOnly: true });
  }
  if (added.length === 0) return;

  const what = `${added.length} installed game(s) not in the owned list`;
  const games = takeSteamGames({ added, areInstalled: true });
  if (!games) return playbackDiag('library', `Steam installed sweep: ${notSaved(what)}.`);
  startArtIntake();
  art.ask.repairMissingArt();
  players.ask.enrichNewGames(games);
  playbackDiag(
    'library',
    `Steam installed sweep: ${what} added to the Library (installed on this PC, not owned, Play only).`,
  );
}

/** `force` skips the pause between two looks; one look at a time holds always. */
export async function refreshSteamInstalled(force = false) {
  const isTooSoon = !force && isRecent(steamSync.steamInstalledRefreshAt, LEAST_PAUSE_MS);
  if (!desktop?.steamInstalledAppids || steamSync.steamInstalledInFlight || isTooSoon) return;
  steamSync.steamInstalledInFlight = true;
  steamSync.steamInstalledRefreshAt = Date.now();
  const answer = await askHost('steamInstalledAppids');
  steamSync.steamInstalledInFlight = false;
  if (!answer?.ok || !Array.isArray(answer.appids)) return;
  inBatch(() => {
    applyInstalledAppids(answer.appids);
    if (steamDoorConfigured()) addInstalledSteamGames(answer.games);
  });
}
