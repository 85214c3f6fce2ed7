// Finds out which of Steam's addresses answer for a game's three slots.
import type { ArtSlotName } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { DAY_MS } from '../../../common/units.ts';
import type { Fetch, Platform } from '../../../platform/platform.ts';
import { MEDIA_HEADERS } from '../requests.ts';
import { assetElsewhere, assetUrls, classicUrl, logoVariantUrl, type StoreAssets } from './addresses.ts';
import { createLogoProof, type LogoClass } from './logo-proof.ts';
import { type ArtRecord, isBadUrl, type ProbeStage, perSlot } from './records.ts';

const PROBE_TIMEOUT_MS = 8000;
/** After this long a banner is looked at again: a true logo may have taken its place. */
const BANNER_TTL_MS = 7 * DAY_MS;

export const blankStage = (): ProbeStage => ({
  urls: {},
  verdicts: perSlot(() => 'unknown'),
  cdnMiss: {},
  assetsAnswered: false,
  assetOpen: {},
});

export function createProbes(fetch: Fetch, decodeImage: Platform['decodeImage'], log: (message: string) => void) {
  const logoClassOf = createLogoProof(fetch, decodeImage);

  /** Whether the file exists; null when the server did not say. */
  async function probe(url: string): Promise<boolean | null> {
    try {
      const { ok, status, headers } = await fetch(url, {
        method: 'HEAD',
        headers: MEDIA_HEADERS,
        timeoutMs: PROBE_TIMEOUT_MS,
      });
      // A block page answers 200 for every address.
      if (ok && /^text\/html/i.test(headers.get('content-type') ?? '')) return null;
      return ok || (status === 404 || status === 410 ? false : null);
    } catch {
      return null;
    }
  }

  async function probeStage(rec: ArtRecord, assets: StoreAssets | null, now: number): Promise<ProbeStage> {
    const stage = { ...blankStage(), assetsAnswered: assets !== null };
    const { urls, cdnMiss, assetOpen } = stage;
    const [classicLogo, variant] = [classicUrl(rec.appid, 'logo'), logoVariantUrl(rec.appid)];
    const logLogo = (finding: string, url: string) => log(`${rec.key} (${rec.appid}) steam logo ${finding}: ${url}`);

    async function probeAsset(slot: ArtSlotName) {
      // While the store does not answer, the picture that has served so far stands in for the one it would name.
      const { url: held, source, settled } = rec.slots[slot];
      const [url] = assets ? assetUrls(assets, slot) : settled && source === 'steam' ? [held] : [];
      if (!url || isBadUrl(rec, slot, url)) return;
      const exists = await probe(url);
      if (exists) urls[slot] = url;
      if (exists === null) assetOpen[slot] = url;
    }

    async function probeClassic(slot: ArtSlotName) {
      const routes = slot === 'logo' ? [classicLogo, variant] : [classicUrl(rec.appid, slot)];
      const answers = await Promise.all(routes.map(probe));
      const found = routes.find((url, at) => answers[at] && !isBadUrl(rec, slot, url));
      if (found) urls[slot] = found;
      cdnMiss[slot] = answers.every(exists => exists === false);
    }

    async function probeElsewhere(slot: ArtSlotName) {
      const url = assetElsewhere(assetOpen[slot] ?? '');
      if (url && !isBadUrl(rec, slot, url) && (await probe(url))) urls[slot] = url;
    }

    async function proveLogo(url: string): Promise<LogoClass> {
      if (now - (rec.bannerAt[url] ?? 0) < BANNER_TTL_MS) return 'notlogo';
      const found = await logoClassOf(url);
      if (found === 'notlogo') rec.bannerAt[url] = now;
      return found;
    }

    async function checkSteamLogoRoute(url: string): Promise<LogoClass> {
      const exists = await probe(url);
      if (exists === null) return 'unknown';
      return exists ? proveLogo(url) : 'notlogo';
    }

    /** The logo that passes the proof: the one that answered first, else the next route's. */
    async function provenLogo(claimed: string): Promise<string | undefined> {
      const negative = new Set<string>();
      const others = [...assetUrls(assets, 'logo'), classicLogo, variant];
      for (const url of new Set([claimed, ...others.filter(other => !isBadUrl(rec, 'logo', other))])) {
        const found = await (url === claimed ? proveLogo(url) : checkSteamLogoRoute(url));
        if (found === 'logo') return url;
        if (found === 'notlogo') {
          negative.add(url);
          logLogo('rejected, not a transparent logo', url);
        } else if (url === claimed) return void logLogo('unproven, will retry', url);
      }
      cdnMiss.logo = negative.has(classicLogo) && negative.has(variant);
    }

    await Promise.all(ART_SLOTS.map(probeAsset));
    await Promise.all(ART_SLOTS.filter(slot => !urls[slot]).map(probeClassic));
    await Promise.all(ART_SLOTS.filter(slot => !urls[slot]).map(probeElsewhere));
    // A logo that has passed its proof is not downloaded again when its game is next due.
    const isProven = rec.slots.logo.settled && rec.slots.logo.url === urls.logo;
    if (urls.logo && !isProven) urls.logo = await provenLogo(urls.logo);
    stage.verdicts = perSlot(slot => (urls[slot] ? 'present' : 'unknown'));
    return stage;
  }

  return { probe, probeStage };
}
