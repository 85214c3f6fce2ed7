// What the Collections view shows, and how its parts are drawn.

import { gamesByKey } from '../../core/stores/library.ts';
import type { GameCollection, LibraryGame } from '../../core/stores/model.ts';

export const state = {
  /** The open collection; "all" shows a card for each. */
  activeCollFilter: 'all',
  /** From the press on a card until its shelf has been drawn. */
  collJustOpened: false,
};

/** Those of its games that are still in the library, in the collection's own order. */
export const presentGames = ({ games }: GameCollection, byKey = gamesByKey()): LibraryGame[] =>
  games.flatMap(key => byKey.get(key) ?? []);

const drawn = new WeakMap<Element, string>();

/** Builds what an element holds anew, but only when what it shows has changed. */
export function draw(place: Element, signature: unknown, build: () => Node[]) {
  const text = JSON.stringify(signature);
  if (drawn.get(place) === text) return;
  drawn.set(place, text);
  place.replaceChildren(...build());
}
