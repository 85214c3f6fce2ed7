// Each game's news, What's New for the whole library, Deals and Quests.

import { on } from '../core/events.ts';
import { news } from './api.ts';
import { startBackTop, updateBackTop } from './back-top.ts';
import { dealsCache, restoreDealsCache } from './deals/cache.ts';
import { invalidateDealsVerdict, loadDeals, retryDeals, startDealsLoading } from './deals/load.ts';
import { dealsBannerPictures } from './deals/slides.ts';
import { startDealsView } from './deals/view.ts';
import { restoreDealsWatch } from './deals/watch.ts';
import { closeNewsDetail, startArticle } from './feed/article.ts';
import { fetchNewsLive } from './feed/live.ts';
import { buildNewsCards, renderNews, retryNews } from './feed/row.ts';
import { restoreQuests } from './quests/store.ts';
import { renderDailiesUnlessTyping, startQuests } from './quests/view.ts';
import { startWnHero, wnStopSlideshow } from './whats-new/hero.ts';
import { wnHydrateFeed } from './whats-new/store.ts';
import { loadWhatsNew, wnPrefetch } from './whats-new/sweep.ts';
import { retryPictures, wnRender } from './whats-new/view.ts';

// The rest of the dashboard gets the guarded drawing under the name renderDailies, so a call from
// there cannot wipe a field that is being typed in.
news.offer({
  renderNews,
  fetchNewsLive,
  buildNewsCards,
  closeNewsDetail,
  loadWhatsNew,
  wnRender,
  wnHydrateFeed,
  wnPrefetch,
  wnStopSlideshow,
  renderDailies: renderDailiesUnlessTyping,
  loadDeals,
  invalidateDealsVerdict,
  // Passed as a function because this runs on import, before startNews restores the cache; each
  // call reads the binding as it then stands.
  dealsCache: () => dealsCache,
  dealsBannerPictures,
  updateBackTop,
});

/**
 * Saved deals, watches and quests are read back before the views are started, so that the first
 * drawing has them.
 */
export function startNews() {
  restoreDealsCache();
  restoreDealsWatch();
  restoreQuests();
  startArticle();
  startWnHero();
  startDealsView();
  startDealsLoading();
  startQuests();
  startBackTop();
  // The arrow function drops whatever the event passes along, so each retry runs without
  // arguments.
  for (const retry of [retryNews, retryPictures, wnPrefetch, retryDeals]) on('networkBack', () => retry());
}
