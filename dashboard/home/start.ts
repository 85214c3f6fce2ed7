// Home's start: opens its door to the rest of the page and wires its controls.

import { on } from '../core/events.ts';
import { home } from './api.ts';
import { buildApps } from './apps/apps.ts';
import { openApp } from './apps/open.ts';
import { findAppPaths } from './apps/paths.ts';
import { startAppsToolbar } from './apps/toolbar.ts';
import { accentFor, sampleHeroAccent, showAccent } from './backdrop/accent.ts';
import { setBackground } from './backdrop/backdrop.ts';
import { startClock } from './clock.ts';
import { refreshFocus } from './focus-marks.ts';
import { startHubActions } from './hub/actions.ts';
import { refreshHub, renderHubStars, syncPinBtn } from './hub/hub.ts';
import { startEventTicker } from './hub/live-events.ts';
import { closeWikiPopup, resolveWiki, startWiki, wikiState, wikiSyncUrl } from './hub/wiki.ts';
import { startKeys } from './keys.ts';
import { launchGame, startPlayButton } from './launch/launch.ts';
import { platformSub } from './launch/target.ts';
import { launchActive, startLaunchOverlay } from './launch/transition.ts';
import { renderRunBar, startRunBar } from './running/bar.ts';
import { playLabelFor, startPlayState } from './running/games.ts';
import { closeRunMenu, runMenuOpen, startRunMenu } from './running/menu.ts';
import { pollRunning, startRunningPoll } from './running/poll.ts';
import { anyGameOrAppRuns, gameRunningEntry } from './running/running.ts';
import { startSpokenGame } from './screen-reader.ts';
import { startScrollCue, updateScrollDown } from './scroll-cue.ts';
import { shownGame, state } from './state.ts';
import { centerStrip, clampStrip, noteAppStripWrite, stripOwnScroll, updateStripFade } from './strip/camera.ts';
import { startStripDrag, stripDragging } from './strip/drag.ts';
import { startStripScroll } from './strip/scroll.ts';
import { applyFilters, buildStrip, paintStripArtInPlace } from './strip/strip.ts';

home.offer({
  visible: () => state.visible,
  sel: () => state.sel,
  hubGame: shownGame,
  focusArea: () => state.focusArea,
  setFocusArea: area => {
    state.focusArea = area;
  },
  applyFilters,
  buildStrip,
  paintStripArtInPlace,
  centerStrip,
  clampStrip,
  updateStripFade,
  stripOwnScroll,
  noteAppStripWrite,
  stripDragging,
  refreshFocus,
  refreshHub,
  updateScrollDown,
  setBackground,
  accentFor,
  showAccent,
  sampleHeroAccent,
  resolveWiki,
  wikiSyncUrl,
  wikiState,
  closeWikiPopup,
  launchGame,
  launchActive,
  pollRunning,
  isRunning: game => gameRunningEntry(game) !== null,
  anyGameOrAppRuns,
  playLabelFor,
  platformSub,
  buildApps,
  findAppPaths,
  openApp,
  renderRunBar,
  runMenuOpen,
  closeRunMenu,
});

function followStores() {
  on('libraryChanged', applyFilters);
  on('pinsChanged', applyFilters);
  on('pinsChanged', () => state.hubGame && syncPinBtn(state.hubGame));
  on('gameChanged', () => refreshHub(state.hubGame));
  on('ratingChanged', () => state.hubGame && renderHubStars(state.hubGame));
  on('appsChanged', buildApps);
}

export function startHome() {
  followStores();
  startStripScroll();
  startStripDrag();
  startHubActions();
  startWiki();
  startScrollCue();
  startKeys();
  startSpokenGame();
  startClock();
  startEventTicker();
  startPlayButton();
  startLaunchOverlay();
  startPlayState();
  startRunBar();
  startRunMenu();
  startRunningPoll();
  startAppsToolbar();
  // Its cards' pictures deserve another try.
  on('networkBack', buildApps);
}
