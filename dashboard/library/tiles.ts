// Keeps a grid of tiles in step with a list of games. A tile whose game looks as before stays,
// so that pictures do not flicker, and scroll position and keyboard focus survive a render.

import type { LibraryGame } from '../core/stores/model.ts';
import { inSlices } from '../core/ui/chunked.ts';
import { zoomOf } from '../core/ui/dom.ts';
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

// ---- filling
// The browser could load pictures late by itself, and leave out what is far away, but it looks at each
// tile in every frame: with thousands of them that takes longer than all else on the page.

/** Fills the tiles in the window and a window's height around it. Those further down take no part in the layout. */
function fillNear(grid: HTMLElement) {
  const tiles = [...grid.children] as HTMLElement[];
  const [first] = tiles;
  if (!first?.offsetHeight) return;
  const columns = columnsOf(grid);
  const gap = Number.parseFloat(getComputedStyle(grid).rowGap);
  const rowHeight = Number.parseFloat(getComputedStyle(first).height) + gap;
  const { top } = grid.getBoundingClientRect();
  // Styles count in the page's pixels, places in the window's; "Large" text makes them differ.
  const shownRowHeight = rowHeight * zoomOf(grid);
  const firstRow = Math.floor((-innerHeight - top) / shownRowHeight);
  const endRow = Math.ceil((2 * innerHeight - top) / shownRowHeight);
  for (const [index, tile] of tiles.slice(0, Math.max(0, endRow) * columns).entries()) {
    tile.hidden = false;
    if (index >= firstRow * columns) fillTile(tile);
  }
  // The page is as long as if they all stood.
  grid.style.minHeight = `${Math.ceil(tiles.length / columns) * rowHeight - gap}px`;
}

/** The first tile changes its size with the window and the chosen tile size, and when its view opens. */
const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) {
    const grid = target.parentElement;
    if (grid?.firstElementChild === target) fillNear(grid);
    else sizes.unobserve(target);
  }
});

/** Fills what is near as soon as the browser has laid out the grid. */
function lookAgain(grid: HTMLElement) {
  const first = grid.firstElementChild;
  if (!first) {
    grid.style.minHeight = '';
    return;
  }
  sizes.unobserve(first);
  sizes.observe(first);
}

/** A window that grows in height alone changes no tile's size, and still shows more rows. */
export function fillOnScroll() {
  const fillAll = () => {
    for (const grid of document.querySelectorAll<HTMLElement>('.lib-grid')) fillNear(grid);
  };
  for (const event of ['scroll', 'resize']) addEventListener(event, fillAll, { passive: true });
}
