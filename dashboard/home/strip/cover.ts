// A cover on the strip: the game's picture, or its name on a gradient while there is none.
import { art } from '../../art/api.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { type CoverFrame, paintCover } from '../../core/ui/cover.ts';
import { el } from '../../core/ui/dom.ts';

const gradientTile = (game: LibraryGame) =>
  el(
    'span',
    { className: `tile-art ${game.grad || 'grad-epic'}` },
    el('small', { 'data-ornament': game.kicker ?? '' }),
    el('b', {}, game.title),
  );

export const fillFrame = (frame: CoverFrame, game: LibraryGame) =>
  paintCover(frame, game, art.ask.homeIconCandidates(game), gradientTile);
