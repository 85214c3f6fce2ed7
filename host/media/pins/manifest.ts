// What the store holds for one pinned game, and how that is shown to the page and in the diagnostics.
import type { ArtSlotName, PinStoreEntry } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { fieldsOf, isRecord, itemsOf, numberOf, textOf } from '../../../common/records.ts';
import { mebibytes } from '../../../common/units.ts';
import { perSlot } from '../art/records.ts';

interface PinnedArt {
  url: string;
  /** Nothing is kept of what lives in the page ("embedded", "unstorable"), nor of an address without a picture ("unstorable"). */
  state: 'complete' | 'pending' | 'suspect' | 'embedded' | 'unstorable';
  file?: string;
  size?: number;
  reason?: string;
  /** The first one could not be shown. */
  isSecondCopy?: boolean;
}

interface PinnedTrailer {
  source: 'steam' | 'youtube';
  name: string;
  state: 'complete' | 'skipped' | 'pending' | 'suspect' | 'unstorable' | 'decision';
  movieId?: number;
  hls?: string;
  id?: string;
  bytes?: number;
  rungs?: number[];
  reason?: string;
  /** Of a skipped trailer: it has at least this many bytes. */
  needs?: number;
  /** The first one would not play. */
  isSecondCopy?: boolean;
}

interface PinnedMusic {
  kind: 'yt' | 'preview';
  /** The page's name for its decision; only ever compared. */
  fingerprint: string;
  state: 'complete' | 'pending' | 'decision';
  id?: string;
  trackName?: string;
  artistName?: string;
  previewUrl?: string;
  file?: string;
  size?: number;
  reason?: string;
}

export interface PinManifest {
  key: string;
  appid: number;
  title: string;
  art: Partial<Record<ArtSlotName, PinnedArt>>;
  trailer: PinnedTrailer | null;
  music: PinnedMusic | null;
  updatedAt: number;
}

export const PREVIEW_FILE = 'preview.m4a';

/** The only names that are ever served, measured or deleted on a manifest's word. */
export const FILE_RE =
  /^(?:(?:grid|hero|logo)\.(?:jpe?g|png|webp|gif|img)|trailer(?:-\d+)?\.m3u8|trailer-\d+-\d+\.ts|preview\.m4a)$/;

/** A key becomes a folder's name. */
export const validKey = (key: unknown): key is string => /^[A-Za-z0-9][\w-]{0,79}$/.test(textOf(key));

function restoreAsset<Asset>(stored: unknown): Asset | null {
  const isSound = isRecord(stored) && (stored.file === undefined || FILE_RE.test(textOf(stored.file)));
  return isSound ? (stored as Asset) : null;
}

/** Blank when the stored one is damaged or another game's. */
export function restoreManifest(key: string, stored: Record<string, unknown>): PinManifest {
  const own = stored.key === key ? stored : {};
  const art = ART_SLOTS.map(slot => [slot, restoreAsset<PinnedArt>(fieldsOf(own.art)[slot])]);
  return {
    key,
    appid: numberOf(own.appid),
    title: textOf(own.title),
    art: Object.fromEntries(art.filter(([, held]) => held)),
    trailer: restoreAsset(own.trailer),
    music: restoreAsset(own.music),
    updatedAt: numberOf(own.updatedAt),
  };
}

export const isComplete = (asset?: { state: string } | null) => asset?.state === 'complete';

export const publicEntry = ({ key, art, trailer, music }: PinManifest, bytes: number): PinStoreEntry => ({
  key,
  art: perSlot(slot => ({
    complete: isComplete(art[slot]),
    url: art[slot]?.url ?? '',
    state: art[slot]?.state ?? 'none',
  })),
  trailer: trailer && {
    complete: isComplete(trailer),
    state: trailer.state,
    source: trailer.source,
    movieId: trailer.movieId ?? 0,
    hls: trailer.hls ?? '',
    id: trailer.id ?? '',
  },
  music: music && {
    kind: music.kind,
    fingerprint: music.fingerprint ?? '',
    trackName: music.trackName ?? '',
    artistName: music.artistName ?? '',
    previewComplete: isComplete(music),
    state: music.state,
  },
  bytes,
});

export function stateLine({ art, trailer, music }: PinManifest): string {
  const stored = ` (${itemsOf(trailer?.rungs).join('p/')}p, ${mebibytes(numberOf(trailer?.bytes))})`;
  return [
    ...ART_SLOTS.map(slot => `${slot} ${art[slot]?.state ?? 'none'}`),
    `trailer ${trailer?.state ?? 'none'}${isComplete(trailer) ? stored : ''}`,
    `music ${music ? `${music.kind} ${music.state}` : 'none'}`,
  ].join(', ');
}
