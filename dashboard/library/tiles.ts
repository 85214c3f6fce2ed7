// Keeps a grid of tiles in step with a list of games. A tile whose game looks as before stays,
// so that pictures do not flicker, and scroll position and keyboard focus survive a render.
import { inSlices } from '../core/chunked.ts';
import type { LibraryGame } from '../core/model.ts';
import { lightStars } from '../core/stars.ts';
import { paintLibraryCover } from './cover.ts';
import { buildLibTile, tileText } from './tile.ts';

const textOf = new WeakMap<Element, string>();

function refresh(tile: HTMLElement, game: LibraryGame) {
  paintLibraryCover(tile, game);
  const stars = tile.querySelector('.stars');
  if (stars) lightStars(stars, game.rating);
}

/** The head of the list stands when this returns, the rest follows frame by frame. */
export function arrangeTiles(
  grid: HTMLElement,
  games: readonly LibraryGame[],
  build: (game: LibraryGame, index: number) => HTMLElement = buildLibTile,
) {
  const standing = new Map(
    [...grid.children].map(tile => [(tile as HTMLElement).dataset.gameKey, tile as HTMLElement]),
  );
  const shown = new Set<string | undefined>(games.map(({ key }) => key));
  for (const [key, tile] of standing) if (!shown.has(key)) tile.remove();

  /** Where the next tile belongs: before this one, or last. */
  let place = grid.firstElementChild;
  const tileFor = (game: LibraryGame, index: number) => {
    const old = standing.get(game.key);
    standing.delete(game.key);
    const text = tileText(game);
    if (old && textOf.get(old) === text) {
      refresh(old, game);
      return old;
    }
    const tile = build(game, index);
    textOf.set(tile, text);
    old?.replaceWith(tile);
    if (place === old) place = tile;
    return tile;
  };

  inSlices(grid, games, (game, index) => {
    const tile = tileFor(game, index);
    if (tile === place) place = tile.nextElementSibling;
    else if (tile.parentElement === grid) grid.moveBefore(tile, place);
    else grid.insertBefore(tile, place);
  });
}
