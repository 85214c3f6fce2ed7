// What the user can say of a game wherever it shows, each with its sound and its notice.
import { sndFocus } from '../sound/sounds.ts';
import { setInstalled } from '../stores/library.ts';
import type { LibraryGame } from '../stores/model.ts';
import { isPinned, setPinned, storeRating } from '../stores/pins.ts';
import { toast } from './toast.ts';

export function toggleInstalled(game: LibraryGame) {
  if (!setInstalled(game, !game.installed)) return;
  sndFocus();
  toast(`${game.title} marked as ${game.installed ? 'installed' : 'not installed'}.`);
}

export function togglePinned(game: LibraryGame) {
  if (!setPinned(game, !isPinned(game))) return;
  sndFocus();
  toast(`${game.title} ${isPinned(game) ? 'pinned to' : 'removed from'} Home.`);
}

/** From 1 to 5; the same rating again takes it back. */
export function setRating(game: LibraryGame, stars: number) {
  if (!storeRating(game, game.rating === stars ? 0 : stars)) return;
  sndFocus();
  toast(game.rating ? `Rated ${game.title} ${game.rating} of 5.` : `Rating cleared for ${game.title}.`);
}
