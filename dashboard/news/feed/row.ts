// A game's news cards, and their row under the Home strip.
import type { NewsItem } from '../../../bridge/host.ts';
import { SERVICES } from '../../../common/services.ts';
import { missedNetwork } from '../../core/network.ts';
import { NEWS_SNAPSHOT } from '../../core/stores/baked.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effAppid } from '../../core/stores/values.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { NEWS_UNREACHABLE } from '../api.ts';
import { openNewsDetail } from './article.ts';
import { excerptOf, newsPlainText } from './body.ts';
import { newsCandidates, wnCacheArt } from './candidates.ts';
import { fmtDate } from './dates.ts';
import { fetchNewsLive, NEWS_PER_GAME, newsByDateDesc } from './live.ts';
import { wireNewsImg } from './walk.ts';

/** Counts the renders: a late answer belongs to an earlier one. */
let newsToken = 0;
/** Asks once more for the news that the row is missing; null when Steam has answered. */
let askAgain: (() => void) | null = null;

/** Doubled after each failure: Steam's news may be down for a while. */
const FIRST_RETRY_MS = 30_000;

type CardWords = Record<'date' | 'title' | 'excerpt' | 'source' | 'action', string>;

const card = ({ date, title, excerpt, source, action }: CardWords, onclick: () => void, picture?: HTMLElement) =>
  el(
    'button',
    { className: 'news-card glass', onclick },
    picture,
    el(
      'span',
      { className: 'body' },
      el('span', { className: 'date' }, date),
      el('b', {}, title),
      excerpt && el('p', {}, excerpt),
      el('span', { className: 'foot' }, el('span', {}, source), el('em', {}, action)),
    ),
  );

/**
 * The element must start with `urls[0]` as its source, because wireNewsImg judges what is already
 * loading before it moves on to the next address. Without candidates there is no element at all,
 * so the card has no empty frame.
 */
function pictureOf(game: LibraryGame, item: NewsItem, remembers: boolean) {
  const urls = newsCandidates(game, item);
  if (urls.length === 0) return undefined;
  const image = el('img', { className: 'pic', alt: '', loading: 'lazy', src: urls[0] });
  wireNewsImg(image, urls, remembers ? url => wnCacheArt(game, item, url) : null, game);
  return image;
}

/** With `remembers`, a picture that proves good leads its announcement's candidates from then on. */
export const buildNewsCards = (game: LibraryGame, items: NewsItem[], remembers = false) =>
  newsByDateDesc(items)
    .slice(0, NEWS_PER_GAME)
    .map(item => {
      const words = {
        date: fmtDate(item.d),
        title: item.t || 'News article',
        excerpt: excerptOf(newsPlainText(item.c ?? '')),
        source: item.s || 'Steam',
        action: 'Read update',
      };
      return card(words, () => openNewsDetail(game, item), pictureOf(game, item, remembers));
    });

/**
 * Stands in the row only when the live request was answered with an empty list and no shipped news
 * is on show.
 */
function noNewsCard(game: LibraryGame) {
  const words = {
    date: 'Steam Community Announcements',
    title: `No recent official news for ${game.title} yet`,
    excerpt: 'Nothing posted lately. Check the Steam news hub for the latest announcements.',
    source: 'Steam',
    action: 'Open Steam news',
  };
  return card(words, () => open(`${SERVICES.steamStore}/news/app/${effAppid(game)}`, '_blank', 'noopener'));
}

/**
 * Replaces cards and note together, so a call without a note also clears the message of an earlier
 * failure.
 */
function showRow(cards: HTMLElement[], note = '') {
  byId('news-row').replaceChildren(...cards);
  byId('news-empty').textContent = note;
}

/**
 * Shows the shipped news at once, then asks for live news to replace it. A failed or empty answer
 * leaves shipped cards standing. The returned promise covers the first request only; retries run
 * on their own timer.
 */
export async function renderNews(game: LibraryGame) {
  // Counted up before the check for an app id, so that a game without one also makes the answers
  // still under way for the previous game stale.
  const mine = ++newsToken;
  const appid = effAppid(game);
  byId('news-zone').classList.toggle('hidden', !appid);
  if (!appid) return;
  byId('news-sub').textContent = `For ${game.title}, from Steam Community Announcements`;
  const shipped = buildNewsCards(game, NEWS_SNAPSHOT[appid] ?? [], true);
  showRow(shipped);

  async function ask(retryMs: number): Promise<void> {
    // While a request is under way there is nothing to repeat, so retryNews cannot start a second
    // one beside it.
    askAgain = null;
    // Null stands for failure and an empty list for an answer without news. The lines below depend
    // on that difference: only null leads to a retry.
    const live = await fetchNewsLive(game).catch(() => null);
    // Another game may have been rendered during the wait. Leaving here keeps a late answer from
    // overwriting its row or its `askAgain`.
    if (mine !== newsToken) return;
    if (live?.length) return showRow(buildNewsCards(game, live, true));
    if (!shipped.length) showRow(live ? [noNewsCard(game)] : [], live ? '' : NEWS_UNREACHABLE);
    if (live) return;
    missedNetwork();
    // The timer and retryNews share this function. Whichever calls it first makes `ask` clear
    // `askAgain`, so the other finds a different value and does nothing. The waits grow from 30 s
    // to 60 s and 120 s, and a retry by hand doubles the next one too.
    const again = () => void (askAgain === again && ask(2 * retryMs));
    askAgain = again;
    setTimeout(again, retryMs);
  }
  await ask(FIRST_RETRY_MS);
}

export const retryNews = () => askAgain?.();
