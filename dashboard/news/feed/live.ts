// A game's newest official announcements: through the host, or from Steam itself where there is none.
import type { NewsItem } from '../../../bridge/host.ts';
import { AGG_DOMAINS, SERVICES } from '../../../common/services.ts';
import { newsItemsIn, type SteamNewsItem } from '../../../common/steam-news.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effAppid } from '../../core/stores/values.ts';
import { newsImages } from './body.ts';

/**
 * Ends only the wait: the request itself is not cancelled, and an answer that comes later is
 * ignored.
 */
const WN_REQ_TIMEOUT_MS = 25_000;
export const NEWS_PER_GAME = 4;

/**
 * Sorts a copy, so the caller's list keeps its order. An item without a date counts as 0 and goes
 * last.
 */
export const newsByDateDesc = (items: readonly NewsItem[] = []) => items.toSorted((a, b) => (b.d || 0) - (a.d || 0));

/**
 * The order of the checks matters: an aggregator's address is refused before its label can speak
 * for it. After that an announcement address is enough, and otherwise the label must contain
 * "steam", "official" or a title word of four or more characters. "Half-Life 2" gives "half" and
 * "life"; the "2" is too short to count.
 */
function newsItemOfficial({ url, feedlabel }: SteamNewsItem, gameTitle: string): boolean {
  const address = (url ?? '').toLowerCase();
  if (AGG_DOMAINS.some(domain => address.includes(domain))) return false;
  if (address.includes('steam_community_announcements')) return true;
  const label = (feedlabel ?? '').toLowerCase();
  const titleWords = gameTitle.toLowerCase().match(/[a-z0-9]{4,}/g) ?? [];
  return ['steam', 'official', ...titleWords].some(word => label.includes(word));
}

/**
 * Whichever settles first decides. Clearing the timer in `finally` covers success and failure
 * alike, so no timer outlives its request.
 */
function wnWithTimeout<Value>(promise: Promise<Value>, ms: number): Promise<Value> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('news timeout')), ms);
    promise.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
}

/**
 * A missing answer and a refused one both reject. An accepted answer without items gives an empty
 * list, which renderNews takes as "nothing posted" and not as a failure.
 */
async function throughHost(game: LibraryGame): Promise<NewsItem[]> {
  const answer = await askHost('fetchNews', effAppid(game));
  if (!answer?.ok) throw new Error('news');
  return answer.items ?? [];
}

const newsItem = ({ title, url, date, feedlabel, contents }: SteamNewsItem): NewsItem => ({
  t: title ?? '',
  u: url ?? '',
  d: date ?? 0,
  s: feedlabel || 'Steam',
  c: contents ?? '',
  img: newsImages(contents ?? '')[0] ?? '',
});

async function fromSteam(game: LibraryGame): Promise<NewsItem[]> {
  const response = await fetch(
    `${SERVICES.steamApi}/ISteamNews/GetNewsForApp/v2/?appid=${effAppid(game)}&count=20&maxlength=0&format=json`,
  );
  if (!response.ok) throw new Error('news');
  const listed = newsItemsIn(await response.json());
  const official = listed.filter(item => newsItemOfficial(item, game.title));
  if (official.length === 0) throw new Error('empty');
  // Sorting comes before cutting, so the four kept are the newest of the official items.
  return newsByDateDesc(official.map(newsItem)).slice(0, NEWS_PER_GAME);
}

/** Always settles in time, so that one hung request stalls neither a row nor a sweep. */
export const fetchNewsLive = (game: LibraryGame) =>
  wnWithTimeout(desktop?.fetchNews ? throughHost(game) : fromSteam(game), WN_REQ_TIMEOUT_MS);
