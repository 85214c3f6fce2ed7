// Home by keyboard: the arrows move between the strip, the hub panel and the Apps row and within them,
// Enter plays or opens what they are on, unless Tab has led to a control of its own. Other views take only "/".
import { clamp } from '../../common/clamp.ts';
import { isLayerOpen } from '../core/shell/escape.ts';
import { closeOverlay, openOverlay } from '../core/shell/search.ts';
import { currentView, showView, topbarOccupied } from '../core/shell/views.ts';
import { ensureAudio, sndFocus, sndMove } from '../core/sound/sounds.ts';
import { byId } from '../core/ui/dom.ts';
import { ddIsOpen } from '../core/ui/dropdowns.ts';
import { topWindow } from '../core/ui/windows.ts';
import { refreshFocus } from './focus-marks.ts';
import { launchGame } from './launch/launch.ts';
import { select } from './selection.ts';
import { shownGame, state } from './state.ts';

const appTiles = () => byId('apps-row').querySelectorAll<HTMLElement>('.app-tile');

const backToTop = () => scrollTo({ top: 0, behavior: 'smooth' });

function enterHub() {
  state.focusArea = 'hub';
  sndFocus();
  byId('hub').scrollIntoView({ behavior: 'smooth', block: 'nearest' });
}

function goDown() {
  if (state.focusArea === 'strip') enterHub();
  else if (state.focusArea === 'hub') {
    sndFocus();
    showView('apps');
  }
}

function goUp() {
  if (state.focusArea === 'apps') {
    showView('home');
    enterHub();
  } else if (state.focusArea === 'hub') {
    state.focusArea = 'strip';
    sndFocus();
    backToTop();
  }
}

function goSideways(step: 1 | -1) {
  if (state.focusArea === 'strip') select(state.sel + step);
  if (state.focusArea !== 'apps') return;
  state.appSel = clamp(state.appSel + step, 0, appTiles().length - 1);
  appTiles()[state.appSel]?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  sndMove();
}

function activate() {
  ensureAudio();
  if (state.focusArea === 'apps') appTiles()[state.appSel]?.click();
  else {
    const game = shownGame();
    if (game) launchGame(game);
  }
}

const KEYS = new Map(
  Object.entries({
    ArrowLeft: () => goSideways(-1),
    ArrowRight: () => goSideways(1),
    ArrowDown: goDown,
    ArrowUp: goUp,
    Enter: activate,
  }),
);

/** It shows the keyboard's ring, which a clicked control does not. On the selected cover, Enter means Play. */
const takesEnterItself = (focused: Element | null) =>
  focused?.matches(':is(a[href], button, [role="button"], [role="link"]):not(.gicon.sel, .click-focus *)');

/** Down at Home's news, neither the selected cover nor Play shows what a key would act on. */
function isScrolledPast() {
  const { top, height } = byId('play-btn').getBoundingClientRect();
  return currentView === 'home' && height > 0 && top + height / 2 < topbarOccupied();
}

function onKey(event: KeyboardEvent) {
  const { key, repeat, defaultPrevented } = event;
  const focused = document.activeElement;
  if (topWindow()?.id === 'overlay') {
    // A chip or an app that was reached with Tab is pressed.
    if (key !== 'Enter' || focused instanceof HTMLButtonElement) return;
    event.preventDefault();
    closeOverlay();
    return;
  }
  const isCovered = isLayerOpen() || ddIsOpen();
  if (defaultPrevented || isCovered || focused?.matches('input, select, textarea')) return;
  if (key === '/') {
    event.preventDefault();
    return openOverlay();
  }
  const act = KEYS.get(key);
  if (!act || !['home', 'apps'].includes(currentView)) return;
  if (key === 'Enter' && !repeat && takesEnterItself(focused)) return;
  const isBlind = isScrolledPast();
  if (isBlind && key === 'ArrowDown') return;
  event.preventDefault();
  if (isBlind) return backToTop();
  // A held Enter starts the game once.
  if (key === 'Enter' && repeat) return;
  act();
  // Home's own marks now show what Enter acts on.
  if (focused instanceof HTMLElement) focused.blur();
  refreshFocus();
}

export const startKeys = () => document.addEventListener('keydown', onKey);
