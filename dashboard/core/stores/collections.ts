// The user's named collections, the shelves of the Library.
import { announce } from '../events.ts';
import { keptOr } from './kept.ts';
import type { CollectionSort, GameCollection, LibraryGame } from './model.ts';
import { moveWithin } from './move-within.ts';
import { isText, type Shape, takeList } from './shapes.ts';
import { readJson, writeJson } from './storage.ts';

const COLL_KEY = 'zolvarin-collections-v1';

const COLL_SORTS: CollectionSort[] = ['hours-desc', 'hours-asc', 'name', 'rating', 'custom'];

/** In shelf order. The list stays the same object; changed through the functions below only. */
export const collections: GameCollection[] = [];

export const saveCollections = () => writeJson(COLL_KEY, collections);

/** Runs a change that answers whether it did anything. False also when it could not be stored: then all is as before. */
function saved(change: () => unknown): boolean {
  const before = collections.map(record => ({ record, fields: structuredClone(record) }));
  if (!change()) return false;
  const undo = () =>
    collections.splice(0, collections.length, ...before.map(({ record, fields }) => Object.assign(record, fields)));
  const isKept = keptOr(saveCollections(), undo);
  announce('collectionsChanged');
  return isKept;
}

export const collectionById = (id: string) => collections.findLast(collection => collection.id === id) ?? null;

export const collectionsForGame = (game: LibraryGame) =>
  collections.filter(collection => collection.games.includes(game.key));

/** The new collection, "dup" when its name is taken, null for a blank name, "unsaved" when storage is full. */
export function createCollection(typedName: string): GameCollection | 'dup' | 'unsaved' | null {
  const name = typedName.trim();
  if (!name) return null;
  if (collections.some(collection => collection.name.toLowerCase() === name.toLowerCase())) return 'dup';

  const id = `coll-${Date.now().toString(36)}${Math.floor(Math.random() * 1296).toString(36)}`;
  const collection: GameCollection = { id, name, games: [], sort: 'hours-desc' };
  return saved(() => collections.push(collection)) ? collection : 'unsaved';
}

// Each of the operations below answers whether it changed anything that is now stored.

export const changeCollection = (collection: GameCollection, fields: Partial<Omit<GameCollection, 'id'>>): boolean =>
  saved(() => Object.assign(collection, fields));

export function addToCollection(collection: GameCollection | null, game: LibraryGame | null): boolean {
  if (!collection || !game || collection.games.includes(game.key)) return false;
  return saved(() => collection.games.push(game.key));
}

export function removeFromCollection(collection: GameCollection | null, game: LibraryGame | null): boolean {
  const at = collection && game ? collection.games.indexOf(game.key) : -1;
  return at >= 0 && saved(() => collection?.games.splice(at, 1));
}

export function deleteCollection(collection: GameCollection): boolean {
  const at = collections.indexOf(collection);
  return at >= 0 && saved(() => collections.splice(at, 1));
}

/** `index` counts in the list without the collection; past an end means the end. */
export const moveCollectionTo = (collection: GameCollection, index: number): boolean =>
  saved(() => moveWithin(collections, collections.indexOf(collection), index));

export const moveCollection = (collection: GameCollection, direction: -1 | 1): boolean =>
  moveCollectionTo(collection, collections.indexOf(collection) + direction);

const COLLECTION: Shape<GameCollection> = {
  id: isText,
  name: isText,
  games: Array.isArray,
  sort: value => COLL_SORTS.includes(value as CollectionSort),
};

export function restoreCollections() {
  for (const stored of takeList(readJson(COLL_KEY, Array.isArray), COLLECTION, ['id', 'name'])) {
    const games = (stored.games ?? []).filter(isText);
    collections.push({ ...stored, games, sort: stored.sort ?? 'hours-desc' });
  }
}
