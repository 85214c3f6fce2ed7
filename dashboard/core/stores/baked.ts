// Content that could ship with the page; features look here before they ask the network. Empty in this build.
import type { NewsItem } from '../../../bridge/host.ts';
import type { LibraryGame, MusicTrack } from './model.ts';

/** By Steam app id. */
export const NEWS_SNAPSHOT: Record<string, NewsItem[]> = {};

// All others by game key.

/** Video id and name. */
export const YT_TRAILERS: Record<string, [id: string, name: string]> = {};
/** Search terms in place of those made from the title. */
export const MUSIC_TERMS: Record<string, string> = {};
/** Null: the game has no preview. */
export const MUSIC_BAKED: Record<string, [track: string, artist: string, previewUrl: string] | null> = {};
/** Whole songs; with seconds, one stretch of a longer video. */
export const MUSIC_FULL: Record<
  string,
  [id: string, track: string, artist: string] | [id: string, track: string, artist: string, from: number, to: number]
> = {};

/** The preview that ships for a game: null when it is known to have none, undefined without an entry. */
export function bakedTrack({ key }: LibraryGame): MusicTrack | null | undefined {
  const entry = MUSIC_BAKED[key];
  return entry && { trackName: entry[0], artistName: entry[1], previewUrl: entry[2] };
}
