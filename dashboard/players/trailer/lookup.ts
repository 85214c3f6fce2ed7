// Finds a game's trailer and remembers the verdict: Steam first, the video site when Steam has none or does not answer.

import type { FoundVideo } from '../../../bridge/host.ts';
import { attempt } from '../../../common/attempt.ts';
import { art } from '../../art/api.ts';
import { askHost } from '../../core/desktop.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import {
  LIVE_YT_TRAILERS,
  setTrailerVerdict,
  steamIdOf,
  trailerSteamEntry,
  ytEntry,
} from '../../core/stores/trailers.ts';
import type { Clock } from '../clock.ts';
import { searchVideos } from '../video-search.ts';
import { ytGatePick } from './gate.ts';
import { trailerDiag } from './log.ts';
import { trailerProvenNone, trailerVerdict } from './sources.ts';
import { fetchTrailerLive } from './steam-lookup.ts';

/** Between the lookups of new games, so that a large import does not ask for hundreds at once. */
const STAGGER_MS = 150;

/** By app id: the one running resolution, which later callers wait for. */
const liveTrailerInFlight = new Map<string, Promise<boolean>>();

/** Undefined when the site has none; null when the search failed. */
async function findYtTrailer(game: LibraryGame): Promise<FoundVideo | null | undefined> {
  if (!game.title || ytEntry(game)) return undefined;
  const { results } = await searchVideos(`${game.title} Game official trailer`);
  if (!results) return null;
  const pick = ytGatePick(game, results);
  if (!pick && results.length > 0) {
    const count = results.length;
    trailerDiag(`the YouTube acceptance gate passed none of the ${count} candidates for ${game.title}; nothing saved`);
  }
  return pick;
}

/** Answers whether it saved a find, null when the search failed. `steamChecked` tells that Steam's own answer is on record. */
export async function searchYtTrailer(game: LibraryGame, steamChecked: boolean): Promise<boolean | null> {
  const pick = await findYtTrailer(game);
  if (!pick) return pick === null ? null : false;
  const find = { id: pick.id, name: pick.title || '', channel: pick.channel || '' };
  setTrailerVerdict(steamIdOf(game), { src: 'youtube', ...find, ...(steamChecked && { steamChecked }) });
  return true;
}

/** For this run only: the verdict that Steam has a trailer stays. */
export async function findStandIn(game: LibraryGame) {
  const pick = await findYtTrailer(game);
  if (pick) LIVE_YT_TRAILERS[steamIdOf(game)] = [pick.id, pick.title];
}

async function resolveTrailer(game: LibraryGame, appid: string): Promise<boolean> {
  const result = await fetchTrailerLive(appid);
  const log = (outcome: string) => trailerDiag(`live lookup for ${game.title}: ${outcome}`);
  if (result.status === 'steam') {
    const { name, hls, dash, id, route } = result;
    log(`Steam has a trailer${route ? ` (via ${route})` : ''}`);
    setTrailerVerdict(appid, { src: 'steam', name, hls, dash, movieId: id });
    return true;
  }
  if (result.status === 'error') {
    log(`the Steam lookup itself failed (${result.reason || 'no reason recorded'}), nothing settled`);
    return (await searchYtTrailer(game, false)) ?? false;
  }
  const proof = result.reads?.length ? ` (proven by ${result.reads.join(' + ')})` : '';
  log(`Steam has no movies${proof}, YouTube fallback next`);
  const found = await searchYtTrailer(game, true);
  // "None" holds for a week, so a failed search must not stand for it.
  if (found === null) return false;
  if (!found && !trailerSteamEntry(game) && !ytEntry(game)) setTrailerVerdict(appid, { src: 'none' });
  return found;
}

/** Whether the game has a trailer; undefined while that needs a lookup. */
function settledAnswer(game: LibraryGame, appid: string): boolean | undefined {
  if (trailerSteamEntry(game)) return true;
  if (!appid || trailerProvenNone(game)) return false;
  const verdict = trailerVerdict(appid);
  return verdict?.src === 'youtube' ? verdict.steamChecked : undefined;
}

/** Calls `done` exactly once: at once when the answer is settled, else after the lookup. */
export function ensureLiveTrailer(game: LibraryGame, done?: (game: LibraryGame, found: boolean) => void) {
  const tell = (found: boolean) => attempt(() => done?.(game, found));
  const appid = steamIdOf(game);
  const settled = settledAnswer(game, appid);
  if (settled !== undefined) return tell(settled);
  const running =
    liveTrailerInFlight.get(appid) ??
    resolveTrailer(game, appid)
      .catch(() => false)
      .finally(() => liveTrailerInFlight.delete(appid));
  liveTrailerInFlight.set(appid, running);
  void running.then(tell);
}

/** The host settles most of the batch in a few requests, so the single lookups find their answers ready. */
export function enrichNewGames(games: LibraryGame[], clock: Clock) {
  const waiting = games.filter(steamIdOf);
  if (waiting.length > 0) void askHost('trailerEnsure', { appids: waiting.map(steamIdOf) });
  const startNext = () => {
    const game = waiting.shift();
    if (game) attempt(() => ensureLiveTrailer(game));
    if (waiting.length > 0) clock.after(STAGGER_MS, startNext);
  };
  startNext();
  art.ask.resolveSteamArt();
}
