// A cover on a tile or a card: the game's picture, or its name in gold while there is none.
import { initialOf } from '../../common/words.ts';
import { art } from '../art/api.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { type CoverFrame, paintCover } from '../core/ui/cover.ts';
import { el } from '../core/ui/dom.ts';

const libGradientEl = (game: LibraryGame) =>
  el(
    'span',
    { className: 'tile-art gold-art' },
    el('i', { 'aria-hidden': 'true', 'data-ornament': initialOf(game.title, '?') }),
    el('small', { 'aria-hidden': 'true', 'data-ornament': game.kicker ?? '' }),
    el('b', {}, game.title),
    // Parts the name from the hours that follow it.
    ' ',
  );

export const paintLibraryCover = (frame: CoverFrame, game: LibraryGame) =>
  paintCover(frame, game, art.ask.iconCandidates(game), libGradientEl);
