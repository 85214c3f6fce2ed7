// Content that could ship with the page; features look here before they ask the network. Empty in this build.
import type { NewsItem } from '../../../bridge/host.ts';
import { SERVICES } from '../../../common/services.ts';

/** Below it: the app id, then "/library_600x900.jpg" (cover) or "/library_hero.jpg". */
export const CDN = `${SERVICES.steamClassicImages}/steam/apps/`;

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
