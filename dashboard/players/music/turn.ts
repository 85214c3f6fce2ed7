// What the sources of music share while one game has its turn.
import { MINUTE_MS } from '../../../common/units.ts';
import type { LibraryGame, MusicTrack } from '../../core/stores/model.ts';
import { ov } from '../../core/stores/overrides.ts';

export type MusicKind = 'full' | 'fullauto' | 'preview';

export type Named = Pick<MusicTrack, 'trackName' | 'artistName'>;

export interface NowPlaying {
  /** Null: the game has no theme. Undefined: one is being looked for. */
  renderMusicLine(game: LibraryGame, track?: Named | null, kind?: MusicKind): void;
  /** "" hides the note. */
  setMusicNote(text: string): void;
}

/** From one schedule to the next stop. */
export interface Turn {
  game: LibraryGame;
  /** Ends with the turn. */
  signal: AbortSignal;
  /** False before the first press, in a hidden window, under a long screensaver, and while hover music is off. */
  maySound: boolean;
  /** Addresses that would not play. They are not tried again in this turn, or the search would return them for ever. */
  deadAddresses: Set<string>;
  /** The owner's full song when the turn began. */
  musicYt: string | undefined;
  /** Begins a new turn for the game, on whatever view: the owner has picked a song meanwhile. */
  startOver(): void;
  /** Takes the place of a note that promised a preview, should none be found. */
  noteWithoutPreview?: string;
}

/**
 * Players also give up when their sound device goes, as with a television or a headset that is switched off.
 * So what had played is started once more, and again when it has since held for this long.
 */
export const PROVEN_MS = MINUTE_MS;

/** How long a selection must hold before anything is searched for it. */
export const SEARCH_SETTLE_MS = 500;

export const hasOwnerPick = (game: LibraryGame) => Boolean(ov(game).musicYt || ov(game).musicTrack);
