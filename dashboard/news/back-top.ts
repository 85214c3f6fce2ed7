// The button that glides a long view back to its top.
import { currentView } from '../core/shell/views.ts';
import { ensureAudio } from '../core/sound/sounds.ts';
import type { ViewName } from '../core/stores/model.ts';
import { byId } from '../core/ui/dom.ts';

/**
 * Scrolling does not report a change of view, so whoever switches views must call updateBackTop
 * too.
 */
const LONG_VIEWS: ViewName[] = ['library', 'collections', 'whatsnew'];
const SHOWN_BELOW_PX = 300;

export function updateBackTop() {
  // In the library, 300 px still hides the button and 301 shows it.
  byId('btn-back-top').classList.toggle('show', LONG_VIEWS.includes(currentView) && scrollY > SHOWN_BELOW_PX);
}

export function startBackTop() {
  addEventListener('scroll', updateBackTop, { passive: true });
  byId('btn-back-top').addEventListener('click', () => {
    ensureAudio();
    scrollTo({ top: 0, behavior: 'smooth' });
  });
  // Sets the button right before any scroll event has come.
  updateBackTop();
}
