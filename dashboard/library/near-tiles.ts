// Only the tiles near the window are filled. The browser could load pictures late by itself, and leave out what is
// far away, but it looks at each tile in every frame: with thousands of them that takes longer than all else on the page.

import { zoomOf } from '../core/ui/dom.ts';
import { emptyTile, fillTile } from './tile.ts';
import { columnsOf } from './walking.ts';

/** The tiles from `start` to before `end` lie in the window or a window's height around it. */
interface Near {
  start: number;
  end: number;
  gridHeight: number;
}

function measure(grid: HTMLElement): Near | null {
  const first = grid.firstElementChild as HTMLElement | null;
  if (!first?.offsetHeight) return null;
  const columns = columnsOf(grid);
  const gap = Number.parseFloat(getComputedStyle(grid).rowGap);
  const rowHeight = Number.parseFloat(getComputedStyle(first).height) + gap;
  const { top } = grid.getBoundingClientRect();
  // Styles count in the page's pixels, places in the window's; "Large" text makes them differ.
  const shownRowHeight = rowHeight * zoomOf(grid);
  return {
    start: Math.floor((-innerHeight - top) / shownRowHeight) * columns,
    end: Math.max(1, Math.ceil((2 * innerHeight - top) / shownRowHeight)) * columns,
    gridHeight: Math.ceil(grid.childElementCount / columns) * rowHeight - gap,
  };
}

const lastNear = new WeakMap<Element, Near>();

/** Tiles above are empty boxes, those below take no part in the layout. The one with the focus stays as it is. */
function fill(grid: HTMLElement, near: Near) {
  lastNear.set(grid, near);
  const tiles = [...grid.children] as HTMLElement[];
  const focused = tiles.indexOf(document.activeElement?.closest('.lib-tile') as HTMLElement);
  // The keys go on from the focus, wherever the page is scrolled to.
  const laidOut = Math.max(near.end, focused + 1 + columnsOf(grid));
  for (const [index, tile] of tiles.entries()) {
    if (index >= near.start && index < near.end) fillTile(tile);
    else if (index !== focused) emptyTile(tile, index >= laidOut);
  }
  // The page is as long as if they all stood.
  grid.style.minHeight = `${near.gridHeight}px`;
}

/** The first tile changes its size with the window and the chosen tile size, and when its view opens. */
const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) {
    const grid = target.parentElement;
    if (grid?.firstElementChild !== target) sizes.unobserve(target);
    else {
      const near = measure(grid);
      if (near) fill(grid, near);
    }
  }
});

/** Fills what is near as soon as the browser has laid out the grid. */
export function lookAgain(grid: HTMLElement) {
  const first = grid.firstElementChild;
  if (!first) {
    grid.style.minHeight = '';
    return;
  }
  sizes.unobserve(first);
  sizes.observe(first);
}

const grids = document.getElementsByClassName('lib-grid') as HTMLCollectionOf<HTMLElement>;

function followWindow() {
  for (const grid of grids) {
    const [near, last] = [measure(grid), lastNear.get(grid)];
    if (near && (near.start !== last?.start || near.end !== last.end)) fill(grid, near);
  }
}

/** A window that grows in height alone changes no tile's size, and still shows more rows. */
export function fillOnScroll() {
  for (const event of ['scroll', 'resize']) addEventListener(event, followWindow, { passive: true });
}
