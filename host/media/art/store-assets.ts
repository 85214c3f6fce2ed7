// Asks Steam which picture files each game has, and remembers the answers for an hour.
import type { Clock, Fetch } from '../../../platform/platform.ts';
import { createStoreItems } from '../store-items.ts';
import { fieldsOf } from '../values.ts';
import { BASES, type StoreAssets } from './addresses.ts';

const REUSE_MS = 3_600_000;

export function createStoreAssets(fetch: Fetch, clock: Clock, log: (message: string) => void) {
  const askItems = createStoreItems({ fetch, clock, base: BASES.steamApi, language: 'en', include: 'include_assets' });
  /** `assets` is null after a failed request, and empty for an app that has none. */
  const itemsCache = new Map<string, { assets: StoreAssets | null; at: number }>();

  function isRecent(appid: string) {
    const known = itemsCache.get(appid);
    return known !== undefined && clock.now() - known.at < REUSE_MS;
  }

  return {
    /** Null while the store has not answered for this app. */
    assetsOf: (appid: number) => itemsCache.get(String(appid))?.assets ?? null,

    getItemsBatch: (appids: string[], force: boolean, onChunk?: (appids: string[]) => void) =>
      askItems(force ? appids : appids.filter(appid => !isRecent(appid)), (chunk, answer) => {
        for (const appid of chunk) {
          const assets = 'items' in answer ? fieldsOf(answer.items.get(appid)?.assets) : null;
          itemsCache.set(appid, { assets, at: clock.now() });
        }
        if (!('items' in answer)) {
          const reason = 'status' in answer ? `http${answer.status}` : answer.failure;
          log(`GetItems batch failed (${chunk.length} ids): ${reason}`);
        }
        onChunk?.(chunk);
      }),
  };
}
