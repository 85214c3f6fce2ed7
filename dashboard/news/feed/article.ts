// The window in which one announcement is read.
import type { NewsItem } from '../../../bridge/host.ts';
import { isWebAddress } from '../../../common/urls.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { type ArticlePart, articleParts } from './body.ts';
import { newsArticleCandidates, wnCacheArt } from './candidates.ts';
import { fmtDate } from './dates.ts';
import { endWalk, wireNewsImg } from './walk.ts';

const NO_TEXT = 'No announcement text was included with this post. Open the original article to read it.';

/** `tell` learns which picture is shown, or "" for none, when that is not the first one. */
function paintHeader(game: LibraryGame, item: NewsItem, urls: string[], tell: (url: string) => void) {
  const image = byId<HTMLImageElement>('news-hero');
  const placeholder = byId('news-hero-ph');
  const showPlaceholder = () => {
    image.classList.add('hidden');
    placeholder.className = game.grad || 'grad-epic';
  };
  // The body was already painted on the guess that the first address wins. Only another winner
  // calls for a second painting, so that the picture now in the header is left out of the text and
  // the first one may return to it.
  const takeWinner = (url: string) => {
    wnCacheArt(game, item, url);
    if (url !== urls[0]) tell(url);
  };
  const onFail = () => {
    showPlaceholder();
    // With no header picture, nothing has to be left out of the body any more.
    tell('');
  };
  // All articles share this one image element, so the walk of the article before must end before
  // its `src` is touched.
  endWalk(image);
  // Or the last article's picture would stay until this one has loaded.
  image.removeAttribute('src');
  // No `tell` is needed here: the body was painted without a header picture to begin with.
  if (!urls[0]) return showPlaceholder();
  placeholder.className = 'hidden';
  image.classList.remove('hidden');
  image.src = urls[0];
  // With `wideOnly` a portrait is not taken even as the last resort; the placeholder shows
  // instead.
  wireNewsImg(image, urls, takeWinner, game, { wideOnly: true, onFail });
}

function elementFor(part: ArticlePart) {
  // The split keeps each line break at the end of its line: "One\nTwo" becomes the spans "One\n"
  // and "Two".
  if ('text' in part) return el('p', {}, ...part.text.split(/(?<=\n)/).map(line => el('span', {}, line)));
  const image = el('img', { alt: '', loading: 'lazy', src: part.picture });
  image.addEventListener('error', () => image.remove());
  return image;
}

/**
 * The link element is reused, so an address that is not a web address must also clear the `href`
 * of the article before.
 */
function pointLinkAt(url: string) {
  const link = byId<HTMLAnchorElement>('news-link');
  link.classList.toggle('hidden', !isWebAddress(url));
  if (isWebAddress(url)) link.href = url;
  else link.removeAttribute('href');
}

export function openNewsDetail(game: LibraryGame, item: NewsItem) {
  byId('news-date').textContent = fmtDate(item.d);
  byId('news-title').textContent = item.t;
  byId('news-source').textContent = `${item.s || 'Steam'} · ${game.title}`;
  const urls = newsArticleCandidates(game, item);
  const paintBody = (headerPicture?: string) => {
    const parts = articleParts({ ...item, c: item.c ?? '' }, headerPicture);
    byId('news-body').replaceChildren(...(parts.length ? parts : [{ text: NO_TEXT }]).map(elementFor));
  };
  // Comes before the header, so that a repaint asked for by `tell` is the one that stays.
  paintBody(urls[0]);
  paintHeader(game, item, urls, paintBody);
  pointLinkAt(item.u);
  showWindow(byId('news-modal'));
  // The window is reused and would otherwise open where the last article was left.
  byId('news-scroll').scrollTop = 0;
  byId('news-close').focus();
}

export const closeNewsDetail = () => hideWindow(byId('news-modal'));

export function startArticle() {
  byId('news-close').addEventListener('click', closeNewsDetail);
  dismissOnScrim(byId('news-modal'), closeNewsDetail);
}
