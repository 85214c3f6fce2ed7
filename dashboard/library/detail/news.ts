// The newest announcements of the detail window's game.
import type { NewsItem } from '../../../bridge/host.ts';
import { NEWS_SNAPSHOT } from '../../core/stores/baked.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { news } from '../../news/api.ts';
import { detail } from './game.ts';

const CARDS = 4;
const EXCERPT_LENGTH = 200;

/** Counts the renders: a late answer belongs to an earlier one. */
let dtNewsToken = 0;

/** Ends between two words. */
export const excerptOf = (text: string) =>
  text.length > EXCERPT_LENGTH ? `${text.slice(0, EXCERPT_LENGTH).replace(/\s\S*$/, '')}…` : text;

function pictureOf(game: LibraryGame, item: NewsItem) {
  const candidates = news.ask.newsCandidates(game, item) ?? [];
  if (candidates.length === 0) return null;
  const image = el('img', { className: 'pic', alt: '', loading: 'lazy' });
  news.ask.wireNewsImg(image, candidates, () => {}, game);
  return image;
}

export function buildDetailNewsCard(game: LibraryGame, item: NewsItem) {
  const excerpt = excerptOf(news.ask.newsPlainText(item.c) ?? '');
  return el(
    'button',
    {
      className: 'news-card glass',
      'aria-label': item.t || 'News article',
      onclick: () => news.ask.openNewsDetail(game, item),
    },
    pictureOf(game, item),
    el(
      'span',
      { className: 'body' },
      el('span', { className: 'date' }, news.ask.fmtDate(item.d) ?? ''),
      el('b', {}, item.t),
      excerpt && el('p', {}, excerpt),
      el('span', { className: 'foot' }, el('span', {}, item.s || 'Steam'), el('em', {}, 'Read update')),
    ),
  );
}

/** With no items, the note in their place. */
function showNews(game: LibraryGame, items: NewsItem[], note: string) {
  const newest = news.ask.newsByDateDesc(items) ?? [];
  byId('dt-news-row').replaceChildren(...newest.slice(0, CARDS).map(item => buildDetailNewsCard(game, item)));
  byId('dt-news-empty').textContent = items.length ? '' : note;
}

export async function renderDetailNews(game: LibraryGame) {
  dtNewsToken += 1;
  const mine = dtNewsToken;
  const appid = game.appid || game.steamAppid;
  const stored = (appid && NEWS_SNAPSHOT[appid]) || [];
  const fetching = appid ? news.ask.fetchNewsLive(game) : null;

  // Without anybody to read news, nothing can be said about them.
  byId('dt-news').classList.toggle('hidden', fetching === undefined && stored.length === 0);
  byId('dt-news-sub').textContent = appid ? `For ${game.title}, from Steam Community Announcements` : '';
  const noFeed = "No news & events for this game. It isn't on Steam, so there's no announcements feed to show.";
  showNews(game, stored, appid ? '' : noFeed);
  if (!fetching) return;

  const live = (await fetching.catch(() => null)) ?? [];
  if (mine !== dtNewsToken || detail.game !== game) return;
  showNews(game, live.length ? live : stored, 'No news & events for this game right now.');
}
