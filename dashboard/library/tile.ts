// One game of the Library. A library holds thousands of them, so a tile is an empty box until it comes near
// the window, and little more than a picture until the user turns to it.

import { attachTilt } from '../core/motion/tilt.ts';
import { ensureAudio, sndMove } from '../core/sound/sounds.ts';
import type { GameCollection, LibraryGame } from '../core/stores/model.ts';
import { effHours } from '../core/stores/values.ts';
import type { CoverFrame } from '../core/ui/cover.ts';
import { el } from '../core/ui/dom.ts';
import { justDragged } from '../core/ui/reordering.ts';
import { lightStars } from '../core/ui/stars.ts';
import { library } from './api.ts';
import { paintLibraryCover } from './cover.ts';
import { tileOverlay } from './tile-overlay.ts';

const hoursLabel = (game: LibraryGame) => effHours(game).replace(' hrs', ' hours');

/** Two games with the same text differ in their pictures, stars and pins at most. */
export const tileText = (game: LibraryGame) => [game.title, hoursLabel(game), game.installed, game.appid].join('\n');

const games = new WeakMap<Element, LibraryGame>();

export function buildLibTile(game: LibraryGame): HTMLElement {
  const name = `${[game.title, hoursLabel(game)].filter(Boolean).join(', ')}: view details`;
  const tile = el('div', {
    className: 'lib-tile',
    role: 'button',
    tabIndex: 0,
    hidden: true,
    'data-game-key': game.key,
    'aria-label': name,
  });
  games.set(tile, game);
  return tile;
}

const isFilled = (tile: Element) => tile.childElementCount > 0;

export function fillTile(tile: HTMLElement) {
  const game = games.get(tile);
  tile.hidden = false;
  if (!game || isFilled(tile)) return;
  const hours = hoursLabel(game);
  if (hours) tile.append(el('span', { className: 'hours' }, hours));
  paintLibraryCover(tile, game);
}

export function emptyTile(tile: CoverFrame, isHidden: boolean) {
  if (tile.hidden !== isHidden) tile.hidden = isHidden;
  if (!isFilled(tile)) return;
  tile.replaceChildren();
  tile.__coverUrl = undefined;
  tile.role = 'button';
}

/** For a tile whose game has the same text as before. */
export function refreshTile(tile: HTMLElement, game: LibraryGame) {
  games.set(tile, game);
  if (!isFilled(tile)) return;
  paintLibraryCover(tile, game);
  const stars = tile.querySelector('.stars');
  if (stars) lightStars(stars, game.rating);
}

const tileAt = ({ target }: Event) => (target instanceof Element ? target.closest<HTMLElement>('.lib-tile') : null);

/** Lets the user work with every tile that stands in `place`, now or later. */
export function watchTiles(place: HTMLElement, shelf: () => GameCollection | null = () => null) {
  const wake = (tile: HTMLElement) => {
    const game = games.get(tile);
    if (!game || tile.querySelector('.over')) return;
    fillTile(tile);
    // Screen readers leave out whatever lies inside a button, and now it holds buttons of its own.
    tile.role = 'group';
    tile.append(el('span', { className: 'shine' }), tileOverlay(game, shelf()));
    if (!tile.classList.contains('tilt-host')) attachTilt(tile, tile, undefined, { noTrans: true });
  };

  const open = (tile: HTMLElement) => {
    const game = games.get(tile);
    ensureAudio();
    if (game) library.ask.openDetail(game);
  };

  place.addEventListener('pointerover', event => {
    const tile = tileAt(event);
    if (!tile || tile.contains(event.relatedTarget as Node | null)) return;
    wake(tile);
    sndMove();
  });
  place.addEventListener('focusin', event => {
    const tile = tileAt(event);
    if (tile) wake(tile);
  });
  place.addEventListener('click', event => {
    const tile = tileAt(event);
    const isOnButton = event.target instanceof Element && event.target.closest('button');
    if (tile && !isOnButton && !justDragged()) open(tile);
  });
  place.addEventListener('keydown', event => {
    const tile = tileAt(event);
    if (!tile || event.target !== tile || !['Enter', ' '].includes(event.key)) return;
    event.preventDefault();
    if (!event.repeat) open(tile);
  });
}
