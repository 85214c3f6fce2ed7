// Builds long lists without holding up the page: the head at once, the rest in slices between frames.

const FIRST_CHUNK = 48;
const SLICE_MS = 8;

const latestBuild = new WeakMap<Element, symbol>();

/** Appends one element for each item, in order. A newer build on the same container ends this one. */
export function buildChunked<Item>(
  container: Element,
  items: readonly Item[],
  buildOne: (item: Item, index: number) => Node,
  firstChunk = FIRST_CHUNK,
) {
  const build = Symbol();
  latestBuild.set(container, build);
  let next = 0;

  const appendWhile = (hasTime: () => boolean) => {
    const built: Node[] = [];
    for (; next < items.length && hasTime(); next++) built.push(buildOne(items[next] as Item, next));
    container.append(...built);
  };

  const appendSlice = () => {
    if (latestBuild.get(container) !== build) return;
    const end = performance.now() + SLICE_MS;
    const first = next;
    appendWhile(() => next === first || performance.now() < end);
    if (next < items.length) requestAnimationFrame(appendSlice);
  };

  appendWhile(() => next < firstChunk);
  if (next < items.length) requestAnimationFrame(appendSlice);
}
