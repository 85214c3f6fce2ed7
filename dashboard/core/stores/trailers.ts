// What is known about trailers. A find is kept for good, so a later start needs no lookup.
import { isRecord } from '../../../common/records.ts';
import { DAY_MS } from '../../../common/units.ts';
import { art } from '../../art/api.ts';
import { players } from '../../players/api.ts';
import { coalesced } from '../coalesced.ts';
import { YT_TRAILERS } from './baked.ts';
import type { LibraryGame } from './model.ts';
import { ov } from './overrides.ts';
import { isNumber, isText, isTrue, type Shape, takeFields, takeMap } from './shapes.ts';
import { markAsCache, once, readJson, writeJson } from './storage.ts';

const LIVE_TRAILER_KEY = 'zolvarin-live-trailers-v1';

// Steam's addresses make it the largest store of a large library.
markAsCache(LIVE_TRAILER_KEY);

const STORE_PAUSE_MS = 5000;

/** How long "no trailer" holds before it is asked again. */
export const LIVE_TRAILER_NONE_RETRY_MS = 7 * DAY_MS;

interface LiveTrailerVerdict {
  src: 'steam' | 'youtube' | 'none';
  /** When it was found, in ms. */
  at: number;
  name?: string;
  // of Steam
  hls?: string;
  dash?: string;
  movieId?: number;
  // of the video site
  id?: string;
  channel?: string;
  /** Steam had answered that it has no movies. */
  steamChecked?: true;
}

// All by Steam app id. The live lookup changes them, then calls `saveLiveTrailerCache`.

export const liveTrailerCache: Record<string, LiveTrailerVerdict> = {};
/** Name and HLS address, which is "" for a trailer with a DASH address only. */
export const TRAILERS: Record<string, [name: string, hls: string]> = {};
export const TRAILER_META: Record<string, { id: number; dash: string }> = {};
/** Video id and name. */
export const LIVE_YT_TRAILERS: Record<string, [id: string, name: string]> = {};

const storeVerdicts = () => writeJson(LIVE_TRAILER_KEY, liveTrailerCache);

/** An import finds a trailer several times a second, and with a large library each save holds the page up. */
const storeSoon = coalesced(storeVerdicts, STORE_PAUSE_MS);

export function saveLiveTrailerCache() {
  storeSoon();
  art.ask.pinStoreSyncDebounced();
}

/** The Steam app whose trailers and news a game shows. */
export const steamIdOf = (game: LibraryGame) => String(game.appid || game.steamAppid || '');

export const trailerSteamEntry = (game: LibraryGame | null | undefined) => (game && TRAILERS[steamIdOf(game)]) || null;

/** The owner's pick, else a curated trailer, else what the search found. */
export function ytEntry(game: LibraryGame): [id: string, name: string] | null {
  const { trailerYt, trailerName } = ov(game);
  if (trailerYt) return [trailerYt, trailerName || 'Custom trailer'];
  return YT_TRAILERS[game.key] ?? LIVE_YT_TRAILERS[steamIdOf(game)] ?? null;
}

const VERDICT: Shape<LiveTrailerVerdict> = {
  src: value => value === 'steam' || value === 'youtube' || value === 'none',
  at: isNumber,
  name: isText,
  hls: isText,
  dash: isText,
  movieId: isNumber,
  id: isText,
  channel: isText,
  steamChecked: isTrue,
};

/** Puts a verdict into the tables that the players read. */
function publish(appid: string, { src, name = '', hls = '', dash = '', movieId = 0, id }: LiveTrailerVerdict) {
  const title = name || 'Official Trailer';
  if (src === 'steam' && (hls || dash)) TRAILERS[appid] = [title, hls];
  if (src === 'steam' && (movieId || dash)) TRAILER_META[appid] = { id: movieId, dash };
  if (src === 'youtube' && id) LIVE_YT_TRAILERS[appid] = [id, title];
}

/** Replaces what was known about the app, and saves. */
export function setTrailerVerdict(appid: string, finding: Omit<LiveTrailerVerdict, 'at'>) {
  const verdict = { ...finding, at: Date.now() };
  liveTrailerCache[appid] = verdict;
  publish(appid, verdict);
  saveLiveTrailerCache();
}

function forgetMissing() {
  for (const [appid, verdict] of Object.entries(liveTrailerCache)) {
    if (verdict.src === 'none') delete liveTrailerCache[appid];
  }
}

function askSteamAgain() {
  for (const verdict of Object.values(liveTrailerCache)) {
    if (verdict.src === 'youtube') delete verdict.steamChecked;
  }
}

export function restoreTrailers() {
  for (const [appid, stored] of Object.entries(takeMap(readJson(LIVE_TRAILER_KEY), isRecord))) {
    const verdict = takeFields(stored, VERDICT) as LiveTrailerVerdict;
    if (!verdict.src) continue;
    liveTrailerCache[appid] = verdict;
    publish(appid, verdict);
  }

  // Earlier lookups called some trailers missing that were not: their answers are asked for again, once.
  once('zolvarin-trailer-none-expiry-v1', () => {
    forgetMissing();
    storeVerdicts();
  });
  once('zolvarin-trailer-ytcheck-expiry-v1', () => {
    askSteamAgain();
    storeVerdicts();
  });
  once('zolvarin-trailer-none-expiry-v2', () => {
    forgetMissing();
    askSteamAgain();
    storeVerdicts();
  });
}

/** Judges the finds of earlier versions by today's rules, once. The players hold the rules and may be missing. */
export const healTrailers = () =>
  once('zolvarin-trailer-ytgate-v1', () => players.ask.healCachedYtTrailers() !== undefined);
