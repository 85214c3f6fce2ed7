// Which picture a game shows: the owner's pick, else an uploaded one, else the resolver's answer,
// else, for a game that Steam does not know, the address in its record. "" while there is none.
import type { ArtSlotName } from '../../bridge/media.ts';
import { distinct } from '../../common/lists.ts';
import { isSgdbHostUrl } from '../../common/sgdb.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { ov } from '../core/stores/overrides.ts';
import { artAppidOf, artSlotUrl } from './mirror.ts';

export function ownersPick(game: LibraryGame, slot: ArtSlotName) {
  const { cover, bg, hero, logo } = ov(game);
  return { grid: cover, hero: bg || hero, logo }[slot];
}

export const inRecord = ({ coverUrl, heroUrl, logoUrl }: LibraryGame, slot: ArtSlotName) =>
  ({ grid: coverUrl, hero: heroUrl, logo: logoUrl })[slot] ?? '';

export const isUploaded = (url: string) => url.startsWith('data:') || url.startsWith('blob:');

export function artPaintUrl(game: LibraryGame, slot: ArtSlotName): string {
  const pick = ownersPick(game, slot);
  if (pick) return pick;
  const own = inRecord(game, slot);
  if (isUploaded(own)) return own;
  // A picture from SteamGridDB goes to the resolver as a hint and comes back as its answer.
  const mayPaintOwn = !artAppidOf(game) && !isSgdbHostUrl(own);
  return artSlotUrl(game, slot) || (mayPaintOwn ? own : '');
}

/** Each address once, without the empty ones. */
export const candidates = (...urls: string[]) => distinct(urls);

export const iconCandidates = (game: LibraryGame) => candidates(artPaintUrl(game, 'grid'));
export const detailHeroCandidates = (game: LibraryGame) =>
  candidates(artPaintUrl(game, 'hero'), artPaintUrl(game, 'grid'));
export const logoSrcFor = (game: LibraryGame) => artPaintUrl(game, 'logo');
