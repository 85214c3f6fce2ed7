// Takes a game that the user added out of the library again. Its rating and its place in collections stay.
import { announce, inBatch } from '../events.ts';
import { keptOr } from './kept.ts';
import { customGames, GAMES, saveCustomGames } from './library.ts';
import type { LibraryGame } from './model.ts';
import { overrides, saveOv } from './overrides.ts';
import { setPinned } from './pins.ts';

function removeFrom<Item>(list: Item[], isIt: (item: Item) => boolean) {
  list.splice(0, list.length, ...list.filter(item => !isIt(item)));
}

/** Answers whether it is gone: a library that could not be stored without it would bring it back at the next start. */
export function removeCustomGame(game: LibraryGame): boolean {
  const before = [...customGames];
  removeFrom(customGames, ({ id }) => `custom-${id}` === game.key);
  if (!keptOr(saveCustomGames(), () => customGames.splice(0, customGames.length, ...before))) return false;
  inBatch(() => {
    removeFrom(GAMES, ({ key }) => key === game.key);
    setPinned(game, false);
    delete overrides[game.key];
    saveOv();
    announce('libraryChanged');
  });
  return true;
}
