// Which game the detail window shows.
import type { LibraryGame, ViewName } from '../../core/model.ts';
import { ensureAudio } from '../../core/sounds.ts';

export const detail: {
  game: LibraryGame | null;
  /** The view that the window was opened over; "" while it is closed. */
  origin: ViewName | '';
} = { game: null, origin: '' };

/** For the window's controls: acts on its game. */
export const withDetailGame = (act: (game: LibraryGame) => void) => () => {
  ensureAudio();
  if (detail.game) act(detail.game);
};
