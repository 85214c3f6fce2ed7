// What the rest of the page may ask of the trailer and music players.
import { feature } from '../core/feature.ts';
import type { LibraryGame } from '../core/stores/model.ts';

export const players = feature<{
  scheduleTrailer(game: LibraryGame): void;
  loadTrailer(game: LibraryGame): void;
  stopTrailer(): void;
  /** `found` tells whether a trailer is on hand; the callback runs exactly once. */
  ensureLiveTrailer(game: LibraryGame, done?: (game: LibraryGame, found: boolean) => void): void;
  trailerSource(game: LibraryGame): 'youtube' | 'steam' | 'none';
  healCachedYtTrailers(): boolean;

  scheduleMusic(game: LibraryGame, force?: boolean): void;
  stopMusic(): void;
  musicPausedForLibrary(): boolean;
  setMusicPausedForLibrary(paused: boolean): void;
  resumeMusicAfterHide(): void;
  /** Re-applies the audible levels to everything that plays. */
  applyVolumes(): void;
}>();
