// What is known of one game's Steam trailer. A found one is conclusive at once; "none" needs two
// independent empty answers; a failed lookup proves nothing.
import type { SteamMovie, TrailerPublicState } from '../../../bridge/media.ts';
import { fieldsOf, itemsOf, numberOf, textOf } from '../../../common/records.ts';
import { DAY_MS, isRecent } from '../../../common/units.ts';
import { webUrlOf } from '../../../common/urls.ts';

const ABSENT_TTL = DAY_MS;
const PRESENT_TTL = 7 * ABSENT_TTL;
const UNKNOWN_RETRY_MS = 60_000;
const NONE_CONFIRM_GAP_MS = 60_000;

export type Route = 'getitems' | 'appdetails';

interface Read {
  route: string;
  result: string;
  at: number;
}

export interface TrailerEntry {
  appid: string;
  status: TrailerPublicState['status'];
  movie: SteamMovie | null;
  /** The route that set the verdict. */
  route: string;
  /** Why the last lookup failed. */
  reason: string;
  at: number;
  attemptAt: number;
  reads: Read[];
}

/** Null when it has nothing to play. */
export function movieOf({ name, id, hls, dash }: Record<string, unknown>): SteamMovie | null {
  const movie = {
    name: textOf(name) || 'Official Trailer',
    id: numberOf(id),
    hls: webUrlOf(hls),
    dash: webUrlOf(dash),
  };
  return movie.hls || movie.dash ? movie : null;
}

function provesNone(reads: Read[]): boolean {
  const empty = reads.filter(({ result }) => result === 'empty');
  return empty.some(one => empty.some(other => one.route !== other.route || one.at - other.at >= NONE_CONFIRM_GAP_MS));
}

/** A stored verdict stands only with its evidence. */
export function restoreEntry(appid: string, stored: Record<string, unknown>): TrailerEntry {
  const reads = itemsOf(stored.reads)
    .map(fieldsOf)
    .map(({ route, result, at }) => ({ route: textOf(route), result: textOf(result), at: numberOf(at) }));
  const movie = stored.status === 'present' ? movieOf(fieldsOf(stored.movie)) : null;
  const status = movie ? 'present' : stored.status === 'absent' && provesNone(reads) ? 'absent' : 'unknown';
  const [route, reason, at] = [
    textOf(stored.route),
    textOf(stored.reason),
    status === 'unknown' ? 0 : numberOf(stored.at),
  ];
  return { appid, status, movie, route, reason, at, attemptAt: numberOf(stored.attemptAt), reads };
}

export const blankEntry = (appid: string) => restoreEntry(appid, {});

/** Forcing passes the throttle of an open entry, never the freshness of a verdict. */
export function needsWork({ status, at, attemptAt }: TrailerEntry, force: boolean, now: number): boolean {
  if (status === 'unknown') return force || !isRecent(attemptAt, UNKNOWN_RETRY_MS, now);
  return !isRecent(at, status === 'present' ? PRESENT_TTL : ABSENT_TTL, now);
}

/** `movie` is null for an empty answer. */
export function recordRead(entry: TrailerEntry, route: Route, movie: SteamMovie | null, now: number) {
  if (!movie && entry.status === 'present') return;
  entry.attemptAt = now;
  entry.reads = entry.reads.filter(({ at }) => isRecent(at, ABSENT_TTL, now));
  entry.reads.push({ route, result: movie ? 'present' : 'empty', at: now });
  if (!movie && !provesNone(entry.reads)) return;
  Object.assign(entry, { status: movie ? 'present' : 'absent', movie, route, at: now, reason: '' });
}

export const publicState = ({ appid, status, movie, route, reason, reads }: TrailerEntry): TrailerPublicState => ({
  appid,
  status,
  settled: status !== 'unknown',
  movie,
  route,
  reason,
  reads: reads.map(read => `${read.route}:${read.result}`),
});
