// The page's copy of what the host's art resolver has settled. It only grows, and it is never stored.
import type { ArtSlot, ArtSlotName, ArtState } from '../../bridge/media.ts';
import { ART_SLOTS } from '../../bridge/media.ts';
import type { ArtSubject } from './api.ts';

/** By game key; the rows of Deals stand under "appid:" and their app id. */
const artMap = new Map<string, Partial<Record<ArtSlotName, ArtSlot>>>();
const artFactsByAppid = new Map<string, ArtState['byAppid'][string]>();

/** A push names only the games that changed, so the others stay. Answers whether any address is new. */
export function artApplyState(state: Partial<ArtState> | null | undefined): boolean {
  let hasNewUrl = false;
  for (const [key, slots] of Object.entries(state?.games ?? {})) {
    const before = artMap.get(key);
    hasNewUrl ||= ART_SLOTS.some(slot => (before?.[slot]?.url ?? '') !== (slots[slot]?.url ?? ''));
    artMap.set(key, slots);
  }
  for (const [appid, facts] of Object.entries(state?.byAppid ?? {})) artFactsByAppid.set(appid, facts);
  return hasNewUrl;
}

/** The Steam app whose pictures a game shows; 0 for none. */
export function artAppidOf({ steamAppid, appid }: ArtSubject): number {
  const id = Number(steamAppid || appid);
  return id > 0 && Number.isFinite(id) ? id : 0;
}

export const artSlotOf = ({ key = '' }: ArtSubject, slot: ArtSlotName) => artMap.get(key)?.[slot];
export const artSlotUrl = (game: ArtSubject, slot: ArtSlotName) => artSlotOf(game, slot)?.url ?? '';

/** How many slots show a picture of each source. */
export function countArtSources() {
  const counts = { steam: 0, sgdb: 0, none: 0 };
  for (const slots of artMap.values()) {
    for (const name of ART_SLOTS) {
      const slot = slots[name];
      if (slot?.url) counts[slot.source] += 1;
    }
  }
  return counts;
}

// ---- Steam's own pictures: news and deals never show one from SteamGridDB

function steamSlotUrl(game: ArtSubject, name: ArtSlotName) {
  const slot = artSlotOf(game, name);
  return slot?.source === 'steam' ? slot.url : '';
}

const factsOf = (appid: number | string) => artFactsByAppid.get(String(appid));

export const steamHeroUrl = (game: ArtSubject) => steamSlotUrl(game, 'hero');
export const steamCoverUrl = (game: ArtSubject) => steamSlotUrl(game, 'grid');
export const steamFallbackArt = (game: ArtSubject) => factsOf(artAppidOf(game))?.hero ?? '';
export const steamArtForAppid = (appid: number | string) => factsOf(appid)?.hero || factsOf(appid)?.grid || '';

export function steamAltArtForAppid(appid: number | string) {
  const facts = factsOf(appid);
  return facts && { capsule: facts.capsule, parent: facts.parent };
}

export function steamArtPending(item: ArtSubject): boolean {
  if (item.key) return artAppidOf(item) > 0 && !artSlotOf(item, 'grid')?.settled;
  const appid = Number(item.appid || item.steamAppid);
  return Boolean(appid) && !factsOf(appid)?.settled;
}
