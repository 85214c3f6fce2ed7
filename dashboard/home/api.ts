// What the rest of the page may ask of Home: the strip, the hub panel, launching, the Apps row.
import { feature } from '../core/feature.ts';
import type { AppEntry, LibraryGame } from '../core/stores/model.ts';

export type FocusArea = 'strip' | 'hub' | 'apps';
export type ScrollOwner = 'app' | 'wheel' | 'user';

export const home = feature<{
  // the strip of pinned games
  visible(): LibraryGame[];
  sel(): number;
  hubGame(): LibraryGame | null;
  /** Rebuilds the strip from the pinned games and keeps the selected one. */
  applyFilters(): void;
  buildStrip(): void;
  /** Touches only pictures that changed. False, and nothing is painted, when the strip should show other games. */
  paintStripArtInPlace(): boolean;
  centerStrip(): void;
  clampStrip(): void;
  updateStripFade(): void;
  stripOwnScroll(owner: ScrollOwner): void;
  noteAppStripWrite(left: number): void;
  stripDragging(): boolean;
  focusArea(): FocusArea;
  setFocusArea(area: FocusArea): void;
  refreshFocus(): void;

  // the hub panel and the backdrop
  refreshHub(game: LibraryGame): void;
  updateScrollDown(): void;
  setBackground(game: LibraryGame): void;
  accentFor(game: LibraryGame): string;
  /** Tints the page's wallpaper. */
  showAccent(colour: string): void;
  sampleHeroAccent(game: LibraryGame, url: string): void;
  resolveWiki(game: LibraryGame): Promise<string | null>;
  wikiSyncUrl(game: LibraryGame): string;
  /** What the hub's wiki button opens, and every link found so far by game key. */
  wikiState(): { url: string; game: LibraryGame | null; cache: Record<string, string> };
  closeWikiPopup(): void;

  // launching and what runs
  launchGame(game: LibraryGame): void;
  launchActive(): boolean;
  pollRunning(): void;
  isRunning(game: LibraryGame): boolean;
  anyGameOrAppRuns(): boolean;
  /** What the game's Play buttons read. */
  playLabelFor(game: LibraryGame): string;
  platformSub(game: LibraryGame): string;

  // the Apps row
  buildApps(): void;
  /** Asks the host where the apps without a location are. */
  findAppPaths(): void;
  openApp(app: AppEntry): void;
  renderRunBar(): void;
  runMenuOpen(): boolean;
  closeRunMenu(refocus?: boolean): void;
}>('home');
