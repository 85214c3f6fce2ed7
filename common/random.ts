// Chance, for what only has to look random.

export const between = (least: number, most: number) => least + (most - least) * Math.random();

/** Undefined for an empty list. */
export const anyOf = <Item>(items: readonly Item[]): Item | undefined => items[Math.floor(between(0, items.length))];
