// Takes what the page says about a game into its record, and orders the work.
import type { ArtGameItem } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { numberOf, textOf } from '../../../common/records.ts';
import { isSgdbHostUrl } from '../../../common/sgdb.ts';
import { webUrlOf } from '../../../common/urls.ts';
import { type ArtRecord, blankEntry, blankRecord, isDealsRec } from './records.ts';
import type { ArtStore } from './store.ts';

export function takeIn({ games, sgdbStore }: ArtStore, { key, appid, name, hours, legacySgdb }: ArtGameItem) {
  const rec = games.get(key) ?? blankRecord(key);
  games.set(key, rec);
  rec.appid = numberOf(appid) || rec.appid;
  rec.name = textOf(name) || rec.name;
  if (Number.isFinite(hours)) rec.hours = hours;

  // Earlier versions kept SteamGridDB's pictures in the game's own library record.
  for (const slot of ART_SLOTS) {
    const hint = webUrlOf(legacySgdb?.[slot]);
    if (!isSgdbHostUrl(hint) || sgdbStore.get(key)?.[slot]) continue;
    sgdbStore.set(key, Object.assign(sgdbStore.get(key) ?? blankEntry(), { [slot]: hint }));
  }
  return rec;
}

/** What is seen first is worked first: Home, then the most played, then the Deals rows. */
export function inWorkOrder(recs: ArtRecord[], pinnedKeys: ReadonlySet<string>): ArtRecord[] {
  const rank = (rec: ArtRecord) => (isDealsRec(rec) ? 2 : pinnedKeys.has(rec.key) ? 0 : 1);
  return [...recs].sort((a, b) => rank(a) - rank(b) || b.hours - a.hours);
}
