/** The first item of each key; order stays. */
export function uniqueBy<Item, Key>(items: Iterable<Item>, keyOf: (item: Item) => Key): Item[] {
  const firsts = new Map<Key, Item>();
  for (const item of items) {
    const key = keyOf(item);
    if (!firsts.has(key)) firsts.set(key, item);
  }
  return [...firsts.values()];
}
