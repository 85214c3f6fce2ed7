// The user's own rating of a game.

import { currentView } from '../../core/shell/views.ts';
import { sndFocus } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { saveRatings } from '../../core/stores/pins.ts';
import { toast } from '../../core/ui/toast.ts';
import { library } from '../../library/api.ts';
import { state } from '../state.ts';
import { renderHubStars } from './hub.ts';

/** From 1 to 5; the same rating again takes it back. */
export function setRating(game: LibraryGame, stars: number) {
  game.rating = game.rating === stars ? 0 : stars;
  saveRatings();
  if (state.hubGame === game) renderHubStars(game);
  if (currentView === 'library' || currentView === 'collections') library.ask.renderLibrary();
  sndFocus();
  toast(game.rating ? `Rated ${game.title} ${game.rating} of 5.` : `Rating cleared for ${game.title}.`);
}
