// The row of chips over the Collections view, one for each collection, and the line that counts them.

import { counted } from '../../../common/words.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import { collectionById, collections } from '../../core/stores/collections.ts';
import { gamesByKey } from '../../core/stores/library.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { library } from '../api.ts';
import { draw, presentGames, state } from './state.ts';

function choose(id: string) {
  ensureAudio();
  state.activeCollFilter = id;
  library.ask.renderCollections();
}

const chip = (id: string, name: string) =>
  el('button', { className: 'coll-chip pill glass', 'data-coll': id, onclick: () => choose(id) }, name);

/**
 * A game that lies in two collections counts twice, since the sizes of the collections are added
 * up. Games that a collection names but the library lacks are not counted.
 */
function countLine() {
  if (collections.length === 0) {
    return 'Group your games into shelves — cozy games, backlog, favorites, whatever fits.';
  }
  const byKey = gamesByKey();
  const filed = collections.reduce((sum, collection) => sum + presentGames(collection, byKey).length, 0);
  return `${counted(collections.length, 'collection')} · ${counted(filed, 'game')} filed`;
}

export function renderChips() {
  // A deleted collection may still be the chosen one. Falling back to "all" has to come before the
  // chips are marked, or none of them would be on.
  if (!collectionById(state.activeCollFilter)) state.activeCollFilter = 'all';
  const chips: [string, string][] = [
    ['all', 'All collections'],
    ...collections.map(({ id, name }): [string, string] => [id, name]),
  ];
  const row = byId('coll-chips');
  draw(row, chips, () => chips.map(([id, name]) => chip(id, name)));
  // The choice is not among the facts given to `draw`, so it is marked here after each render, on
  // new chips and on those that stayed.
  for (const element of row.querySelectorAll<HTMLElement>('.coll-chip')) {
    const isOn = element.dataset.coll === state.activeCollFilter;
    element.classList.toggle('on', isOn);
    element.setAttribute('aria-pressed', String(isOn));
  }
  byId('coll-count').textContent = countLine();
  byId('coll-empty').classList.toggle('hidden', collections.length > 0);
}
