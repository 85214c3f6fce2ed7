// Lists: without repeats, and in pieces.

/** Each text once, without the empty ones; order stays. */
export const distinct = (texts: readonly (string | undefined)[]) => [...new Set(texts.flatMap(text => text || []))];

/** The first item of each key; order stays. */
export function uniqueBy<Item, Key>(items: Iterable<Item>, keyOf: (item: Item) => Key): Item[] {
  const firsts = new Map<Key, Item>();
  for (const item of items) {
    const key = keyOf(item);
    if (!firsts.has(key)) firsts.set(key, item);
  }
  return [...firsts.values()];
}

export function chunksOf<Item>(items: readonly Item[], size: number): Item[][] {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, at) => items.slice(at * size, (at + 1) * size));
}
