// The games that the user watches for price drops.
import { saveOrTell } from '../../core/stores/kept.ts';
import { gameByKey } from '../../core/stores/library.ts';
import { readJson, writeJson } from '../../core/stores/storage.ts';

export const DEALS_WATCH_KEY = 'zolvarin-deals-watch-v2';
/** Held keys of library games. */
const OLD_WATCH_KEY = 'zolvarin-deals-watch-v1';

/** Steam app ids, in the order they were starred. */
export const dealsWatch = new Set<string>();

const saveDealsWatch = (save = saveOrTell) => save(DEALS_WATCH_KEY, [...dealsWatch]);

const storedList = (key: string) => readJson(key, Array.isArray) as unknown[] | undefined;

export function restoreDealsWatch() {
  const stored = storedList(DEALS_WATCH_KEY);
  const appids = stored ?? storedList(OLD_WATCH_KEY)?.map(key => gameByKey(String(key))?.appid) ?? [];
  dealsWatch.clear();
  for (const appid of appids) if (appid) dealsWatch.add(String(appid));
  if (!stored) saveDealsWatch(writeJson);
}

export function toggleWatched(appid: string) {
  if (!dealsWatch.delete(appid)) dealsWatch.add(appid);
  saveDealsWatch();
}
