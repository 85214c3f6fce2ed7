// What the art resolver knows about a game, and how it is read back from its files.
import type { ArtSlot, ArtSlotName } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { fieldsOf, numberOf, textOf, textsOf } from '../../../common/records.ts';
import { webUrlOf } from '../../../common/urls.ts';

type PerSlot<Value> = Record<ArtSlotName, Value>;

export const perSlot = <Value>(read: (slot: ArtSlotName) => Value): PerSlot<Value> => ({
  grid: read('grid'),
  hero: read('hero'),
  logo: read('logo'),
});

/** "absent" needs proof: a request that fails leaves a slot "unknown". */
type SteamVerdict = 'unknown' | 'present' | 'absent';

/** What a game's probes have found, kept until its verdicts are settled. */
export interface ProbeStage {
  urls: Partial<PerSlot<string>>;
  verdicts: PerSlot<SteamVerdict>;
  /** The classic address is proven to have no such file. */
  cdnMiss: Partial<PerSlot<boolean>>;
  assetsAnswered: boolean;
  /** The file that the store assets name, while its probe gave no conclusion. */
  assetOpen: Partial<PerSlot<string>>;
}

export interface ArtRecord {
  key: string;
  appid: number;
  name: string;
  hours: number;
  slots: PerSlot<ArtSlot>;
  steam: PerSlot<SteamVerdict>;
  steamUrls?: Partial<PerSlot<string>>;
  steamAt: number;
  steamAttemptAt: number;
  forceAt: number;
  facts: { capsule: string; parent: number };
  /** Addresses that failed to paint; no Steam route offers them again. */
  badUrls: Partial<PerSlot<string[]>>;
  /** When each file under a logo's name was found to be an opaque banner, by address. */
  bannerAt: Record<string, number>;
  _stage?: ProbeStage;
}

/** SteamGridDB's answer for a game. */
export interface SgdbFallbackEntry extends PerSlot<string> {
  sgdbId: number;
  at: number;
  settled: boolean;
  tried: Partial<PerSlot<true>>;
  /** When the last stage failed. */
  attemptAt?: number;
}

export const blankSlot = (): ArtSlot => ({ url: '', source: 'none', settled: false, optimistic: false });

/** Rows of the Deals view are listed as games too, behind the library. */
export const isDealsRec = ({ key }: { key: string }) => key.startsWith('appid:');

export const isBadUrl = (rec: ArtRecord, slot: ArtSlotName, url: string) => rec.badUrls[slot]?.includes(url) ?? false;

function restoreSlot(stored: unknown): ArtSlot {
  const { url, source, settled } = fieldsOf(stored);
  const hasPicture = webUrlOf(url) && (source === 'steam' || source === 'sgdb');
  return { ...blankSlot(), ...(hasPicture && { url: webUrlOf(url), source }), settled: settled === true };
}

const restoreVerdict = (stored: unknown): SteamVerdict =>
  stored === 'present' || stored === 'absent' ? stored : 'unknown';

/** The slots of a stored map that hold something. */
function filledSlots<Value extends { length: number }>(stored: unknown, read: (value: unknown) => Value) {
  const all = Object.entries(perSlot(slot => read(fieldsOf(stored)[slot])));
  return Object.fromEntries(all.filter(([, value]) => value.length)) as Partial<PerSlot<Value>>;
}

/** A field that is missing or damaged gets its blank value. */
export function restoreRecord(key: string, stored: Record<string, unknown>): ArtRecord {
  const facts = fieldsOf(stored.facts);
  return {
    key,
    appid: numberOf(stored.appid),
    name: textOf(stored.name),
    hours: numberOf(stored.hours),
    slots: perSlot(slot => restoreSlot(fieldsOf(stored.slots)[slot])),
    steam: perSlot(slot => restoreVerdict(fieldsOf(stored.steam)[slot])),
    ...(stored.steamUrls !== undefined && { steamUrls: filledSlots(stored.steamUrls, webUrlOf) }),
    steamAt: numberOf(stored.steamAt),
    steamAttemptAt: numberOf(stored.steamAttemptAt),
    forceAt: numberOf(stored.forceAt),
    facts: { capsule: webUrlOf(facts.capsule), parent: numberOf(facts.parent) },
    badUrls: filledSlots(stored.badUrls, textsOf),
    bannerAt: Object.fromEntries(Object.entries(fieldsOf(stored.bannerAt)).map(([url, at]) => [url, numberOf(at)])),
  };
}

export const blankRecord = (key: string) => restoreRecord(key, {});

export const restoreEntry = (stored: Record<string, unknown>): SgdbFallbackEntry => ({
  ...perSlot(slot => webUrlOf(stored[slot])),
  sgdbId: numberOf(stored.sgdbId),
  at: numberOf(stored.at),
  settled: stored.settled === true,
  tried: Object.fromEntries(ART_SLOTS.filter(slot => fieldsOf(stored.tried)[slot]).map(slot => [slot, true])),
  ...(stored.attemptAt !== undefined && { attemptAt: numberOf(stored.attemptAt) }),
});

export const blankEntry = () => restoreEntry({});
