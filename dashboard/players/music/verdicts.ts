// Remembers each game's automatic song, so that it does not change whenever the video site's ranking does.
import { isRecord } from '../../../common/records.ts';
import { DAY_MS, isRecent } from '../../../common/units.ts';
import { art } from '../../art/api.ts';
import { isNumber, isText, isTrue, type Shape, takeFields, takeMap } from '../../core/stores/shapes.ts';
import { markAsCache, readJson, writeJson } from '../../core/stores/storage.ts';
import type { MusicAutoVerdict } from '../api.ts';

const MUSIC_AUTO_KEY = 'zolvarin-music-auto-v3';
const MUSIC_AUTO_NONE_MS = DAY_MS;
/**
 * A found song holds for seven days but a vain search for only one, so a theme that turns up later
 * is not missed for a week.
 */
const MUSIC_AUTO_FOUND_MS = 7 * MUSIC_AUTO_NONE_MS;

interface StoredVerdict {
  id?: string;
  title?: string;
  channel?: string;
  duration?: string;
  none?: true;
  at?: number;
}

const VERDICT: Shape<StoredVerdict> = {
  id: isText,
  title: isText,
  channel: isText,
  duration: isText,
  none: isTrue,
  at: isNumber,
};

export type Verdicts = ReturnType<typeof createVerdicts>;

/** `now` gives ms since the epoch. */
export function createVerdicts(now: () => number) {
  markAsCache(MUSIC_AUTO_KEY);
  const stored = Object.entries(takeMap(readJson(MUSIC_AUTO_KEY), isRecord));
  // Read from storage once. From then on the map is what counts, and each change writes the whole
  // of it back.
  const musicAutoCache = new Map(stored.map(([key, entry]) => [key, takeFields(entry, VERDICT)]));

  function saveMusicAutoCache() {
    writeJson(MUSIC_AUTO_KEY, Object.fromEntries(musicAutoCache));
    art.ask.pinStoreSyncDebounced();
  }

  function musicAutoVerdict(key: string): MusicAutoVerdict | null {
    const { at, none, id, title = '', channel = '', duration = '' } = musicAutoCache.get(key) ?? {};
    // An entry that has run out stays in the map but reads as null, the same as one that was never
    // there. After two days a "none" is null while a found song still stands; after eight days
    // both are null.
    if (!at || !isRecent(at, none ? MUSIC_AUTO_NONE_MS : MUSIC_AUTO_FOUND_MS, now())) return null;
    if (none) return { kind: 'none' };
    // Null means that nothing usable is remembered, unlike the kind "none", which is itself an
    // answer.
    return id ? { kind: 'found', id, title, channel, duration, at } : null;
  }

  function remember(key: string, verdict: StoredVerdict) {
    // The time comes after the spread, so it replaces any `at` that the caller passed.
    musicAutoCache.set(key, { ...verdict, at: now() });
    saveMusicAutoCache();
  }

  function forget(key: string) {
    musicAutoCache.delete(key);
    saveMusicAutoCache();
  }

  function musicAutoHealth() {
    const count = (kind: string) =>
      [...musicAutoCache.keys()].filter(key => musicAutoVerdict(key)?.kind === kind).length;
    return `auto YouTube defaults: ${count('found')} found, ${count('none')} none`;
  }

  return { musicAutoVerdict, remember, forget, musicAutoHealth };
}
