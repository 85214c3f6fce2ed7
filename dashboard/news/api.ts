// What the rest of the page may ask of news, What's New, Deals and Quests.
import type { NewsItem } from '../../bridge/host.ts';
import { feature } from '../core/feature.ts';
import type { LibraryGame } from '../core/stores/model.ts';

interface DealsItem {
  appid?: number | string;
  name?: string;
  title?: string;
}

export const NEWS_UNREACHABLE = 'News & events could not be loaded just now.';

export const news = feature<{
  renderNews(game: LibraryGame): void;
  /** Newest official announcements; rejects on failure. */
  fetchNewsLive(game: LibraryGame): Promise<NewsItem[]>;
  /** Cards for the newest four; each opens its article. */
  buildNewsCards(game: LibraryGame, items: NewsItem[]): HTMLElement[];
  closeNewsDetail(): void;

  loadWhatsNew(): void;
  /** Rebuilds the feed when it would look different. */
  wnRender(): void;
  wnHydrateFeed(): void;
  wnPrefetch(): void;
  wnStopSlideshow(): void;
  renderDailies(): void;
  loadDeals(force?: boolean): void;
  /** After a sign-in: what was loaded without it no longer counts as fresh. */
  invalidateDealsVerdict(): void;
  /** The rows of Deals as last loaded; their art is resolved with the library's. */
  dealsCache(): { wishlist?: DealsItem[]; specials?: DealsItem[] } | null;
  dealsBannerPictures(): string[];
  updateBackTop(): void;
}>('news', ['fetchNewsLive']);
