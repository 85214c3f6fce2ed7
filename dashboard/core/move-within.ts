/**
 * Moves one element of a list and answers whether anything moved.
 * `index` counts in the list without that element and is held within it.
 */
export function moveWithin<Item>(list: Item[], from: number, index: number): boolean {
  const to = Math.max(0, Math.min(index, list.length - 1));
  if (from < 0 || to === from) return false;
  list.splice(to, 0, ...list.splice(from, 1));
  return true;
}
