// The collections that hold the detail window's game, and the way into others.

import { on } from '../../core/events.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import {
  addToCollection,
  collectionById,
  collections,
  collectionsForGame,
  removeFromCollection,
} from '../../core/stores/collections.ts';
import type { GameCollection, LibraryGame } from '../../core/stores/model.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { icon } from '../../core/ui/icons.ts';
import { toast } from '../../core/ui/toast.ts';
import { detail, withDetailGame } from './game.ts';

const select = () => byId<HTMLSelectElement>('dt-coll-select');

/**
 * Takes the game out and says so only when the store reports success. The chips are not touched
 * here: redrawing them is left to the collectionsChanged listener in startDetailCollections.
 */
function remove(game: LibraryGame, collection: GameCollection) {
  ensureAudio();
  if (!removeFromCollection(collection, game)) return;
  toast(`${game.title} removed from ${collection.name}.`);
}

function chipOf(game: LibraryGame, collection: GameCollection) {
  const label = `Remove ${game.title} from ${collection.name}`;
  // The button shows nothing but an icon, so its label has to name both the game and the
  // collection.
  const button = el(
    'button',
    { 'aria-label': label, 'data-deletes': '', onclick: () => remove(game, collection) },
    icon('close'),
  );
  return el('span', { className: 'coll-chip glass' }, collection.name, button);
}

/**
 * Rebuilds chips and choices from the store each time, so it can be called as often as needed.
 */
export function syncDetailCollections(game: LibraryGame) {
  const holding = collectionsForGame(game);
  byId('dt-coll-chips').replaceChildren(...holding.map(collection => chipOf(game, collection)));

  // Compared by identity, so collectionsForGame has to return the very objects that collections
  // holds. With A and B, and the game in A, only B is left to choose.
  const others = collections.filter(collection => !holding.includes(collection));
  // The empty value leads to no collection, which is how add notices that nothing was chosen.
  const first = new Option(others.length ? 'Choose a collection…' : 'Already in every collection', '');
  select().replaceChildren(first, ...others.map(({ id, name }) => new Option(name, id)));

  const hasCollections = collections.length > 0;
  byId('dt-coll-hint').classList.toggle('hidden', hasCollections);
  select().classList.toggle('hidden', !hasCollections);
  const add = byId<HTMLButtonElement>('dt-coll-add');
  add.classList.toggle('hidden', !hasCollections);
  // With the game in every collection only the first option is left, so there is nothing to add.
  add.disabled = others.length === 0;
}

/**
 * Each refusal ends with its own message, except when the store itself declines: then neither
 * sound nor success message follows.
 */
function add(game: LibraryGame) {
  const collection = collectionById(select().value);
  if (!collection) return toast('Choose a collection first.');
  if (collection.games.includes(game.key)) return toast(`${game.title} is already in ${collection.name}.`);
  if (!addToCollection(collection, game)) return;
  sndFocus();
  toast(`${game.title} added to ${collection.name}.`);
}

export function startDetailCollections() {
  byId('dt-coll-add').addEventListener('click', withDetailGame(add));
  // The game is read when the event comes, not at the start; while the window is closed there is
  // none and nothing is drawn.
  on('collectionsChanged', () => detail.game && syncDetailCollections(detail.game));
}
