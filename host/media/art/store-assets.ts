// Asks Steam which picture files each game has, and remembers the answers for an hour.
import { fieldsOf } from '../../../common/records.ts';
import type { Clock, Fetch } from '../../../platform/platform.ts';
import type { AppEntries } from '../../steam/store/appdetails.ts';
import { itemFacts, type StoreItem } from '../../steam/store/items.ts';
import { createStoreItems } from '../store-items.ts';
import { BASES, type StoreAssets } from './addresses.ts';

const REUSE_MS = 3_600_000;
/** Less than the minute after which a game with open slots is tried again. */
const REUSE_FAILURE_MS = 50_000;

export function createStoreAssets(fetch: Fetch, clock: Clock, log: (message: string) => void) {
  const askItems = createStoreItems({ fetch, clock, base: BASES.steamApi, language: 'en', include: 'include_assets' });
  /** `item` is null after a failed request, and empty for an app that the answer leaves out. */
  const itemsCache = new Map<string, { item: StoreItem | null; at: number }>();

  function isRecent(appid: string) {
    const known = itemsCache.get(appid);
    return known !== undefined && clock.now() - known.at < (known.item ? REUSE_MS : REUSE_FAILURE_MS);
  }

  return {
    /** Null while the store has not answered for this app. */
    assetsOf(appid: number): StoreAssets | null {
      const item = itemsCache.get(String(appid))?.item;
      return item ? fieldsOf(item.assets) : null;
    },

    /** App details as far as the items hold them. Other kinds, such as a DLC, are left out: only details name its game. */
    async detailsFromItems(appids: string[]): Promise<AppEntries> {
      const entries: AppEntries = {};
      for (const appid of appids) {
        const data = itemFacts(itemsCache.get(appid)?.item ?? {}, BASES.assets);
        if (data.type && data.header_image && data.capsule_image) entries[appid] = { success: true, data };
      }
      return entries;
    },

    /** The next batch asks for this app again, however recent its answer is. */
    outdate(appid: number) {
      const known = itemsCache.get(String(appid));
      if (known) known.at = 0;
    },

    getItemsBatch: (appids: string[], onChunk?: (appids: string[]) => void) =>
      askItems(
        appids.filter(appid => !isRecent(appid)),
        (chunk, answer) => {
          for (const appid of chunk) {
            const item = 'items' in answer ? (answer.items.get(appid) ?? {}) : null;
            itemsCache.set(appid, { item, at: clock.now() });
          }
          if (!('items' in answer)) {
            const reason = 'status' in answer ? `http${answer.status}` : answer.failure;
            log(`GetItems batch failed (${chunk.length} ids): ${reason}`);
          }
          onChunk?.(chunk);
        },
      ),
  };
}
