// Decides which games need asking again.
import { ART_SLOTS } from '../../../bridge/media.ts';
import { DAY_MS, isRecent } from '../../../common/units.ts';
import type { ArtRecord, SgdbFallbackEntry } from './records.ts';

const STEAM_PRESENT_TTL = 7 * DAY_MS;
const STEAM_ABSENT_TTL = DAY_MS;
const UNKNOWN_RETRY_MS = 60_000;

export function steamWork({ appid, steam, steamAt, steamAttemptAt }: ArtRecord, now: number): boolean {
  if (!appid) return false;
  const verdicts = Object.values(steam);
  if (verdicts.includes('unknown')) return !isRecent(steamAttemptAt, UNKNOWN_RETRY_MS, now);
  return !isRecent(steamAt, verdicts.includes('present') ? STEAM_PRESENT_TTL : STEAM_ABSENT_TTL, now);
}

/** SteamGridDB fills only what Steam has proved not to have. */
export const fallbackSlots = ({ appid, steam }: ArtRecord) =>
  ART_SLOTS.filter(slot => !appid || steam[slot] === 'absent');

/** A settled entry never expires. */
export function sgdbWork(rec: ArtRecord, entry: SgdbFallbackEntry | undefined, now: number): boolean {
  const slots = fallbackSlots(rec);
  if (!slots.length) return false;
  if (!entry || slots.some(slot => !entry.tried[slot])) return true;
  return !entry.settled && !isRecent(entry.attemptAt ?? 0, UNKNOWN_RETRY_MS, now);
}

export const needsWork = (rec: ArtRecord, entry: SgdbFallbackEntry | undefined, now: number) =>
  steamWork(rec, now) || sgdbWork(rec, entry, now);
