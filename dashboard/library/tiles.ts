// Keeps a grid of tiles in step with a list of games. A tile whose game looks as before stays,
// so that pictures do not flicker, and scroll position and keyboard focus survive a render.

import type { LibraryGame } from '../core/stores/model.ts';
import { inSlices } from '../core/ui/chunked.ts';
import { lookAgain } from './near-tiles.ts';
import { buildLibTile, fillTile, refreshTile, tileText } from './tile.ts';

const textOf = new WeakMap<Element, string>();

/** The head of the list stands when this returns, the rest follows frame by frame. */
export function arrangeTiles(
  grid: HTMLElement,
  games: readonly LibraryGame[],
  build: (game: LibraryGame, index: number) => HTMLElement = buildLibTile,
) {
  const tiles = [...grid.children] as HTMLElement[];
  const standing = new Map(tiles.map(tile => [tile.dataset.gameKey, tile]));
  const shown = new Set<string | undefined>(games.map(({ key }) => key));
  for (const [key, tile] of standing) if (!shown.has(key)) tile.remove();

  /** Where the next tile belongs: before this one, or last. */
  let place = grid.firstElementChild;
  const tileFor = (game: LibraryGame, index: number) => {
    const old = standing.get(game.key);
    standing.delete(game.key);
    const text = tileText(game);
    if (old && textOf.get(old) === text) {
      refreshTile(old, game);
      return old;
    }
    const tile = build(game, index);
    textOf.set(tile, text);
    if (old && !old.hidden) fillTile(tile);
    old?.replaceWith(tile);
    if (place === old) place = tile;
    return tile;
  };

  let isHead = true;
  inSlices(grid, games, (game, index) => {
    const tile = tileFor(game, index);
    if (tile === place) place = tile.nextElementSibling;
    else if (tile.parentElement === grid) grid.moveBefore(tile, place);
    else grid.insertBefore(tile, place);
    if (isHead) fillTile(tile);
    else if (index === games.length - 1) lookAgain(grid);
  });
  isHead = false;
  lookAgain(grid);
}
