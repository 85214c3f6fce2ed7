// The Web API's store items: names, art and kinds of many apps in one request, where app details cost one each.
import { recordsIn, valueAt } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { readJson } from '../../web.ts';
import { steamReturned, type WebApi, webApiUrl } from '../web-api.ts';
import type { AppEntries, AppFacts } from './appdetails.ts';

interface StoreItem {
  id?: number;
  appid?: number;
  name?: string;
  type?: number;
  assets?: { asset_url_format?: string; header?: string; small_capsule?: string };
}

/** The app details' words for the two kinds that matter to us. */
const TYPE_NAMES: Record<number, string> = { 0: 'game', 6: 'software' };

function itemFacts({ name, type = -1, assets = {} }: StoreItem): AppFacts {
  const { asset_url_format: format, header, small_capsule } = assets;
  const address = (file?: string) =>
    format && file && `${SERVICES.steamAssets}/store_item_assets/${format.replace(/\$\{FILENAME\}/, () => file)}`;
  return { name, type: TYPE_NAMES[type], header_image: address(header), capsule_image: address(small_capsule) };
}

/** Answers in the shape of app details, for the apps whose item holds the `needed` fact. */
export async function fetchStoreItems({ get }: WebApi, ids: string[], needed: keyof AppFacts): Promise<AppEntries> {
  const input_json = JSON.stringify({
    ids: ids.map(id => ({ appid: Number(id) })),
    context: { language: 'en', country_code: 'US' },
    data_request: { include_assets: true },
  });
  const response = await get(webApiUrl('/IStoreBrowseService/GetItems/v1/', { input_json }), 25_000);
  if (!response.ok) throw new Error(steamReturned(response.status));
  const entries: AppEntries = {};
  for (const item of recordsIn<StoreItem>(valueAt(await readJson(response), 'response', 'store_items'))) {
    const data = itemFacts(item);
    // An item that the store does not know has no name, and the type of a game.
    if (data.name && data[needed]) entries[String(item.id ?? item.appid)] = { success: true, data };
  }
  return entries;
}
