// What the rest of the page may ask of news, What's New, Deals and Quests.
import type { NewsItem } from '../../bridge/host.ts';
import { feature } from '../core/feature.ts';
import type { LibraryGame } from '../core/stores/model.ts';

export const news = feature<{
  renderNews(game: LibraryGame): void;
  /** Newest official announcements; rejects on failure. */
  fetchNewsLive(game: LibraryGame): Promise<NewsItem[]>;
  newsByDateDesc(items: NewsItem[]): NewsItem[];
  newsCandidates(game: LibraryGame, item: NewsItem): string[];
  wireNewsImg(image: HTMLImageElement, candidates: string[], resolved: () => void, game: LibraryGame): void;
  newsPlainText(body: string): string;
  fmtDate(seconds: number): string;
  openNewsDetail(game: LibraryGame, item: NewsItem): void;
  closeNewsDetail(): void;

  loadWhatsNew(): void;
  wnHydrateFeed(): void;
  wnPrefetch(): void;
  wnStopSlideshow(): void;
  renderDailies(): void;
  loadDeals(force?: boolean): void;
  showDeals(): void;
  updateBackTop(): void;
}>();
