// The Library's start: opens its door to the rest of the page and wires its views.

import { on } from '../core/events.ts';
import { renderAchievements, startAchievements } from './achievements/achievements.ts';
import { library } from './api.ts';
import { renderCollections, startCollections } from './collections/view.ts';
import { followDetailArt } from './detail/art.ts';
import { closeDetail, fillDetail, openDetail, startDetail, syncDetailPlay } from './detail/detail.ts';
import { detail } from './detail/game.ts';
import { startDice } from './dice/dice.ts';
import { closeAddGame, openAddGame, startAddGame } from './editors/add-game.ts';
import { closeAppEditor, openAppEditor, startAppEditor } from './editors/app-editor.ts';
import { findOwedArt } from './editors/found-art.ts';
import { startFilters } from './filters.ts';
import { paintLibraryArtInPlace, renderLibrary, startGrid } from './grid.ts';
import { syncPlaytimeFromSteam, syncPlaytimeIfStale } from './playtime.ts';
import { startProfileCard, syncProfileUI, wireProfileCard } from './profile/card.ts';
import { applyProfile, startProfileChip, syncProfileChip } from './profile/chip.ts';
import { startTileSize } from './tile-size.ts';

// Runs while this module loads, before startLibrary is called, so that other features can ask the
// Library from their own start steps.
library.offer({
  renderLibrary,
  renderCollections,
  paintLibraryArtInPlace,
  openDetail,
  closeDetail,
  // These three are functions so that each call reads the present state of `detail`; a plain value
  // would be frozen at load time.
  detailOpen: () => detail.game !== null,
  detailGame: () => detail.game,
  detailOrigin: () => detail.origin,
  fillDetail,
  followDetailArt,
  syncDetailPlay,
  findOwedArt,
  openAddGame,
  closeAddGame,
  openAppEditor,
  closeAppEditor,
  applyProfile,
  syncProfileChip,
  syncProfileUI,
  wireProfileCard,
  syncPlaytimeFromSteam,
  syncPlaytimeIfStale,
  loadHubAchievements: game => renderAchievements('hub', game),
});

/**
 * Meant to run once: a second call would add a second click listener to the tile size button. An
 * error in one of these calls also skips the ones after it, since main.ts catches it for the
 * Library as a whole.
 */
export function startLibrary() {
  on('networkBack', findOwedArt);
  startTileSize();
  startFilters(renderLibrary);
  startGrid();
  startCollections();
  startDice();
  startAchievements();
  startDetail();
  startAddGame();
  startAppEditor();
  startProfileChip();
  // Wires the card in Settings alone; a card elsewhere comes from wireProfileCard with a prefix of
  // its own.
  startProfileCard();
}
