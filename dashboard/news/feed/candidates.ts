// The pictures that may stand for an announcement, best first, and the memory of those that proved good.
import type { NewsItem } from '../../../bridge/host.ts';
import { distinct } from '../../../common/lists.ts';
import { art } from '../../art/api.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effAppid } from '../../core/stores/values.ts';
import { newsImages } from './body.ts';

/** The address that last won a walk, by `wnArtKey`. */
export const wnArtCache = new Map<string, string>();

export const wnArtKey = (game: LibraryGame, item: NewsItem) => item.u || `${effAppid(game)}|${item.t}`;

export function wnCacheArt(game: LibraryGame, item: NewsItem, url: string) {
  if (url) wnArtCache.set(wnArtKey(game, item), url);
}

/** What's New asks several times a second while art settles, and bodies are long. */
const picturesRead = new WeakMap<NewsItem, { body: string; urls: string[] }>();

function newsOwnImages(item: NewsItem): string[] {
  const read = picturesRead.get(item);
  if (read && read.body === item.c) return read.urls;
  const urls = distinct([item.img, ...(item.imgs ?? []), ...newsImages(item.c ?? '')]);
  picturesRead.set(item, { body: item.c, urls });
  return urls;
}

const steamWideArt = (game: LibraryGame) => [art.ask.steamHeroUrl(game), art.ask.steamFallbackArt(game)];
const wideArt = (game: LibraryGame) => distinct([...steamWideArt(game), art.ask.artSlotUrl(game, 'hero')]);

export const isWideNewsUrl = (url: string, game: LibraryGame | null) => game !== null && wideArt(game).includes(url);

/** The game's art never jumps ahead of an announcement's own untried picture. */
function wnCacheMayLead(item: NewsItem, url: string) {
  const own = newsOwnImages(item);
  return own.length === 0 || own.includes(url);
}

/** The remembered winner comes first when it is wide art, or whatever it is with `anyShape`. */
function withWinnerFirst(game: LibraryGame, item: NewsItem, urls: (string | undefined)[], anyShape = false) {
  const winner = wnArtCache.get(wnArtKey(game, item));
  const leads =
    winner && urls.includes(winner) && wnCacheMayLead(item, winner) && (anyShape || isWideNewsUrl(winner, game));
  return distinct(leads ? [winner, ...urls] : urls);
}

export function newsCandidates(game: LibraryGame, item: NewsItem): string[] {
  const wide = wideArt(game);
  const covers = [art.ask.steamCoverUrl(game), art.ask.artSlotUrl(game, 'grid')];
  return withWinnerFirst(game, item, [...newsOwnImages(item), ...wide, ...covers], wide.length === 0);
}

export const newsArticleCandidates = (game: LibraryGame, item: NewsItem) =>
  withWinnerFirst(game, item, [...newsOwnImages(item), ...wideArt(game)]);

/** The banner is as wide as the window: Steam's own wide art fits it better than most posts' pictures. */
export const newsHeroCandidates = (game: LibraryGame, item: NewsItem) =>
  withWinnerFirst(game, item, [...steamWideArt(game), ...newsOwnImages(item), ...wideArt(game)]);
