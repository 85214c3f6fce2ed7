// Store facts for lists of any length.
import { chunksOf } from '../../../common/lists.ts';
import { runPool } from '../../pool.ts';
import type { WebApi } from '../web-api.ts';
import { APPDETAILS_CHUNK, type Appdetails, type AppEntries, type AppFacts, RATE_LIMITED } from './appdetails.ts';
import { fetchStoreItems } from './items.ts';

interface Asking {
  /** The fact that matters: apps whose store item holds it need no request of their own. */
  itemsWith?: keyof AppFacts;
  workers?: number;
}

export function createFactsLookup(webApi: WebApi, { fetchAppdetailsRich }: Appdetails) {
  return async function lookUpFacts(ids: string[], extra: string, { itemsWith, workers = 1 }: Asking = {}) {
    const found = { entries: {} as AppEntries, failed: [] as string[], isLimited: false };
    const fromItems = itemsWith && ((chunk: string[]) => fetchStoreItems(webApi, chunk, itemsWith));

    await runPool(chunksOf(ids, APPDETAILS_CHUNK), workers, async chunk => {
      if (found.isLimited) {
        // The store has had enough of us, but the items have a limit of their own.
        const items = (await fromItems?.(chunk).catch(() => null)) ?? {};
        Object.assign(found.entries, items);
        found.failed.push(...chunk.filter(id => !items[id]));
        return;
      }
      const { data, failed, reason } = await fetchAppdetailsRich(chunk, extra, fromItems);
      Object.assign(found.entries, data);
      found.failed.push(...failed);
      found.isLimited ||= reason === RATE_LIMITED;
    });
    return found;
  };
}

export type FactsLookup = ReturnType<typeof createFactsLookup>;

/** What the store knows of that app, if anything. */
export const factsOf = (entries: AppEntries | null, id: string) =>
  entries?.[id]?.success ? entries[id].data : undefined;
