// What the rest of the page may ask of the art client: picture addresses, repaints, the Customize editor.
import type { ArtSlotName } from '../../bridge/media.ts';
import { feature } from '../core/feature.ts';
import type { LibraryGame } from '../core/stores/model.ts';

export const art = feature<{
  artInit(): void;
  /** Submits the whole game list to the host's art resolver; without force only when it changed. */
  artSyncGames(force?: boolean): void;
  fetchSgdbArt(): void;
  resolveSteamArt(): void;
  resolveSteamArtIfStale(): void;
  repairMissingArt(): void;
  refreshArtwork(): void;

  // picture addresses; "" or an empty list while nothing is known
  homeArtUrl(game: LibraryGame, slot: ArtSlotName): string;
  homeIconCandidates(game: LibraryGame): string[];
  homeHeroCandidates(game: LibraryGame): string[];
  homeLogoSrc(game: LibraryGame): string;
  iconCandidates(game: LibraryGame): string[];
  detailHeroCandidates(game: LibraryGame): string[];
  logoSrcFor(game: LibraryGame): string;
  noteArtSuspect(game: LibraryGame, slot: ArtSlotName, url: string): void;

  openEditor(game: LibraryGame): void;
  closeEditor(): void;
  editorOpen(): boolean;

  /** The parsed answer; rejects with "badkey", "notfound", "http…" or the relay's text. */
  sgdbFetch(path: string): Promise<{ success: boolean; data: unknown }>;

  pinStoreSync(): void;
  pinStoreSyncDebounced(): void;
}>();

/** What SteamGridDB lists under a path; rejects as `sgdbFetch` does. */
export async function sgdbList<Item>(path: string): Promise<Item[]> {
  const answer = await art.ask.sgdbFetch(path);
  if (!answer) throw new Error('unavailable');
  return Array.isArray(answer.data) ? answer.data : [];
}
