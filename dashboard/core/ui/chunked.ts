// Works through long lists without holding up the page: the head at once, the rest in slices between frames.

const FIRST_CHUNK = 48;
const SLICE_MS = 8;

const latestRun = new WeakMap<object, symbol>();

/** Hands over each item, in order. A newer run for the same owner ends this one. */
export function inSlices<Item>(
  owner: object,
  items: readonly Item[],
  handle: (item: Item, index: number) => void,
  firstChunk = FIRST_CHUNK,
) {
  const run = Symbol();
  latestRun.set(owner, run);
  let next = 0;

  const handleWhile = (hasTime: () => boolean) => {
    for (; next < items.length && hasTime(); next++) handle(items[next] as Item, next);
  };

  const handleSlice = () => {
    if (latestRun.get(owner) !== run) return;
    const end = performance.now() + SLICE_MS;
    const first = next;
    handleWhile(() => next === first || performance.now() < end);
    if (next < items.length) requestAnimationFrame(handleSlice);
  };

  handleWhile(() => next < firstChunk);
  if (next < items.length) requestAnimationFrame(handleSlice);
}

/** Appends one element for each item. */
export const buildChunked = <Item>(
  container: Element,
  items: readonly Item[],
  buildOne: (item: Item, index: number) => Node,
  firstChunk?: number,
) => inSlices(container, items, (item, index) => container.append(buildOne(item, index)), firstChunk);
