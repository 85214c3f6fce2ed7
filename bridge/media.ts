// Art, trailers and the pinned games' stored media as they cross the bridge.

export const ART_SLOTS = ['grid', 'hero', 'logo'] as const;

export type ArtSlotName = (typeof ART_SLOTS)[number];

export interface ArtSlot {
  url: string;
  source: 'steam' | 'sgdb' | 'none';
  settled: boolean;
  optimistic: boolean;
}

/** One game as the art resolver receives it. */
export interface ArtGameItem {
  key: string;
  appid: number;
  name: string;
  hours: number;
  /** On Home: resolved before the others. */
  pinned?: boolean;
  legacySgdb?: Partial<Record<ArtSlotName, string>>;
}

export interface ArtState {
  games: Record<string, Record<ArtSlotName, ArtSlot>>;
  byAppid: Record<string, { grid: string; hero: string; capsule: string; parent: number; settled: boolean }>;
}

/** A Steam game that does not rest on three Steam pictures. */
export interface RestingGame {
  key: string;
  appid: number;
  name: string;
  nonSteam: ArtSlotName[];
  pending: ArtSlotName[];
}

export interface ArtDiag {
  log: string[];
  resting: RestingGame[];
}

/** At least one of the two addresses is set. */
export interface SteamMovie {
  name: string;
  id: number;
  hls: string;
  dash: string;
}

export interface TrailerPublicState {
  appid: string;
  status: 'unknown' | 'present' | 'absent';
  settled: boolean;
  movie: SteamMovie | null;
  route: string;
  reason: string;
  /** The evidence, such as "getitems:present". */
  reads: string[];
}

export interface TrailerDiag {
  log: string[];
  counts: Record<TrailerPublicState['status'], number>;
  entries: TrailerPublicState[];
  unsettled: string[];
}

export interface SteamTrailerAnswer {
  ok: boolean;
  error?: string;
  /** Null once Steam has been shown to have none. */
  trailer?: SteamMovie | null;
  settled?: boolean;
  route?: string;
  reason?: string;
  reads?: string[];
}

export type WantedTrailer =
  { source: 'steam'; movieId: number; name: string; hls: string } | { source: 'youtube'; id: string; name: string };

export type WantedMusic =
  | { kind: 'yt'; id: string; fingerprint: string }
  | { kind: 'preview'; trackName: string; artistName: string; previewUrl: string; fingerprint: string };

/** What one pinned game should keep locally. A field left out is undecided: what is held stays. */
export interface PinDescriptor {
  key: string;
  appid: number;
  title: string;
  art: Partial<Record<ArtSlotName, { url: string }>>;
  trailer?: WantedTrailer | null;
  music?: WantedMusic | null;
}

export interface PinStoreEntry {
  key: string;
  art: Record<ArtSlotName, { complete: boolean; url: string; state: string }>;
  trailer: { complete: boolean; state: string; source: string; movieId: number; hls: string; id: string } | null;
  music: {
    kind: string;
    fingerprint: string;
    trackName: string;
    artistName: string;
    previewComplete: boolean;
    state: string;
  } | null;
  bytes: number;
}

export interface PinStoreState {
  games: Record<string, PinStoreEntry>;
  totalBytes: number;
  capBytes: number;
}

export interface PinStoreDiag {
  games: { key: string; title: string; bytes: number; state: string }[];
  totalBytes: number;
  capBytes: number;
  log: string[];
}
