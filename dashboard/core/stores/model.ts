// The records of the library as the page keeps them.
import type { LaunchWay } from '../../../bridge/games.ts';

/** One game of the library. `key` names it in every store: a Steam app id, or "custom-" and an id. */
export interface LibraryGame {
  key: string;
  title: string;
  appid: number | null;
  /** A game from elsewhere borrows art, news and trailers of this Steam app. */
  steamAppid?: number | null;
  /** "" or a figure followed by " hrs". */
  hours: string;
  platform: string;
  installed: boolean;
  /** 0 (unrated) to 5. */
  rating: number;
  /** Steam art may be offered for it. */
  cover: boolean;
  steamLocalOnly?: boolean;
  coverUrl?: string;
  heroUrl?: string;
  logoUrl?: string;
  userAdded?: true;
  customId?: string;
  launchUrl?: string;
  exe?: string;
  installDir?: string;
  /** The launcher's own way to start it, as the scan found it. */
  launch?: LaunchWay;
  epicAppName?: string;
  launcher?: string;
  importSource?: string;
  grad?: string;
  kicker?: string;
}

/** A game added by hand or imported from a scan, as stored. */
export interface CustomGameRecord {
  id: string;
  name: string;
  hours?: string | number;
  platform?: string;
  launcher?: string;
  exe?: string;
  installDir?: string;
  launchUrl?: string;
  launch?: LaunchWay;
  epicAppName?: string;
  coverUrl?: string;
  heroUrl?: string;
  logoUrl?: string;
  /** The Steam app of the same name; 0 as long as Steam could not be asked for it. */
  steamAppid?: number | null;
  installed?: boolean;
  importSource?: string;
  grad?: string;
}

/** One entry of the Apps row, as stored. */
export interface AppEntry {
  title: string;
  sub?: string;
  grad?: string;
  icon?: string;
  iconUrl?: string;
  iconData?: string;
  url?: string;
  exe?: string;
  args?: string;
  cwd?: string;
  admin?: true;
  installDir?: string;
  launcherId?: string;
  importSource?: string;
  heroPick?: string;
  logoPick?: string;
  heroAuto?: string;
  logoAuto?: string;
  sgdbArtTried?: true;
}

export type CollectionSort = 'hours-desc' | 'hours-asc' | 'name' | 'rating' | 'custom';

export interface GameCollection {
  id: string;
  name: string;
  /** Keys in the collection's own order. */
  games: string[];
  sort: CollectionSort;
}

export interface MusicTrack {
  trackName: string;
  artistName: string;
  previewUrl: string;
}

/** What the user chose for one game; every field stands above the game's own value. */
export interface GameOverrides {
  cover?: string;
  bg?: string;
  /** Older name of `bg`. */
  hero?: string;
  logo?: string;
  accent?: string;
  musicYt?: string;
  musicYtName?: string;
  musicManual?: true;
  musicTrack?: MusicTrack;
  trailerYt?: string;
  trailerName?: string;
  hours?: string;
  platform?: string;
  exePath?: string;
  launchUrl?: string;
  wikiUrl?: string;
}

export type ViewName = 'home' | 'whatsnew' | 'collections' | 'library' | 'apps' | 'shop' | 'deals' | 'dailies';
