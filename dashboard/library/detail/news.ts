// The newest announcements of the detail window's game.
import type { NewsItem } from '../../../bridge/host.ts';
import { NEWS_SNAPSHOT } from '../../core/stores/baked.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effAppid } from '../../core/stores/values.ts';
import { byId } from '../../core/ui/dom.ts';
import { NEWS_UNREACHABLE, news } from '../../news/api.ts';
import { detail } from './game.ts';

/** Counts the renders: a late answer belongs to an earlier one. */
let dtNewsToken = 0;

/** With no items, the note in their place. */
function showNews(game: LibraryGame, items: NewsItem[], note: string) {
  // Cards are replaced, not added to, so stored and live items can be shown one after the other.
  byId('dt-news-row').replaceChildren(...(news.ask.buildNewsCards(game, items) ?? []));
  byId('dt-news-empty').textContent = items.length ? '' : note;
}

/**
 * Paints at once from the snapshot, then once more when the live answer is in. Without an app id
 * it stops after the first painting.
 */
export async function renderDetailNews(game: LibraryGame) {
  dtNewsToken += 1;
  const mine = dtNewsToken;
  const appid = effAppid(game);
  const stored = (appid && NEWS_SNAPSHOT[appid]) || [];
  const fetching = appid ? news.ask.fetchNewsLive(game) : null;

  byId('dt-news-sub').textContent = appid ? `For ${game.title}, from Steam Community Announcements` : '';
  const noFeed = "No news & events for this game. It isn't on Steam, so there's no announcements feed to show.";
  showNews(game, stored, appid ? '' : noFeed);
  if (!fetching) return;

  // A failure becomes null, which differs from an empty list: null gives the unreachable note, an
  // empty list the one saying there is no news.
  const live = await fetching.catch(() => null);
  // The token catches a second render for the same game, the comparison a window closed or changed
  // meanwhile.
  if (mine !== dtNewsToken || detail.game !== game) return;
  const none = 'No news & events for this game right now.';
  // An empty or failed answer keeps the stored items, and then no note shows.
  showNews(game, live?.length ? live : stored, live ? none : NEWS_UNREACHABLE);
}
