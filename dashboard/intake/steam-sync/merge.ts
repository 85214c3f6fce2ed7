// Merges the list of games that the Steam account owns into the library. It never takes a game away.
import type { OwnedGame } from '../../../bridge/steam.ts';
import { art } from '../../art/api.ts';
import { playbackDiag } from '../../core/diag.ts';
import { inBatch } from '../../core/events.ts';
import { fmtHoursFromMinutes, GAMES, type SyncedGame } from '../../core/stores/library.ts';
import { settings, storeSettings } from '../../core/stores/settings.ts';
import { takeSteamGames } from '../../core/stores/steam-games.ts';
import { steamSync } from '../../core/stores/steam-sync.ts';
import { news } from '../../news/api.ts';
import { players } from '../../players/api.ts';
import { notSaved, startArtIntake } from '../follow-up.ts';
import { refreshSteamInstalled } from './installed.ts';

function changesOf(list: OwnedGame[]) {
  const known = new Map(GAMES.map(({ appid, key, hours }) => [Number(appid), { key, hours }]));
  const added: SyncedGame[] = [];
  const hours: Record<string, string> = {};
  const owned = new Set<number>();
  let updated = 0;

  for (const entry of list) {
    const appid = Number(entry.appid);
    const played = fmtHoursFromMinutes(entry.playtime_forever);
    if (!(appid > 0)) continue;
    if (!known.has(appid) && entry.name) {
      added.push({ title: entry.name, appid, hours: played });
      known.set(appid, { key: String(appid), hours: played });
    }
    const game = known.get(appid);
    if (!game) continue;
    owned.add(appid);
    // Steam also says 0 for hours that the profile hides.
    if (!played) continue;
    if (played !== game.hours) updated += 1;
    game.hours = played;
    hours[game.key] = played;
  }
  return { added, hours, owned, updated };
}

/** Local time as "2026-04-05 10:00:00", which reads back as the same moment in every locale. */
function syncStamp(now: Date): string {
  const asIfUtc = new Date(now.getTime() - now.getTimezoneOffset() * 60_000);
  return asIfUtc.toISOString().slice(0, 19).replace('T', ' ');
}

/** Throws, and changes nothing, when the list cannot be stored. */
export function applySteamGames(list: OwnedGame[]) {
  const { updated, ...changes } = changesOf(list);
  // The views repaint when the batch ends: the art is on its way by then.
  const newGames = inBatch(() => {
    const games = takeSteamGames(changes);
    if (!games) throw new Error(`${notSaved('Your Steam games and hours')}.`);
    startArtIntake();
    steamSync.steamLastSyncAt = Date.now();
    settings.steamLastSync = syncStamp(new Date());
    storeSettings();
    return games;
  });
  players.ask.enrichNewGames(newGames);
  art.ask.repairMissingArt();
  news.ask.wnHydrateFeed();
  news.ask.wnPrefetch();
  void refreshSteamInstalled(true);
  playbackDiag(
    'library',
    `Steam library applied: ${list.length} games listed, ${newGames.length} new, ${updated} playtimes updated`,
  );
}
