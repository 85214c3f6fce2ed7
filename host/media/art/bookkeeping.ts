// Tells the picture cache what the library uses, and what has left it.
import type { ArtGameItem, ArtState } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { fieldsOf, textOf } from '../../../common/records.ts';
import type { HostParts } from '../../parts.ts';
import type { ArtCache } from '../cache/cache.ts';
import { isDealsRec } from './records.ts';

/** Leaves the page time to report the pictures that it holds itself. */
const SWEEP_DELAY_MS = 6000;

const slotUrls = ({ games }: ArtState, isWanted: (key: string) => boolean) =>
  Object.entries(games)
    .flatMap(([key, slots]) => (isWanted(key) ? ART_SLOTS.map(slot => slots[slot].url) : []))
    .filter(Boolean);

export function createArtBookkeeping(getState: () => ArtState, mainDiag: HostParts['mainDiag']) {
  const artReferencedExtras = new Set<string>();
  let artKnownAllKeys = new Set<string>();
  let artSweepScheduled = false;

  async function sweep(cache: ArtCache) {
    await cache.sweepOrphans([...artReferencedExtras, ...slotUrls(getState(), key => artKnownAllKeys.has(key))]);
  }

  /** After each list that the resolver was given. */
  async function artStoreSync(cache: ArtCache, games: ArtGameItem[]) {
    const keys = new Set(games.map(game => textOf(fieldsOf(game).key)).filter(Boolean));
    const removed = new Set([...artKnownAllKeys].filter(key => !isDealsRec({ key }) && !keys.has(key)));
    artKnownAllKeys = keys;
    if (!artSweepScheduled) setTimeout(() => sweep(cache).catch(() => {}), SWEEP_DELAY_MS).unref();
    artSweepScheduled = true;

    const state = getState();
    const kept = new Set([...artReferencedExtras, ...slotUrls(state, key => !removed.has(key))]);
    cache.setProtected([...kept]);
    const unused = new Set(slotUrls(state, key => removed.has(key)).filter(url => !kept.has(url)));
    const deleted = await cache.deleteUrls([...unused]);
    if (deleted)
      mainDiag('cache', `stored art removed for ${removed.size} removed game(s): ${deleted} file(s) deleted`);
  }

  return { artReferencedExtras, artStoreSync };
}
