// Turns a game's verdicts into the one picture that each slot shows. Makes no request.
import type { ArtSlot, ArtSlotName } from '../../../bridge/media.ts';
import { assetUrls, classicUrl, type StoreAssets } from './addresses.ts';
import { type ArtRecord, blankSlot, isBadUrl, perSlot, type SgdbFallbackEntry } from './records.ts';

/** An unverified Steam address to paint while the verdict is open. */
function optimisticCandidate(rec: ArtRecord, slot: ArtSlotName, assets: StoreAssets | null) {
  return [...assetUrls(assets, slot), classicUrl(rec.appid, slot)].find(url => !isBadUrl(rec, slot, url));
}

export function composeSlots(rec: ArtRecord, entry: SgdbFallbackEntry | undefined, assets: StoreAssets | null) {
  return perSlot((slot): ArtSlot => {
    const verdict = rec.appid ? rec.steam[slot] : 'absent';
    const steamUrl = rec.steamUrls?.[slot];
    if (verdict === 'present' && steamUrl) return { url: steamUrl, source: 'steam', settled: true, optimistic: false };
    if (verdict === 'absent') {
      if (entry?.[slot]) return { url: entry[slot], source: 'sgdb', settled: true, optimistic: false };
      return { ...blankSlot(), settled: Boolean(entry?.tried[slot]) };
    }
    // A check that gave no conclusion never takes a picture away.
    if (rec.slots[slot].settled) return { ...rec.slots[slot], optimistic: false };
    const url = optimisticCandidate(rec, slot, assets);
    return url ? { url, source: 'steam', settled: false, optimistic: true } : blankSlot();
  });
}
