import { clamp } from '../../../common/clamp.ts';

/**
 * Moves one element of a list and answers whether anything moved.
 * `index` counts in the list without that element and is held within it.
 */
export function moveWithin<Item>(list: Item[], from: number, index: number): boolean {
  const to = clamp(index, 0, list.length - 1);
  if (from < 0 || to === from) return false;
  list.splice(to, 0, ...list.splice(from, 1));
  return true;
}
