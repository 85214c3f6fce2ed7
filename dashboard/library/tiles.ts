// Keeps a grid of tiles in step with a list of games. A tile whose game looks as before stays,
// so that pictures do not flicker, and scroll position and keyboard focus survive a render.
import { inSlices } from '../core/chunked.ts';
import type { LibraryGame } from '../core/model.ts';
import { buildLibTile, fillTile, refreshTile, tileText } from './tile.ts';
import { columnsOf } from './walking.ts';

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
    else if (index === games.length - 1) fillNear(grid);
  });
  isHead = false;
  sizes.observe(grid);
}

// ---- filling
// The browser can load pictures late by itself, but it looks at each waiting one in every frame:
// with thousands of them that takes longer than all else on the page.

/** Fills the tiles in the window and a window's height around it. */
function fillNear(grid: Element) {
  const { top, height } = grid.getBoundingClientRect();
  if (!height) return;
  const columns = columnsOf(grid);
  const rowHeight = height / Math.ceil(grid.childElementCount / columns);
  const firstRow = Math.max(0, Math.floor((-innerHeight - top) / rowHeight));
  const endRow = Math.ceil((2 * innerHeight - top) / rowHeight);
  for (const tile of [...grid.children].slice(firstRow * columns, Math.max(0, endRow) * columns)) {
    fillTile(tile as HTMLElement);
  }
}

/** A list that grows, a view that opens and another tile size bring other tiles near. */
const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) fillNear(target);
});

export const fillOnScroll = () =>
  addEventListener(
    'scroll',
    () => {
      for (const grid of document.querySelectorAll('.lib-grid')) fillNear(grid);
    },
    { passive: true },
  );
