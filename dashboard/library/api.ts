// What the rest of the page may ask of the Library: its grid and shelves, the detail window,
// adding and editing entries, the profile, hours and achievements.
import { feature } from '../core/feature.ts';
import type { LibraryGame, ViewName } from '../core/stores/model.ts';

export interface ProfileCard {
  /** Shows what the settings hold. */
  fill(): void;
  /** Stores what the card holds, and answers whether it could. */
  save(): boolean;
}

export const library = feature<{
  renderLibrary(): void;
  renderCollections(): void;
  /** Compares each tile's picture with the game's current one and replaces only what changed. */
  paintLibraryArtInPlace(): boolean;

  openDetail(game: LibraryGame): void;
  closeDetail(options?: { silently: boolean }): void;
  detailOpen(): boolean;
  detailGame(): LibraryGame | null;
  /** The view that the window was opened over; "" while it is closed. */
  detailOrigin(): ViewName | '';
  fillDetail(game: LibraryGame): void;
  /** Repaints the window's pictures when their addresses have changed. */
  followDetailArt(): void;
  /** Repaints the window's Play button when the game starts or ends. */
  syncDetailPlay(): void;

  /** Looks again for the Steam apps of games that were added while Steam could not be asked. */
  findOwedArt(): void;
  openAddGame(): void;
  closeAddGame(): void;
  /** An index into the Apps row, or −1 for a new entry. */
  openAppEditor(index: number): void;
  closeAppEditor(): void;

  applyProfile(): void;
  syncProfileChip(): void;
  syncProfileUI(): void;
  /** Brings a second copy of the Profile card to life; its ids begin with the prefix. */
  wireProfileCard(idPrefix: string): ProfileCard;

  /** True when a list of hours was read and applied. */
  syncPlaytimeFromSteam(): Promise<boolean>;
  syncPlaytimeIfStale(): void;
  loadHubAchievements(game: LibraryGame): void;
}>('library');
