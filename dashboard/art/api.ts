// What the rest of the page may ask of the art client: picture addresses, repaints, the Customize editor.
import type { ArtSlotName, PinStoreEntry } from '../../bridge/media.ts';
import { feature } from '../core/feature.ts';
import type { LibraryGame, MusicTrack } from '../core/stores/model.ts';

/** A game of the library, or without a key one that is only known by its Steam app id. */
export interface ArtSubject {
  key?: string;
  appid?: number | string | null;
  steamAppid?: number | string | null;
}

export const art = feature<{
  artInit(): void;
  /** Submits the whole game list to the host's art resolver; without force only when it changed. */
  artSyncGames(force?: boolean): void;
  resolveSteamArt(): void;
  resolveSteamArtIfStale(): void;
  /** Has the resolver look for what games still lack. */
  fetchSgdbArt(): void;
  /** The same, once the asking has stopped. */
  repairMissingArt(): void;

  // picture addresses; "" or an empty list while nothing is known
  homeArtUrl(game: LibraryGame, slot: ArtSlotName): string;
  homeIconCandidates(game: LibraryGame): string[];
  homeHeroCandidates(game: LibraryGame): string[];
  homeLogoSrc(game: LibraryGame): string;
  iconCandidates(game: LibraryGame): string[];
  detailHeroCandidates(game: LibraryGame): string[];
  logoSrcFor(game: LibraryGame): string;
  noteArtSuspect(game: LibraryGame, slot: ArtSlotName, url: string): void;
  /** The resolver's own answer, whatever the owner picked. */
  artSlotUrl(game: ArtSubject, slot: ArtSlotName): string;

  // Steam's own pictures only, for news and deals
  steamHeroUrl(game: ArtSubject): string;
  steamCoverUrl(game: ArtSubject): string;
  steamFallbackArt(game: ArtSubject): string;
  steamArtForAppid(appid: number | string): string;
  /** `parent` is the full game of a DLC, else 0. Nothing while the resolver has not told of this app. */
  steamAltArtForAppid(appid: number | string): { capsule: string; parent: number } | undefined;
  steamArtPending(item: ArtSubject): boolean;

  openEditor(game: LibraryGame): void;
  closeEditor(): void;

  /** The parsed answer; rejects with "badkey", "notfound", "http…" or the relay's text. */
  sgdbFetch(path: string): Promise<{ success: boolean; data: unknown }>;
  /** Writes the line `sgdb-status` of the key card: the message, or where the library's art comes from. */
  updateSgdbStatus(message?: string): void;

  // what is kept on this PC for pinned games
  pinStoreSync(): void;
  pinStoreSyncDebounced(): void;
  pinEntry(game: LibraryGame): PinStoreEntry | undefined;
  /** Ends once it is known what is kept; null from then on. */
  pinStoreWait(): Promise<void> | null;
  pinStoreReportSuspect(game: LibraryGame): void;
  /** The preview that is kept for a pinned game, for when none can be searched for. */
  storedPreview(game: LibraryGame): MusicTrack | undefined;
  /** The stored copy of a preview where there is one, else the track's own address. */
  musicPlayUrlFor(game: LibraryGame, track: MusicTrack | null): string;
  /** The music player tells each preview that it starts, so that the store can keep it. */
  notePlayedPreview(game: LibraryGame, track: MusicTrack): void;
}>('art', ['sgdbFetch']);

/** What SteamGridDB lists under a path; rejects as `sgdbFetch` does. */
export async function sgdbList<Item>(path: string): Promise<Item[]> {
  const answer = await art.ask.sgdbFetch(path);
  if (!answer) throw new Error('unavailable');
  return Array.isArray(answer.data) ? answer.data : [];
}

/** The address of a file in a pinned game's stored set, such as "trailer.m3u8". */
export const pinAssetUrl = ({ key }: LibraryGame, file: string) => `pinasset://pin/${encodeURIComponent(key)}/${file}`;
