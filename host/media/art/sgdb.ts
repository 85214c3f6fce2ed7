// SteamGridDB fills the slots that Steam has no picture for. The key leaves in the request's header only.
import type { ArtSlotName } from '../../../bridge/media.ts';
import { discardBody, readJson } from '../../../common/bodies.ts';
import { fieldsOf, itemsOf, numberOf, textOf } from '../../../common/records.ts';
import {
  bestSgdbUrl,
  isPng,
  isSendableKey,
  preferring,
  SGDB_GRID,
  SGDB_HERO,
  type SgdbImage,
  sgdbBaseName,
  sgdbPickMatch,
  sgdbRefusal,
} from '../../../common/sgdb.ts';
import { webUrlOf } from '../../../common/urls.ts';
import { messageOf } from '../../../common/words.ts';
import type { Clock, Fetch } from '../../../platform/platform.ts';
import { MEDIA_HEADERS } from '../requests.ts';
import { BASES } from './addresses.ts';
import { type ArtRecord, isBadUrl, type SgdbFallbackEntry } from './records.ts';
import { fallbackSlots } from './work.ts';

const TIMEOUT_MS = 20_000;

const LISTS = {
  grid: { section: 'grids', query: 'dimensions=600x900&limit=30', want: SGDB_GRID },
  hero: { section: 'heroes', query: 'limit=30', want: SGDB_HERO },
  logo: { section: 'logos', query: 'limit=30', want: {} },
};

function gameOf(data: unknown) {
  const { id, name } = fieldsOf(data);
  return { id: numberOf(id), name: textOf(name) };
}

const sgdbNamesMatch = (a: string, b: string) => sgdbBaseName(a) !== '' && sgdbBaseName(a) === sgdbBaseName(b);

function bestUrl(rec: ArtRecord, list: unknown, slot: ArtSlotName): string {
  let images = (itemsOf(list) as SgdbImage[]).filter(
    image => webUrlOf(image?.url) && !isBadUrl(rec, slot, webUrlOf(image.url)),
  );
  if (slot === 'logo') {
    images = preferring(images, image => isPng(image) || image.mime === 'image/png');
    images = preferring(images, ({ language }) => !language || language.toLowerCase() === 'en');
  }
  return bestSgdbUrl(images, LISTS[slot].want);
}

export function createSgdbFallback(fetch: Fetch, clock: Clock, log: (message: string) => void) {
  /** The answer's `data`. */
  async function sgdbApi(path: string, key: string): Promise<unknown> {
    if (!isSendableKey(key)) throw new Error('badkey');
    const headers = { ...MEDIA_HEADERS, Accept: 'application/json', Authorization: `Bearer ${key}` };
    const response = await fetch(BASES.sgdb + path, { headers, timeoutMs: TIMEOUT_MS });
    if (response.ok) return fieldsOf(await readJson(response)).data;
    discardBody(response);
    throw new Error(sgdbRefusal(response.status));
  }

  /** Null once the search has answered without a match; a search that fails proves nothing, and throws. */
  async function idByName(name: string, key: string): Promise<number | null> {
    try {
      const found = await sgdbApi(`/search/autocomplete/${encodeURIComponent(name)}`, key);
      return sgdbPickMatch(itemsOf(found).map(gameOf), name);
    } catch (error) {
      if (messageOf(error) === 'notfound') return null;
      throw error;
    }
  }

  async function sgdbResolveId({ appid, name }: ArtRecord, key: string): Promise<number | null> {
    if (!appid) return idByName(name, key);
    let linked = gameOf(null);
    try {
      linked = gameOf(await sgdbApi(`/games/steam/${appid}`, key));
    } catch (error) {
      if (messageOf(error) === 'badkey') throw error;
      // The service may know the app under another name: while this lookup fails, "no match" proves nothing.
      if (messageOf(error) !== 'notfound') return (await idByName(name, key)) ?? Promise.reject(error);
    }
    if (!linked.id) return idByName(name, key);
    if (sgdbNamesMatch(linked.name, name)) return linked.id;
    // The service links some app ids to the wrong game.
    return (await idByName(name, key).catch(() => null)) ?? linked.id;
  }

  async function fillSlot(rec: ArtRecord, entry: SgdbFallbackEntry, slot: ArtSlotName, key: string) {
    const { section, query } = LISTS[slot];
    try {
      entry[slot] = bestUrl(rec, await sgdbApi(`/${section}/game/${entry.sgdbId}?${query}`, key), slot);
      entry.tried[slot] = true;
    } catch {
      // After a paint error the slot is empty and still marked: with the mark it would stay empty for good.
      if (!entry[slot]) delete entry.tried[slot];
    }
  }

  /** Brings the entry up to date; never rejects. */
  return async function resolveSgdb(rec: ArtRecord, entry: SgdbFallbackEntry, key: string) {
    const slots = fallbackSlots(rec);
    try {
      entry.sgdbId ||= (await sgdbResolveId(rec, key)) ?? 0;
    } catch (error) {
      if (messageOf(error) === 'badkey') log(`SGDB key rejected while resolving ${rec.key}`);
      Object.assign(entry, { attemptAt: clock.now(), settled: false });
      return;
    }
    if (entry.sgdbId) await Promise.all(slots.map(slot => fillSlot(rec, entry, slot, key)));
    else for (const slot of slots) entry.tried[slot] = true;
    delete entry.attemptAt;
    Object.assign(entry, { at: clock.now(), settled: true });
  };
}
