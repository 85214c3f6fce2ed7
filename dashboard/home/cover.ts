// A cover on the strip: the game's picture, or its name on a gradient while there is none.
import { art } from '../art/api.ts';
import { el } from '../core/dom.ts';
import type { LibraryGame } from '../core/model.ts';

export interface CoverFrame extends HTMLElement {
  /** The address that the frame was filled for; "" for none. */
  __iconHead?: string;
}

export const gradientTile = (game: LibraryGame) =>
  el(
    'span',
    { className: `tile-art ${game.grad || 'grad-epic'}` },
    el('small', {}, game.kicker ?? ''),
    el('b', {}, game.title),
  );

/** Walks through the addresses until one can be shown. */
function coverImage(game: LibraryGame, first: string, others: string[]) {
  const image = el('img', { alt: '', loading: 'lazy', decoding: 'async' });
  // The frame is what the user drags, not its picture.
  image.draggable = false;
  image.src = first;
  image.addEventListener('error', () => {
    const [next, ...rest] = others;
    if (next) return image.replaceWith(coverImage(game, next, rest));
    image.replaceWith(gradientTile(game));
    art.ask.noteArtSuspect(game, 'grid', first);
  });
  return image;
}

/** Leaves a frame alone that already shows the game's current picture. */
export function fillFrame(frame: CoverFrame, game: LibraryGame) {
  const [first = '', ...others] = art.ask.homeIconCandidates(game) ?? [];
  if (frame.__iconHead === first) return;
  frame.__iconHead = first;
  frame.replaceChildren(first ? coverImage(game, first, others) : gradientTile(game));
}
