// Settles what Steam has for a game, from its probes and the store's app details.
import type { ArtSlotName } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { fieldsOf, numberOf } from '../../../common/records.ts';
import { webUrlOf } from '../../../common/urls.ts';
import { blankStage } from './probes.ts';
import { type ArtRecord, isBadUrl, type ProbeStage, perSlot } from './records.ts';

/** `ok` says that the request was answered, whether or not the store knows the game. */
export interface DetailsAnswer {
  ok: boolean;
  entry?: unknown;
  /** The store has had too many requests. */
  isLimited?: boolean;
}

function isProvenAbsent({ assetsAnswered, assetOpen, cdnMiss }: ProbeStage, slot: ArtSlotName, hasDetails: boolean) {
  // Newer games have no classic files at all: the miss there says nothing about the file that the store names.
  if (!assetsAnswered || assetOpen[slot]) return false;
  return cdnMiss[slot] === true || (hasDetails && slot !== 'logo');
}

/** Changes the record; answers the summary for the log. */
export function finalizeSteam(rec: ArtRecord, details: DetailsAnswer | undefined, now: number): string {
  const stage = rec._stage ?? blankStage();
  const { success, data } = fieldsOf(details?.entry);
  const { capsule_image, fullgame, header_image } = fieldsOf(success && data);
  rec.facts.capsule = webUrlOf(capsule_image) || rec.facts.capsule;
  rec.facts.parent = numberOf(fieldsOf(fullgame).appid) || rec.facts.parent;

  // The small header picture is the hero's last resort.
  const header = webUrlOf(header_image);
  const urls = { ...stage.urls };
  const hasHero = rec.slots.hero.settled && rec.slots.hero.source === 'steam';
  const mayStillHaveHero = hasHero && stage.assetOpen.hero;
  if (!urls.hero && header && !mayStillHaveHero && !isBadUrl(rec, 'hero', header)) urls.hero = header;
  // Only app details name that picture: their failure must not take it away, nor their limit rule it out.
  const awaitsHeader = details?.ok === false && (hasHero || details.isLimited);

  rec.steam = perSlot(slot => {
    const url = urls[slot];
    if (!url && slot === 'hero' && awaitsHeader) return 'unknown';
    if (!url) return isProvenAbsent(stage, slot, details?.ok === true) ? 'absent' : 'unknown';
    // It may have failed to paint since its probe.
    return isBadUrl(rec, slot, url) ? 'unknown' : 'present';
  });
  rec.steamUrls = Object.fromEntries(
    ART_SLOTS.filter(slot => rec.steam[slot] === 'present').map(slot => [slot, urls[slot]]),
  );
  rec.steamAt = now;
  return ART_SLOTS.map(slot => `${slot}=${rec.steam[slot] === 'present' ? 'steam' : rec.steam[slot]}`).join(' ');
}
