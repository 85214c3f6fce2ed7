// Steam's store-items query: fifty apps to a request and no key. Art and trailers both ask it first.
import { discardBody } from '../../common/bodies.ts';
import { chunksOf } from '../../common/lists.ts';
import { messageOf } from '../../common/words.ts';
import type { Clock, Fetch } from '../../platform/platform.ts';
import { runPool } from '../pool.ts';
import {
  ITEMS_TIMEOUT_MS,
  type ItemsQuery,
  readStoreItems,
  type StoreItem,
  storeItemsUrl,
} from '../steam/store/items.ts';
import { createPace } from '../steam/store/pace.ts';
import { MEDIA_HEADERS } from './requests.ts';

const BATCH_SIZE = 50;
const BATCH_IN_FLIGHT = 3;
const BATCH_PACE_MS = 150;

/** The items by app id, or why there are none: the status of a refusal, else the failure's message. */
export type ItemsAnswer = { items: Map<string, StoreItem> } | { status: number } | { failure: string };

export function createStoreItems({ fetch, clock, ...query }: ItemsQuery & { fetch: Fetch; clock: Clock }) {
  const pace = createPace(clock, BATCH_PACE_MS);

  async function request(appids: string[]): Promise<ItemsAnswer> {
    await pace();
    try {
      const response = await fetch(storeItemsUrl(appids, query), {
        headers: MEDIA_HEADERS,
        timeoutMs: ITEMS_TIMEOUT_MS,
      });
      if (response.ok) return { items: await readStoreItems(response) };
      discardBody(response);
      return { status: response.status };
    } catch (error) {
      return { failure: messageOf(error) };
    }
  }

  /** Hands over each chunk's answer as soon as it lands. */
  return (appids: string[], onAnswer: (chunk: string[], answer: ItemsAnswer) => void) =>
    runPool(chunksOf(appids, BATCH_SIZE), BATCH_IN_FLIGHT, async chunk => onAnswer(chunk, await request(chunk)));
}
