// What the rest of the page may ask of news, What's New, Deals and Quests.
import type { NewsItem } from '../../bridge/host.ts';
import { feature } from '../core/feature.ts';
import type { LibraryGame } from '../core/stores/model.ts';

interface DealsItem {
  appid?: number | string;
  name?: string;
  title?: string;
}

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
  /** Rebuilds the feed when it would look different. */
  wnRender(): void;
  wnHydrateFeed(): void;
  wnPrefetch(): void;
  wnStopSlideshow(): void;
  renderDailies(): void;
  loadDeals(force?: boolean): void;
  /** The rows of Deals as last loaded; their art is resolved with the library's. */
  dealsCache(): { wishlist?: DealsItem[]; specials?: DealsItem[] } | null;
  /** After a Steam sign-in: what Deals concluded about the wishlist before it no longer holds. */
  invalidateDealsVerdict(): void;
  showDeals(): void;
  updateBackTop(): void;
}>('news', ['fetchNewsLive']);
