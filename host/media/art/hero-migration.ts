// A one-time repair of the resolver's store: heroes that an earlier version settled on Steam's small
// header picture are resolved again.
import { attempt } from '../../../common/attempt.ts';
import { fieldsOf, textOf } from '../../../common/records.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { BlockingFiles } from '../../../platform/platform.ts';
import { readStore, recordsOf, writeStore } from '../store-file.ts';
import { blankSlot } from './records.ts';
import { STORE_FILE } from './store.ts';

export const MARKER_FILE = 'art-hero-header-expiry-v0578.txt';

const isHeaderImageUrl = (url: unknown) => /^[^?#]*\/header\.jpg(?:[?#]|$)/i.test(textOf(url));

/** Throws when the store cannot be rewritten; without the marker the next start tries again. */
export function expireHeaderSettledHeroVerdicts(files: BlockingFiles, dir: string) {
  const [storeFile, marker] = [joinPath(dir, STORE_FILE), joinPath(dir, MARKER_FILE)];
  if (attempt(() => files.exists(marker))) return { ran: false, expired: 0 };

  const store = readStore(files, storeFile);
  let expired = 0;
  for (const [, rec] of recordsOf(store.games)) {
    const [steam, steamUrls, slots] = [fieldsOf(rec.steam), fieldsOf(rec.steamUrls), fieldsOf(rec.slots)];
    if (steam.hero !== 'present' || !isHeaderImageUrl(steamUrls.hero)) continue;
    steam.hero = 'unknown';
    delete steamUrls.hero;
    if (slots.hero) slots.hero = blankSlot();
    expired++;
  }
  if (expired) writeStore(files, storeFile, JSON.stringify(store));
  attempt(() => {
    files.makeDir(dir);
    files.write(marker, `${new Date().toISOString()}\nexpired ${expired} header-settled hero verdict(s)\n`);
  });
  return { ran: true, expired };
}
