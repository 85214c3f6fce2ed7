// The cards of What's New. They are rebuilt only when they would look different.
import { counted } from '../../../common/words.ts';
import { effAppid } from '../../core/stores/values.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { keepingFocus } from '../../core/ui/keep-focus.ts';
import { openNewsDetail } from '../feed/article.ts';
import { excerptOf, newsPlainText } from '../feed/body.ts';
import { newsCandidates } from '../feed/candidates.ts';
import { wnDateStr } from '../feed/dates.ts';
import { wireNewsCardImg } from './card-picture.ts';
import { createFailureMemory } from './failures.ts';
import { keyOfStory, type Story, wnCardPainted, wnState } from './feed.ts';
import { forgetDroppedSlides, wnRefreshSlides } from './hero.ts';

const SKELETONS = 6;
/** More than a card's two lines ever show. A whole body would be laid out for nothing. */
const EXCERPT_LENGTH = 400;

let wnLastRenderSig: string | null = null;

const failures = createFailureMemory(() => {
  wnLastRenderSig = null;
  wnRender();
});

const skeleton = () =>
  el(
    'div',
    { className: 'wn-card wn-skeleton glass', 'aria-hidden': 'true' },
    el('span', { className: 'pic grad-epic' }),
    el('span', { className: 'body' }, el('i'), el('i'), el('i')),
  );

function card(story: Story, cands: string[]) {
  const { g, it } = story;
  const image = el('img', { alt: '' });
  const hasPicture = wireNewsCardImg(image, cands, story, failures);
  return el(
    'button',
    {
      className: 'wn-card glass',
      'data-focus': keyOfStory(story),
      onclick: () => openNewsDetail(g, it),
    },
    el(
      'span',
      { className: `pic on-art ${g.grad || 'grad-epic'}`, 'aria-hidden': 'true' },
      el('i', {}, g.title),
      hasPicture && image,
    ),
    el(
      'span',
      { className: 'body' },
      el('span', { className: 'date' }, wnDateStr(it.d)),
      el('b', {}, it.t || 'News article'),
      el('span', { className: 'game' }, g.title),
      el('span', { className: 'text' }, excerptOf(newsPlainText(it.c ?? ''), EXCERPT_LENGTH)),
    ),
  );
}

/** The same before and after a card has painted its first candidate, so that this earns no rebuild. */
function signatureOf(story: Story, cands: string[]) {
  const key = keyOfStory(story);
  const chosen = wnCardPainted.get(key) ?? cands[0] ?? '';
  const upgrade = chosen === cands[0] ? '' : cands[0];
  return [key, chosen, upgrade, cands.length, cands.filter(url => url !== chosen)];
}

function countLine(stories: Story[]) {
  if (stories.length === 0) return '';
  const games = new Set(stories.map(({ g }) => effAppid(g)));
  return `${counted(stories.length, 'announcement')} from ${counted(games.size, 'game')}, newest first`;
}

/** The next render tries the pictures again that could not be loaded. */
export function retryPictures() {
  if (failures.forgetFailures()) wnLastRenderSig = null;
  forgetDroppedSlides();
}

export function wnRender() {
  const { items, loading } = wnState;
  const count = byId('wn-count');
  // Screen readers announce every write of it.
  if (count.textContent !== countLine(items)) count.textContent = countLine(items);
  const listed = items.map(story => [story, newsCandidates(story.g, story.it)] as const);
  const signature = JSON.stringify([loading, listed.map(entry => signatureOf(...entry))]);
  if (signature !== wnLastRenderSig) {
    wnLastRenderSig = signature;
    const isWaiting = loading && items.length === 0;
    const cards = isWaiting ? Array.from({ length: SKELETONS }, skeleton) : listed.map(entry => card(...entry));
    const grid = byId('wn-feed');
    keepingFocus(grid, () => grid.replaceChildren(...cards));
    byId('wn-empty').classList.toggle('hidden', cards.length > 0);
  }
  wnRefreshSlides();
}
