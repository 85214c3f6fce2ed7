// Works through a list a few items at a time.

/** In list order. One failure rejects at once; the other workers go on. */
export async function runPool<Item>(items: readonly Item[], limit: number, work: (item: Item) => Promise<void>) {
  let next = 0;
  async function worker() {
    while (next < items.length) await work(items[next++] as Item);
  }
  await Promise.all(Array.from({ length: Math.min(limit, items.length) }, worker));
}
