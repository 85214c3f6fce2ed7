// What the rest of the page may ask of the trailer and music players.
import { feature } from '../core/feature.ts';
import type { LibraryGame, MusicTrack } from '../core/stores/model.ts';

/** What the automatic search for a game's song found; `at` is when, in ms. */
export type MusicAutoVerdict =
  { kind: 'found'; id: string; title: string; channel: string; duration: string; at: number } | { kind: 'none' };

export type TrailerSource = 'youtube' | 'steam' | 'none';

/** Where a trailer can be watched in full. With `steamAppid` it opens in the hub's own shop view. */
export interface WatchLink {
  label: string;
  href: string;
  steamAppid?: number;
}

export const players = feature<{
  scheduleTrailer(game: LibraryGame): void;
  loadTrailer(game: LibraryGame): void;
  stopTrailer(): void;
  /** `found` tells whether a trailer is on hand; the callback runs exactly once. */
  ensureLiveTrailer(game: LibraryGame, done?: (game: LibraryGame, found: boolean) => void): void;
  /** Starts the trailer lookups of games that have just joined the library. */
  enrichNewGames(games: LibraryGame[]): void;
  trailerSource(game: LibraryGame): TrailerSource;
  /** Null while the game has no trailer. */
  watchLink(game: LibraryGame): WatchLink | null;
  /** Whether it is known if Steam has a trailer for the game. */
  trailerSteamSettled(game: LibraryGame): boolean;
  healCachedYtTrailers(): boolean;

  scheduleMusic(game: LibraryGame, force?: boolean): void;
  /** Home has turned to another game, or to none: its music follows where it may sound. */
  followHome(game: LibraryGame | null): void;
  stopMusic(): void;
  /** For a real press that is no event of the page's, such as a controller's: the first lets the music begin. */
  unlockAudio(): void;
  musicSearchTerm(game: LibraryGame): string | null;
  /** Null without a verdict, or when it has expired. */
  musicAutoVerdict(key: string): MusicAutoVerdict | null;
  /** What the search for a preview found since the page started: null for nothing, undefined without an answer. */
  searchedPreview(game: LibraryGame): MusicTrack | null | undefined;
  musicPausedForLibrary(): boolean;
  setMusicPausedForLibrary(paused: boolean): void;
  resumeMusicAfterHide(): void;
  /** The music's line in the health summary of the diagnostics. */
  musicAutoHealth(): string;
  /** Re-applies the audible levels to everything that plays. */
  applyVolumes(): void;
}>('players');
