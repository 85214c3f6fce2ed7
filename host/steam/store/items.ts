// The Web API's store items: names, art and kinds of many apps in one request, where app details cost one each.
import { readJson } from '../../../common/bodies.ts';
import { recordsIn, valueAt } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { steamReturned, type WebApi, webApiUrl } from '../web-api.ts';
import type { AppEntries, AppFacts } from './appdetails.ts';

export type StoreItem = Record<string, unknown>;

export interface ItemsQuery {
  /** The Web API's origin. */
  base?: string;
  language: string;
  include: 'include_assets' | 'include_trailers';
}

export const ITEMS_TIMEOUT_MS = 25_000;
export const STORE_ASSETS_BASE = `${SERVICES.steamAssets}/store_item_assets/`;

/** The app details' words for the two kinds that matter to us. */
const TYPE_NAMES = new Map<unknown, string>([
  [0, 'game'],
  [6, 'software'],
]);

export function storeItemsUrl(ids: string[], { base, language, include }: ItemsQuery): string {
  const input_json = JSON.stringify({
    ids: ids.map(id => ({ appid: Number(id) })),
    context: { language, country_code: 'US' },
    data_request: { [include]: true },
  });
  return webApiUrl('/IStoreBrowseService/GetItems/v1/', { input_json }, base);
}

/** By app id. */
export async function readStoreItems(response: Response): Promise<Map<string, StoreItem>> {
  const items = recordsIn(valueAt(await readJson(response), 'response', 'store_items'));
  return new Map(items.map(item => [String(item.appid || item.id), item]));
}

/** The address of the file that an item's assets hold under that name; "" when they hold none. */
export function assetUrl(assets: unknown, name: string, base: string): string {
  const [format, file] = [valueAt(assets, 'asset_url_format'), valueAt(assets, name)];
  if (!format || !file || typeof format !== 'string' || typeof file !== 'string') return '';
  return base + format.replace(/\$\{FILENAME\}/, () => file);
}

/** An item in the words of app details. One that the store does not know has no name, and says nothing. */
export function itemFacts({ name, type, assets }: StoreItem, assetsBase = STORE_ASSETS_BASE): AppFacts {
  if (!name || typeof name !== 'string') return {};
  const [header_image, capsule_image] = ['header', 'small_capsule'].map(file => assetUrl(assets, file, assetsBase));
  return { name, type: TYPE_NAMES.get(type), header_image, capsule_image };
}

/** Answers in the shape of app details, for the apps whose item holds the `needed` fact. */
export async function fetchStoreItems({ get }: WebApi, ids: string[], needed: keyof AppFacts): Promise<AppEntries> {
  const response = await get(storeItemsUrl(ids, { language: 'en', include: 'include_assets' }), ITEMS_TIMEOUT_MS);
  if (!response.ok) throw new Error(steamReturned(response.status));
  const entries: AppEntries = {};
  for (const [id, item] of await readStoreItems(response)) {
    const data = itemFacts(item);
    if (data[needed]) entries[id] = { success: true, data };
  }
  return entries;
}
