// Steam's store-items query: fifty apps to a request and no key. Art and trailers both ask it first.
import { messageOf } from '../../common/words.ts';
import type { Clock, Fetch } from '../../platform/platform.ts';
import { chunksOf, runPool } from '../pool.ts';
import { readJson } from '../web.ts';
import { discardBody, MEDIA_HEADERS } from './requests.ts';
import { fieldsOf, itemsOf } from './values.ts';

const BATCH_SIZE = 50;
const BATCH_IN_FLIGHT = 3;
const BATCH_PACE_MS = 150;
const TIMEOUT_MS = 25_000;

interface StoreItemsOptions {
  fetch: Fetch;
  clock: Clock;
  /** The Web API's origin. */
  base: string;
  language: string;
  include: 'include_assets' | 'include_trailers';
}

/** The items by app id, or why there are none: the status of a refusal, else the failure's message. */
export type ItemsAnswer = { items: Map<string, Record<string, unknown>> } | { status: number } | { failure: string };

export function createStoreItems({ fetch, clock, base, language, include }: StoreItemsOptions) {
  let lastSteamCallAt = 0;

  async function request(appids: string[]): Promise<ItemsAnswer> {
    const wait = lastSteamCallAt + BATCH_PACE_MS - clock.now();
    if (wait > 0) await clock.sleep(Math.min(wait, BATCH_PACE_MS));
    lastSteamCallAt = clock.now();
    const input = JSON.stringify({
      ids: appids.map(appid => ({ appid: Number(appid) })),
      context: { language, country_code: 'US' },
      data_request: { [include]: true },
    });
    try {
      const url = `${base}/IStoreBrowseService/GetItems/v1/?input_json=${encodeURIComponent(input)}`;
      const response = await fetch(url, { headers: MEDIA_HEADERS, timeoutMs: TIMEOUT_MS });
      if (!response.ok) {
        discardBody(response);
        return { status: response.status };
      }
      const listed = itemsOf(fieldsOf(fieldsOf(await readJson(response)).response).store_items).map(fieldsOf);
      return { items: new Map(listed.map(item => [String(item.appid || item.id), item])) };
    } catch (error) {
      return { failure: messageOf(error) };
    }
  }

  /** Hands over each chunk's answer as soon as it lands. */
  return (appids: string[], onAnswer: (chunk: string[], answer: ItemsAnswer) => void) =>
    runPool(chunksOf(appids, BATCH_SIZE), BATCH_IN_FLIGHT, async chunk => onAnswer(chunk, await request(chunk)));
}
