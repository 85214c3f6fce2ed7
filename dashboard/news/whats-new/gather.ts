// Which games a sweep asks for news, and how: a few at a time, and not past its deadline.
import type { NewsItem } from '../../../bridge/host.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { isPinned } from '../../core/stores/pins.ts';
import { effAppid, hoursNumber } from '../../core/stores/values.ts';

const WN_MAX_GAMES = 48;
const WN_CONCURRENCY = 4;
const WN_SWEEP_MS = 90_000;

export const isPriority = (game: LibraryGame) => game.installed || isPinned(game);

/** Pinned and installed games in the library's order, then the most played; each Steam app once. */
export function wnGamesPriority(library: LibraryGame[]): LibraryGame[] {
  const taken = new Set([0]);
  const take = (game: LibraryGame) => !taken.has(effAppid(game)) && taken.add(effAppid(game));
  const head = library.filter(isPriority).filter(take);
  const tail = library.filter(take).sort((a, b) => hoursNumber(b.hours) - hoursNumber(a.hours));
  return [...head, ...tail].slice(0, WN_MAX_GAMES);
}

/** The other games are asked only when every priority game has answered. Counts how the requests ended. */
export async function gatherNews(
  games: LibraryGame[],
  fetchNews: (game: LibraryGame) => Promise<NewsItem[]>,
  arrived: (items: NewsItem[], game: LibraryGame) => void,
) {
  const deadline = Date.now() + WN_SWEEP_MS;
  const counts = { fetchOk: 0, fetchFail: 0 };

  async function work(queue: LibraryGame[]) {
    for (let game = queue.shift(); game && Date.now() <= deadline; game = queue.shift()) {
      const items = await fetchNews(game).catch(() => null);
      counts[items ? 'fetchOk' : 'fetchFail'] += 1;
      if (items?.length) arrived(items, game);
    }
  }
  const wnFetchBatch = (queue: LibraryGame[]) =>
    Promise.allSettled(Array.from({ length: WN_CONCURRENCY }, () => work(queue)));

  const rest = games.filter(game => !isPriority(game));
  await wnFetchBatch(games.filter(isPriority));
  await wnFetchBatch(rest);
  return counts;
}
