// The arrow keys go from tile to tile, in rows and columns as they stand on the screen.

export const columnsOf = (grid: Element) => getComputedStyle(grid).gridTemplateColumns.split(' ').length;

/** `items` selects what the keys go through; each kind stands in a grid of its own. */
export function letWalk(place: HTMLElement, items: string) {
  place.addEventListener('keydown', event => {
    // Also from a button on the item, such as the one that has just pinned it.
    const from = (event.target as HTMLElement).closest<HTMLElement>(`${items}, input, [role="menu"]`);
    const grid = from?.parentElement;
    if (!grid || !from.matches(items) || event.ctrlKey || event.altKey || event.shiftKey) return;
    const columns = columnsOf(grid);
    const step = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }[event.key];
    if (!step) return;
    event.preventDefault();
    const all = [...grid.children] as HTMLElement[];
    const to = all.indexOf(from) + step;
    // Below the last full row lies its last tile.
    const isOnLastRow = Math.floor((all.length - 1) / columns) === Math.floor(all.indexOf(from) / columns);
    const next = all[to] ?? (event.key === 'ArrowDown' && !isOnLastRow ? all.at(-1) : undefined);
    next?.focus();
  });
}
