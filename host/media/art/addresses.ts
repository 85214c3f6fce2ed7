// Where the art resolver asks, and the addresses of Steam's pictures.
import type { ArtSlotName } from '../../../bridge/media.ts';
import { SERVICES } from '../../../common/services.ts';
import { assetUrl, STORE_ASSETS_BASE } from '../../steam/store/items.ts';

const { env } = process;

/** The variables point the resolver at local replacement servers; they are unset in normal use. */
export const BASES = {
  steamApi: env.ZOLVARIN_ART_STEAM_API_BASE || SERVICES.steamApi,
  storeApi: env.ZOLVARIN_ART_STORE_API_BASE || SERVICES.steamStore,
  cdn: env.ZOLVARIN_ART_CDN_BASE || `${SERVICES.steamClassicImages}/steam/apps/`,
  assets: env.ZOLVARIN_ART_ASSETS_BASE || STORE_ASSETS_BASE,
  sgdb: env.ZOLVARIN_ART_SGDB_BASE || `${SERVICES.sgdb}/api/v2`,
};

/** The file names of one store item, and the path template they go into. */
export type StoreAssets = Record<string, unknown>;

const CLASSIC_FILES = { grid: 'library_600x900.jpg', hero: 'library_hero.jpg', logo: 'logo.png' };
const ASSET_FILES = { grid: ['library_capsule'], hero: ['library_hero', 'hero_capsule'], logo: ['logo'] };

export const classicUrl = (appid: number, slot: ArtSlotName) => `${BASES.cdn}${appid}/${CLASSIC_FILES[slot]}`;

/** Some logos exist only under the store-assets server's plain app path. */
export const logoVariantUrl = (appid: number) => `${BASES.assets}steam/apps/${appid}/logo.png`;

/** The same file on another of Steam's servers; "" for one that lies elsewhere. */
export const assetElsewhere = (url: string) =>
  url.startsWith(SERVICES.steamAssets) ? url.replace(SERVICES.steamAssets, SERVICES.steamAssetsElsewhere) : '';

/** The files that the store assets name for a slot, best first. */
export const assetUrls = (assets: StoreAssets | null, slot: ArtSlotName) =>
  assets ? ASSET_FILES[slot].map(name => assetUrl(assets, name, BASES.assets)).filter(Boolean) : [];
