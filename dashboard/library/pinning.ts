// Pinning a game to Home from the Library's views.
import type { LibraryGame } from '../core/model.ts';
import { isPinned, setPinned } from '../core/pins.ts';
import { sndFocus } from '../core/sounds.ts';
import { toast } from '../core/toast.ts';
import { home } from '../home/api.ts';
import { library } from './api.ts';
import { libPinnedFilterActive, syncLibCount } from './filters.ts';

export function togglePinned(game: LibraryGame) {
  const on = !isPinned(game);
  setPinned(game, on);
  home.ask.applyFilters();
  if (libPinnedFilterActive()) library.ask.renderLibrary();
  else syncLibCount();
  sndFocus();
  toast(`${game.title} ${on ? 'pinned to' : 'removed from'} Home.`);
}
