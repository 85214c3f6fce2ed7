// Steam's routes to a game's pictures: store assets, classic files, app details and a DLC's parent game.
import type { Clock, Fetch, Platform } from '../../../platform/platform.ts';
import {
  APPDETAILS_US_ENGLISH,
  type AppdetailsAnswer,
  createAppdetails,
  RATE_LIMITED,
} from '../../steam/store/appdetails.ts';
import { assetUrls, BASES, classicUrl, logoVariantUrl } from './addresses.ts';
import { createProbes } from './probes.ts';
import { type ArtRecord, isBadUrl } from './records.ts';
import { createStoreAssets } from './store-assets.ts';
import { type DetailsAnswer, finalizeSteam } from './verdicts.ts';

export interface SteamRoutesOptions {
  fetch: Fetch;
  clock: Clock;
  decodeImage?: Platform['decodeImage'];
}

export function createSteamRoutes({ fetch, clock, decodeImage }: SteamRoutesOptions, log: (message: string) => void) {
  const { assetsOf, detailsFromItems, getItemsBatch, outdate } = createStoreAssets(fetch, clock, log);
  const { probe, probeStage } = createProbes(fetch, decodeImage ?? null, log);
  const base = `${BASES.storeApi}/api/appdetails`;
  const appdetails = createAppdetails({ fetch, clock, base, retryWaitsMs: [1000, 2000] });

  /** For one queue run. Once the store has had enough, it is asked no more until a later one. */
  function openDetails() {
    let refusal = '';
    async function ask(appids: string[]): Promise<AppdetailsAnswer> {
      // The store allows some 200 single requests in five minutes, and the prices and trailers need them too.
      if (!refusal) return appdetails.fetchAppdetailsRich(appids, APPDETAILS_US_ENGLISH, detailsFromItems);
      const data = await detailsFromItems(appids);
      return { data, reason: refusal, failed: appids.filter(appid => !data[appid]) };
    }
    return async function fetchAppdetails(recs: ArtRecord[]): Promise<(rec: ArtRecord) => DetailsAnswer> {
      const { data, reason, failed } = await ask([...new Set(recs.map(({ appid }) => String(appid)))]);
      const isLimited = reason === RATE_LIMITED;
      if (isLimited || reason.startsWith('network')) refusal = reason;
      return ({ appid }) => ({ ok: data !== null && !failed.includes(String(appid)), entry: data?.[appid], isLimited });
    };
  }

  /** A DLC without a cover or hero of its own wears its game's. */
  async function parentFollowUp(rec: ArtRecord) {
    const { parent } = rec.facts;
    const missing = (['grid', 'hero'] as const).filter(slot => rec.steam[slot] === 'absent');
    if (!missing.length || !parent || parent === rec.appid) return;
    await getItemsBatch([String(parent)]);
    for (const slot of missing) {
      const [url] = assetUrls(assetsOf(parent), slot);
      if (!url || isBadUrl(rec, slot, url) || !(await probe(url))) continue;
      rec.steamUrls = { ...rec.steamUrls, [slot]: url };
      rec.steam[slot] = 'present';
    }
  }

  return {
    assetsOf,
    getItemsBatch,
    probe,
    openDetails,
    async isAnyServerThere({ appid }: ArtRecord) {
      const answers = await Promise.all([classicUrl(appid, 'logo'), logoVariantUrl(appid)].map(probe));
      return answers.some(exists => exists !== null);
    },
    /** Makes the game due again, whenever it was last looked at. */
    distrust(rec: ArtRecord) {
      Object.assign(rec, { steamAt: 0, steamAttemptAt: 0 });
      outdate(rec.appid);
    },
    async runProbes(rec: ArtRecord) {
      rec.steamAttemptAt = clock.now();
      rec._stage = await probeStage(rec, assetsOf(rec.appid), rec.steamAttemptAt);
      return rec._stage;
    },
    async settle(rec: ArtRecord, details?: DetailsAnswer) {
      log(`${rec.key} (${rec.appid}) steam: ${finalizeSteam(rec, details, clock.now())}`);
      await parentFollowUp(rec);
    },
  };
}

export type SteamRoutes = ReturnType<typeof createSteamRoutes>;
export type FetchAppdetails = ReturnType<SteamRoutes['openDetails']>;
