// Which game the detail window shows.

import { ensureAudio } from '../../core/sound/sounds.ts';
import type { LibraryGame, ViewName } from '../../core/stores/model.ts';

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
