// Pinning a game to Home from the Library's views.

import { sndFocus } from '../core/sound/sounds.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { isPinned, setPinned } from '../core/stores/pins.ts';
import { toast } from '../core/ui/toast.ts';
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
