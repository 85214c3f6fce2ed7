// What the hub panel's controls do. Play belongs to the launch, Wiki to the wiki links.

import { currentView } from '../../core/shell/views.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { persist } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { isPinned, setPinned } from '../../core/stores/pins.ts';
import { byId } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { library } from '../../library/api.ts';
import { shop } from '../../shop/api.ts';
import { state } from '../state.ts';
import { applyFilters } from '../strip/strip.ts';
import { buildHubStars, refreshHub, syncPinBtn } from './hub.ts';
import { setRating } from './rating.ts';

const repaintLibrary = () => {
  if (currentView === 'library') library.ask.renderLibrary();
};

function toggleInstalled(game: LibraryGame) {
  game.installed = !game.installed;
  persist();
  refreshHub(game);
  sndFocus();
  toast(`${game.title} marked as ${game.installed ? 'installed' : 'not installed'}.`);
  repaintLibrary();
}

/** Unpinning takes the game off the strip; the panel goes on to the strip's first one. */
function togglePinned(game: LibraryGame) {
  setPinned(game, !isPinned(game));
  applyFilters();
  if (state.hubGame) syncPinBtn(state.hubGame);
  repaintLibrary();
  sndFocus();
  toast(`${game.title} ${isPinned(game) ? 'pinned to' : 'removed from'} Home.`);
}

function openCommunity({ appid }: LibraryGame) {
  if (appid) shop.ask.openCommunity(appid);
}

/** Acts on the game that the panel shows, if any. */
const withHubGame = (act: (game: LibraryGame) => void) => () => {
  ensureAudio();
  if (state.hubGame) act(state.hubGame);
};

export function startHubActions() {
  byId('inst-toggle').addEventListener('click', withHubGame(toggleInstalled));
  byId('btn-pin').addEventListener('click', withHubGame(togglePinned));
  byId('hub-community').addEventListener('click', withHubGame(openCommunity));
  buildHubStars(stars => withHubGame(game => setRating(game, stars))());
}
