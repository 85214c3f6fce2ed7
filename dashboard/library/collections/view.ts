// The Collections view: a card for each collection, or the shelf of the open one.

import { on } from '../../core/events.ts';
import { byId } from '../../core/ui/dom.ts';
import { letReorder } from '../../core/ui/reordering.ts';
import { news } from '../../news/api.ts';
import { watchTiles } from '../tile.ts';
import { letWalk } from '../walking.ts';
import { moveBeside, renderCollGroups } from './cards.ts';
import { renderChips } from './chips.ts';
import { startNewCollection } from './create.ts';
import { closeShelfMenu, openCollection, placeGame, renderShelf } from './shelf.ts';
import { state } from './state.ts';

const area = () => byId('lib-shelves');

/**
 * Redraws the area from state alone. When openCollection gives nothing, the filter goes back to
 * "all", so an id that leads nowhere does not stay behind and the cards are drawn instead.
 */
export function renderShelves() {
  const collection = openCollection();
  if (collection) renderShelf(area(), collection);
  else {
    state.activeCollFilter = 'all';
    renderCollGroups(area());
  }
  // Cleared after the drawing, so that whatever is drawn above can still tell a fresh opening from
  // a mere redraw.
  state.collJustOpened = false;
}

export function renderCollections() {
  renderChips();
  renderShelves();
  news.ask.updateBackTop();
}

/** Home's keys work behind this view; a control that has the focus here comes first. */
function keepKeys(event: KeyboardEvent) {
  // The listener sits on the view and runs as the event bubbles, so a focused card or tile has had
  // the key before it is stopped here.
  if (event.key === 'Enter' || event.key.startsWith('Arrow')) event.stopPropagation();
}

export function startCollections() {
  startNewCollection();
  // The area holds either cards or tiles; the two selectors keep their reorderings apart.
  letReorder(area(), { items: '.coll-group', keyOf: card => card.dataset.coll, move: moveBeside });
  letReorder(area(), { items: '.lib-tile', keyOf: tile => tile.dataset.gameKey, move: placeGame });
  letWalk(area(), '.coll-group, .lib-tile');
  watchTiles(area(), openCollection);
  byId('view-collections').addEventListener('keydown', keepKeys);
  on('viewChanged', closeShelfMenu);
}
