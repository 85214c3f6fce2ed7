// What the remembered verdicts say about a game's trailer.
import { SERVICES } from '../../../common/services.ts';
import { isRecent } from '../../../common/units.ts';
import { GAMES } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { ov } from '../../core/stores/overrides.ts';
import {
  LIVE_TRAILER_NONE_RETRY_MS,
  LIVE_YT_TRAILERS,
  liveTrailerCache,
  saveLiveTrailerCache,
  steamIdOf,
  trailerSteamEntry,
  ytEntry,
} from '../../core/stores/trailers.ts';
import type { TrailerSource, WatchLink } from '../api.ts';
import { REJECTED, ytGateJudge } from './gate.ts';

export const trailerVerdict = (appid: string) => liveTrailerCache[appid];

export function trailerProvenNone(game: LibraryGame, now = Date.now()): boolean {
  const verdict = trailerVerdict(steamIdOf(game));
  return verdict?.src === 'none' && isRecent(verdict.at, LIVE_TRAILER_NONE_RETRY_MS, now);
}

/** Whether Steam has really answered, or cannot be asked about this game at all. */
export function trailerSteamSettled(game: LibraryGame): boolean {
  const appid = steamIdOf(game);
  if (!appid || trailerSteamEntry(game)) return true;
  const { src, steamChecked = false } = trailerVerdict(appid) ?? {};
  return src === 'steam' || (src === 'youtube' && steamChecked) || trailerProvenNone(game);
}

/** The owner's pick, else Steam's trailer, else what is known on the video site. */
export function trailerSource(game: LibraryGame): TrailerSource {
  if (ov(game).trailerYt) return 'youtube';
  if (trailerSteamEntry(game)) return 'steam';
  return ytEntry(game) ? 'youtube' : 'none';
}

export function watchLink(game: LibraryGame): WatchLink | null {
  if (trailerSource(game) === 'steam') {
    const appid = steamIdOf(game);
    return { label: 'Watch on Steam', href: `${SERVICES.steamStore}/app/${appid}/`, steamAppid: Number(appid) };
  }
  const [id] = ytEntry(game) ?? [];
  return id ? { label: 'Watch on YouTube', href: `${SERVICES.youtube}/watch?v=${encodeURIComponent(id)}` } : null;
}

/** Lets Steam be asked again about a game that was found to have no trailer. */
export function forgetNoneVerdict(game: LibraryGame) {
  if (trailerVerdict(steamIdOf(game))?.src !== 'none') return;
  delete liveTrailerCache[steamIdOf(game)];
  saveLiveTrailerCache();
}

/** Removes the stored finds of library games that the gate rejects, and answers whether there were any. */
export function healCachedYtTrailers(): boolean {
  const gameByAppid = new Map(GAMES.map(game => [steamIdOf(game), game]));
  const rejected = Object.entries(liveTrailerCache).filter(([appid, { src, id, name, channel }]) => {
    const game = gameByAppid.get(appid);
    return src === 'youtube' && id && game && ytGateJudge(game, { id, title: name, channel }) === REJECTED;
  });
  for (const [appid] of rejected) {
    delete liveTrailerCache[appid];
    delete LIVE_YT_TRAILERS[appid];
  }
  if (rejected.length > 0) saveLiveTrailerCache();
  return rejected.length > 0;
}
