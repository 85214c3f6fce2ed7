// What a tile offers under the pointer: the game's name, its rating, and buttons.

import { ensureAudio, sndFocus } from '../core/sound/sounds.ts';
import { removeFromCollection } from '../core/stores/collections.ts';
import type { GameCollection, LibraryGame } from '../core/stores/model.ts';
import { el } from '../core/ui/dom.ts';
import { setRating, togglePinned } from '../core/ui/game-actions.ts';
import { icon } from '../core/ui/icons.ts';
import { lightStars, starButtons } from '../core/ui/stars.ts';
import { toast } from '../core/ui/toast.ts';
import { home } from '../home/api.ts';
import { shop } from '../shop/api.ts';
import { paintPinControl } from './pinning.ts';

/**
 * Builds the row of rating stars. After a press the row is lit from `game.rating` and not from the
 * pressed value, so it shows what the game holds once setRating is done. refreshTile in tile.ts
 * finds the row by its `stars` class.
 */
function stars(game: LibraryGame) {
  const row = el('span', { className: 'stars', role: 'group', 'aria-label': `Rate ${game.title}` });
  const rate = (value: number) => {
    ensureAudio();
    setRating(game, value);
    lightStars(row, game.rating);
  };
  row.append(...starButtons(rate));
  lightStars(row, game.rating);
  return row;
}

/** A press counts for the button alone, not for the tile below it. */
function button(look: string, name: string, act: () => void, ...content: (Node | string)[]) {
  // The click still bubbles up to the tile. The listener in tile.ts ignores clicks that land
  // inside a button element, so this has to remain a real button.
  const onclick = () => {
    ensureAudio();
    act();
  };
  return el('button', { className: `lib-act glass ${look}`, 'aria-label': name, onclick }, ...content);
}

/**
 * The label starts empty because paintPinControl writes it. A `look` without `icon-btn` gets its
 * text from there too, which replaces any content, so an icon needs `icon-btn` in its look.
 */
function pinButton(game: LibraryGame, look: string, ...content: Node[]) {
  const control = button(look, '', () => togglePinned(game), ...content);
  // Has to be set before painting, which reads the key from here. refreshPinStates later finds the
  // control by the same attribute.
  control.dataset.pinKey = game.key;
  paintPinControl(control);
  return control;
}

const textButtons = (game: LibraryGame) => [
  pinButton(game, 'pill'),
  game.installed && button('gold-btn pill', `Play ${game.title}`, () => home.ask.launchGame(game), '▶ Play'),
];

function removeFrom(shelf: GameCollection, game: LibraryGame) {
  // The sound and the message come only when removeFromCollection reports success.
  if (!removeFromCollection(shelf, game)) return;
  sndFocus();
  toast(`${game.title} removed from ${shelf.name}.`);
}

/** A shelf offers more on smaller tiles, so its buttons are icons with a tooltip. */
function iconButtons(game: LibraryGame, shelf: GameCollection) {
  // As a constant of its own, `appid` stays narrowed to a number inside the click handler after
  // the null check below.
  const { appid, title } = game;
  // `tip` is the short text of the tooltip; `name` is the label for screen readers and includes
  // the game's title.
  const iconButton = (shape: string, tip: string, name: string, act: () => void, look = '') => {
    const control = button(`round-btn icon-btn ${look}`, name, act, icon(shape));
    control.dataset.tip = tip;
    return control;
  };
  return [
    pinButton(game, 'round-btn icon-btn', icon('pin')),
    iconButton('remove', 'Remove from collection', `Remove ${title} from this collection`, () =>
      removeFrom(shelf, game),
    ),
    game.installed && iconButton('play', 'Play', `Play ${title}`, () => home.ask.launchGame(game), 'gold-btn'),
    appid !== null &&
      iconButton('community', 'Community', `Open Steam Community hub for ${title}`, () =>
        shop.ask.openCommunity(appid),
      ),
  ];
}

/**
 * The `over` class tells `wake` in tile.ts that a tile already has its overlay, so a second one is
 * not added. With a shelf the buttons are icons and include removal from it; with null they are
 * text.
 */
export const tileOverlay = (game: LibraryGame, shelf: GameCollection | null) =>
  el(
    'span',
    { className: 'over' },
    el('b', {}, game.title),
    !game.installed && el('small', {}, 'Not installed'),
    stars(game),
    el('span', { className: 'acts' }, ...(shelf ? iconButtons(game, shelf) : textButtons(game))),
  );
