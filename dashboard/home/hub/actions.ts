// What the hub panel's controls do. Play belongs to the launch, Wiki to the wiki links.

import { ensureAudio } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId } from '../../core/ui/dom.ts';
import { setRating, toggleInstalled, togglePinned } from '../../core/ui/game-actions.ts';
import { shop } from '../../shop/api.ts';
import { state } from '../state.ts';
import { buildHubStars } from './hub.ts';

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
