// The one order of games in the Library grid and on every shelf.
import { firstSeenFor } from './library.ts';
import type { CollectionSort, LibraryGame } from './model.ts';
import { effHours, hoursNumber } from './values.ts';

export type LibrarySort = CollectionSort | 'newest';

const hoursNum = (game: LibraryGame) => hoursNumber(effHours(game));

const titles = new Intl.Collator();

/** A sorted copy; games that compare equal keep their order. */
export function sortLibList(games: readonly LibraryGame[], mode: LibrarySort): LibraryGame[] {
  if (mode === 'custom') return [...games];

  const byTitle = (a: LibraryGame, b: LibraryGame) => titles.compare(a.title, b.title);
  if (mode === 'name') return games.toSorted(byTitle);
  if (mode === 'newest') return games.toSorted((a, b) => firstSeenFor(b) - firstSeenFor(a) || byTitle(a, b));

  const hoursOf = new Map(games.map(game => [game, hoursNum(game)]));
  const byHours = (a: LibraryGame, b: LibraryGame) => (hoursOf.get(b) ?? 0) - (hoursOf.get(a) ?? 0);
  if (mode === 'rating') return games.toSorted((a, b) => b.rating - a.rating || byHours(a, b));
  const direction = mode === 'hours-asc' ? -1 : 1;
  return games.toSorted((a, b) => direction * byHours(a, b) || byTitle(a, b));
}
