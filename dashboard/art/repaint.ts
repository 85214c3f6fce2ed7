// The one repaint that every change of art ends in. Each view touches only the pictures whose address changed.

import { coalesced } from '../core/coalesced.ts';
import { currentView } from '../core/shell/views.ts';
import { home } from '../home/api.ts';
import { library } from '../library/api.ts';
import { news } from '../news/api.ts';
import { resolveSteamArt } from './submit.ts';

export function refreshArtwork() {
  // A view that cannot be repainted in place is built anew.
  if (!home.ask.paintStripArtInPlace()) home.ask.buildStrip();
  home.ask.refreshFocus();
  const hubGame = home.ask.hubGame();
  if (hubGame) {
    home.ask.setBackground(hubGame);
    home.ask.refreshHub(hubGame);
  }
  if (currentView === 'library' && !library.ask.paintLibraryArtInPlace()) library.ask.renderLibrary();
  library.ask.followDetailArt();
  if (currentView === 'whatsnew') news.ask.wnRender();
  resolveSteamArt();
}

/** While the resolver works through a library it reports game by game. */
export const artScheduleRefresh = coalesced(refreshArtwork, 250);
