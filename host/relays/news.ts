// A Steam game's official announcements, each with the picture it leads with.
import type { Answer } from '../../bridge/contract.ts';
import type { NewsItem } from '../../bridge/host.ts';
import { readJson } from '../../common/bodies.ts';
import { isDigits, textOf, trimmed } from '../../common/records.ts';
import { SERVICES } from '../../common/services.ts';
import { CLAN_PLACEHOLDER, clanUrl, newsItemsIn, type SteamNewsItem } from '../../common/steam-news.ts';
import { diagReason, messageOf } from '../../common/words.ts';
import type { HostParts } from '../parts.ts';
import { READER_HEADERS } from '../web.ts';

/**
 * The request asks for ten, and the cut to four comes after sorting, so it keeps the newest of
 * those ten.
 */
const SHOWN = 4;

/** The ways a body names a picture; the first one that occurs anywhere in it wins. */
const LEAD_IMAGES = [
  /\[img\](https?:\/\/[^\]]*?)\[\/img\]/i,
  /<img[^<>]*?[^\w<>-]src\s*=\s*(?:"(https?:\/\/[^"<>]+)"|'(https?:\/\/[^'<>]+)')/i,
  new RegExp(String.raw`(${CLAN_PLACEHOLDER}[^\s"'[\]<{]+?\.(?:png|jpe?g|gif|webp))`, 'i'),
  /\[img\s*=\s*["']?(https?:\/\/[^"'\]\s]+)/i,
  /\[img\s+src\s*=\s*["'](https?:\/\/[^"']+)["']/i,
  /\[img\s+src\s*=\s*(https?:\/\/[^\]\s]+)/i,
];

/**
 * The order of the patterns decides, not the position in the body: an [img] tag near the end beats
 * an <img> element before it. The <img> pattern has one group for each kind of quote, hence the
 * second group. An empty text means no picture.
 */
export function newsLeadImage(body: string): string {
  for (const pattern of LEAD_IMAGES) {
    const found = pattern.exec(body);
    const address = found?.[1] ?? found?.[2];
    if (address) return clanUrl(address);
  }
  return '';
}

/**
 * A missing or unreadable date becomes 0, which sorts the item last.
 */
function newsItem({ title, url, date, feedlabel, contents }: SteamNewsItem): NewsItem {
  const body = textOf(contents);
  return {
    t: textOf(title),
    u: textOf(url),
    d: Number(date) || 0,
    s: textOf(feedlabel) || 'Community Announcements',
    c: body,
    img: newsLeadImage(body),
  };
}

export const createNews = ({ platform, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) => ({
  // Failures come back as an answer with ok false, so callers need no catch.
  async fetchNews(asked: number | string): Promise<Answer<{ items: NewsItem[] }>> {
    const appid = trimmed(asked);
    // The id goes into the query string as it is, so anything but digits, such as 570/../x, ends
    // here before a request is made.
    if (!isDigits(appid)) return { ok: false, error: 'No Steam app id.' };
    try {
      const response = await platform.web.fetch(
        `${SERVICES.steamApi}/ISteamNews/GetNewsForApp/v2/?appid=${appid}&count=10&maxlength=0&format=json&feeds=steam_community_announcements`,
        { headers: READER_HEADERS, timeoutMs: 20_000 },
      );
      if (!response.ok) {
        mainDiag(
          'steam',
          `news fetch failed for appid ${appid}: http ${response.status} from ISteamNews/GetNewsForApp`,
        );
        return { ok: false, error: `Steam returned ${response.status}` };
      }
      const items = newsItemsIn(await readJson(response)).map(newsItem);
      return { ok: true, items: items.sort((a, b) => b.d - a.d).slice(0, SHOWN) };
    } catch (error) {
      // This also catches a timeout and a body that cannot be read as JSON.
      mainDiag('steam', `news fetch failed: ${diagReason(error)}`);
      return { ok: false, error: messageOf(error) };
    }
  },
});
