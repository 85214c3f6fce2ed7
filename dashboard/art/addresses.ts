// Which picture a game shows: the owner's pick, else one that lies in its record, else Steam's own,
// else, for a game that Steam does not know, the address in its record. "" while there is none.
import type { ArtSlotName } from '../../bridge/media.ts';
import { SERVICES } from '../../common/services.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { ov } from '../core/stores/overrides.ts';

/** The Steam app whose pictures a game borrows; 0 for none. */
export function artAppidOf({ steamAppid, appid }: LibraryGame): number {
  const id = Number(steamAppid || appid);
  return id > 0 && Number.isFinite(id) ? id : 0;
}

const STEAM_FILES: Record<ArtSlotName, string> = {
  grid: 'library_600x900.jpg',
  hero: 'library_hero.jpg',
  logo: 'logo.png',
};

/** Addresses that could not be shown. Not every game has every picture. */
const failed = new Set<string>();

export const setAside = (url: string) => failed.add(url);
export const tryAllAgain = () => failed.clear();

function artSlotUrl(game: LibraryGame, slot: ArtSlotName): string {
  const appid = artAppidOf(game);
  const url = appid ? `${SERVICES.steamClassicImages}/steam/apps/${appid}/${STEAM_FILES[slot]}` : '';
  return failed.has(url) ? '' : url;
}

function ownersPick(game: LibraryGame, slot: ArtSlotName) {
  const { cover, bg, hero, logo } = ov(game);
  return { grid: cover, hero: bg || hero, logo }[slot];
}

const inRecord = ({ coverUrl, heroUrl, logoUrl }: LibraryGame, slot: ArtSlotName) =>
  ({ grid: coverUrl, hero: heroUrl, logo: logoUrl })[slot] ?? '';

const isUploaded = (url: string) => url.startsWith('data:') || url.startsWith('blob:');
const isSgdbHostUrl = (url: string) => url.includes(SERVICES.sgdbDomain);

export function artPaintUrl(game: LibraryGame, slot: ArtSlotName): string {
  const pick = ownersPick(game, slot);
  if (pick) return pick;
  const own = inRecord(game, slot);
  if (isUploaded(own)) return own;
  const mayPaintOwn = !artAppidOf(game) && !isSgdbHostUrl(own);
  return artSlotUrl(game, slot) || (mayPaintOwn ? own : '');
}

const listOf = (...urls: string[]) => [...new Set(urls.filter(Boolean))];

export const iconCandidates = (game: LibraryGame) => listOf(artPaintUrl(game, 'grid'));
export const heroCandidates = (game: LibraryGame) => listOf(artPaintUrl(game, 'hero'));
export const detailHeroCandidates = (game: LibraryGame) => listOf(artPaintUrl(game, 'hero'), artPaintUrl(game, 'grid'));
export const logoSrcFor = (game: LibraryGame) => artPaintUrl(game, 'logo');
