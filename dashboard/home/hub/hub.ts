// The hub panel: the selected game's name, its Play button, what is known about it.
// It is asked to repaint all the time and touches the page only when something it shows has changed.
import { art } from '../../art/api.ts';
import { enter } from '../../core/motion/entrance.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { isPinned } from '../../core/stores/pins.ts';
import { effHours, effPlatform, fmtHours, platformName } from '../../core/stores/values.ts';
import { byId } from '../../core/ui/dom.ts';
import { lightStars, starButtons } from '../../core/ui/stars.ts';
import { library } from '../../library/api.ts';
import { platformSub } from '../launch/target.ts';
import { syncPlayState } from '../running/games.ts';
import { gameRunningEntry } from '../running/running.ts';
import { state } from '../state.ts';
import { renderGameEvents } from './live-events.ts';
import { renderWikiButton, wikiManualUrl } from './wiki.ts';

/** What the panel shows now. */
let hubPaintSig: string | null = null;

const logoAddress = (game: LibraryGame) => art.ask.homeLogoSrc(game) ?? '';

function hubSignature(game: LibraryGame) {
  const flag = (letter: string, isOn: unknown) => (isOn ? letter : '-');
  return [
    game.key,
    game.title,
    logoAddress(game),
    fmtHours(effHours(game)),
    platformName(effPlatform(game)),
    platformSub(game),
    flag('a', game.appid),
    flag('i', game.installed),
    flag('r', gameRunningEntry(game)),
    flag('p', isPinned(game)),
    game.rating,
    wikiManualUrl(game),
  ].join('|');
}

// ---- entrances

const NAME_ENTRANCE = { risePx: 14, ms: 550 };

function enterCards() {
  for (const [index, card] of [...byId('cards').children].entries()) {
    enter(card, { risePx: 22, ms: 600, delayMs: index * 70 });
  }
}

// ---- the name: the game's logo, or its title while there is none

function showName(as: 'logo' | 'title') {
  byId('hub-logo').classList.toggle('hidden', as === 'title');
  byId('hub-title').classList.toggle('hidden', as === 'logo');
}

/** A longer title takes smaller letters, so that it keeps its two lines. */
const LONG_TITLE = 26;

function paintName(game: LibraryGame) {
  byId('hub-title').textContent = game.title;
  byId('hub-title').classList.toggle('long', game.title.length > LONG_TITLE);
  const logo = byId<HTMLImageElement>('hub-logo');
  const url = logoAddress(game);
  const isCurrent = () => logo.getAttribute('src') === url;

  const reveal = () => {
    if (!isCurrent() || state.hubGame !== game) return;
    logo.alt = game.title;
    showName('logo');
    enter(logo, NAME_ENTRANCE);
  };
  logo.onload = reveal;
  logo.onerror = () => {
    if (!isCurrent()) return;
    showName('title');
    art.ask.noteArtSuspect(game, 'logo', url);
  };

  // The logo of the game before is never seen beside this one's name.
  if (!isCurrent()) {
    showName('title');
    if (url) logo.src = url;
    else logo.removeAttribute('src');
  }
  if (url && logo.complete && logo.naturalWidth > 0) reveal();
  enter(byId('hub-title'), NAME_ENTRANCE);
}

const preloadedLogos = new Set<string>();

function preloadAdjacentLogos() {
  for (const game of [state.visible[state.sel - 1], state.visible[state.sel + 1]]) {
    const url = game && logoAddress(game);
    if (!url || preloadedLogos.has(url)) continue;
    preloadedLogos.add(url);
    new Image().src = url;
  }
}

// ---- controls and cards

/** A button that stays pressed; its name says what it shows. */
function paintToggle(id: string, isOn: boolean, name: string) {
  const button = byId(id);
  button.classList.toggle('on', isOn);
  button.setAttribute('aria-pressed', String(isOn));
  button.setAttribute('aria-label', name);
  button.title = name;
}

export function syncPinBtn(game: LibraryGame) {
  const isOn = isPinned(game);
  paintToggle('btn-pin', isOn, isOn ? 'Pinned to Home. Click to unpin' : 'Pin to Home');
}

export const renderHubStars = (game: LibraryGame) => lightStars(byId('hub-stars'), game.rating);

/** Runs once, at start. */
export const buildHubStars = (rate: (stars: number) => void) => byId('hub-stars').append(...starButtons(rate));

function paintCards(game: LibraryGame) {
  byId('card-hours').textContent = fmtHours(effHours(game));
  byId('card-platform').textContent = platformName(effPlatform(game));
  byId('card-platform-sub').textContent = platformSub(game);
  byId('hub-community').classList.toggle('hidden', !game.appid);
}

export function refreshHub(game: LibraryGame | null) {
  if (!game) return;
  const signature = hubSignature(game);
  if (signature === hubPaintSig) return;
  hubPaintSig = signature;

  paintName(game);
  preloadAdjacentLogos();
  syncPlayState();
  paintCards(game);
  paintToggle('inst-toggle', game.installed, game.installed ? 'Installed' : 'Not installed');
  syncPinBtn(game);
  renderHubStars(game);
  library.ask.loadHubAchievements(game);
  void renderGameEvents(game);
  renderWikiButton(game);
  enterCards();
}
