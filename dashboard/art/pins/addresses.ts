// Home and the music player read a pinned game's media from this PC, but only while the stored copy
// was taken from the address that would be loaded today.
import type { ArtSlotName } from '../../../bridge/media.ts';
import { extForUrl } from '../../../common/urls.ts';
import type { LibraryGame, MusicTrack } from '../../core/stores/model.ts';
import { isPinned } from '../../core/stores/pins.ts';
import { artPaintUrl, candidates, isUploaded } from '../addresses.ts';
import { pinAssetUrl } from '../api.ts';
import { previewFingerprint, previewUrlOf } from './descriptor.ts';
import { pinEntry, pinStoreWait } from './store.ts';

const heldFor = (game: LibraryGame) => (isPinned(game) ? pinEntry(game) : undefined);

/** By stored file: the addresses that it was taken from since the page started. */
const sourcesOf = new Map<string, string[]>();

/** A new pick is stored under the old name, for which the engine would go on showing what it loaded first. */
function storedPictureUrl(game: LibraryGame, file: string, source: string) {
  const url = pinAssetUrl(game, file);
  const sources = sourcesOf.get(url) ?? [];
  if (!sources.includes(source)) sourcesOf.set(url, [...sources, source]);
  const turn = sourcesOf.get(url)?.indexOf(source);
  return turn ? `${url}?${turn}` : url;
}

export function homeArtUrl(game: LibraryGame, slot: ArtSlotName): string {
  const live = artPaintUrl(game, slot);
  if (!live || isUploaded(live)) return live;
  if (pinStoreWait() && isPinned(game)) return '';
  const held = heldFor(game)?.art[slot];
  return held?.complete && held.url === live ? storedPictureUrl(game, slot + extForUrl(live), live) : live;
}

export const homeIconCandidates = (game: LibraryGame) => candidates(homeArtUrl(game, 'grid'));
export const homeHeroCandidates = (game: LibraryGame) => candidates(homeArtUrl(game, 'hero'));
export const homeLogoSrc = (game: LibraryGame) => homeArtUrl(game, 'logo');

/** The preview that is kept for a pinned game. */
export function storedPreview(game: LibraryGame): MusicTrack | undefined {
  const { kind, previewComplete, fingerprint = '', trackName = '', artistName = '' } = heldFor(game)?.music ?? {};
  if (kind !== 'preview' || !previewComplete) return undefined;
  return { trackName, artistName, previewUrl: previewUrlOf(fingerprint) };
}

export function musicPlayUrlFor(game: LibraryGame, track: MusicTrack | null): string {
  const live = track?.previewUrl ?? '';
  const held = heldFor(game)?.music;
  const isHeld = held?.kind === 'preview' && held.previewComplete && held.fingerprint === previewFingerprint(live);
  return isHeld ? pinAssetUrl(game, 'preview.m4a') : live;
}
