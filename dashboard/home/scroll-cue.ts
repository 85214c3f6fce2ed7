// The hint that more lies below Home's first screen, and the dice beside it.

import { currentView } from '../core/shell/views.ts';
import { ensureAudio } from '../core/sound/sounds.ts';
import { byId } from '../core/ui/dom.ts';

/** From here on the page counts as scrolled; less than this below the window is not worth a hint. */
const WORTH_PX = 120;

export function updateScrollDown() {
  const onHome = currentView === 'home';
  const belowPx = document.documentElement.scrollHeight - innerHeight - scrollY;
  byId('btn-dice-home').classList.toggle('hidden', !onHome);
  byId('btn-scroll-down').classList.toggle('hidden', !(onHome && scrollY < WORTH_PX && belowPx > WORTH_PX));
}

function scrollOn() {
  ensureAudio();
  const news = byId('news-zone');
  if (news.classList.contains('hidden')) scrollBy({ top: Math.round(0.8 * innerHeight), behavior: 'smooth' });
  else news.scrollIntoView({ behavior: 'smooth', block: 'start' });
}

export function startScrollCue() {
  byId('btn-scroll-down').addEventListener('click', scrollOn);
  addEventListener('scroll', updateScrollDown, { passive: true });
  addEventListener('resize', updateScrollDown);
  // The first game, its achievements and its news make the page longer when they arrive.
  new ResizeObserver(updateScrollDown).observe(byId('view-home'));
}
