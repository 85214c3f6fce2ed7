// Steam's announcements as its Web API lists them. They name their own pictures by a placeholder for the server.

import { recordsIn, valueAt } from './records.ts';
import { SERVICES } from './services.ts';

export interface SteamNewsItem {
  title?: string;
  url?: string;
  date?: number;
  feedlabel?: string;
  contents?: string;
}

export const newsItemsIn = (answer: unknown) => recordsIn<SteamNewsItem>(valueAt(answer, 'appnews', 'newsitems'));

/** The source of a pattern. The second spelling stands before pictures that exist in several languages. */
export const CLAN_PLACEHOLDER = String.raw`\{STEAM_CLAN_(?:LOC_)?IMAGE\}\/`;

const AT_START = new RegExp(`^${CLAN_PLACEHOLDER}+`, 'i');

/** Any other address stays as it is. */
export const clanUrl = (address: string) => address.replace(AT_START, () => `${SERVICES.steamClanImages}/`);
