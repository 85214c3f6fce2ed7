// What becomes of the focus when a window or menu opens or closes, and when the view changes.
import { on } from '../../core/events.ts';
import { glowFx } from '../../core/motion/glow.ts';
import { clearAllTilts } from '../../core/motion/tilt.ts';
import { byId } from '../../core/ui/dom.ts';
import { padSetTiltHost } from '../cursor/hover.ts';
import { padSetHoverClass } from '../cursor/marks.ts';
import { padMorphSync } from '../cursor/morph.ts';
import { USUAL_FRAME_SECONDS } from '../decide/motion.ts';
import { padStripGuardClear } from '../scroll/strip-guard.ts';
import { state } from '../state.ts';
import { padBackArmed, padPressed } from './buttons.ts';
import { padCandidates, padScope } from './candidates.ts';
import { dropFocus, padFocusTo } from './focus.ts';

const PAD_MODAL_SEL =
  '[role="dialog"], .friends-modal, .friend-menu, .shop-menu, .launcher-menu, .coll-menu, #run-menu';

const VIEW_SETTLE_MS = 180;

const padModalIsOpen = (modal: Element) => modal.matches('.open, #run-menu:not(.hidden)');

/** The page may still be fading in, so what is transparent counts unless it lies in a menu that is closed. */
function canReturnTo(element: HTMLElement | null): element is HTMLElement {
  const layer = element?.closest(PAD_MODAL_SEL);
  return element?.checkVisibility({ visibilityProperty: true }) === true && (!layer || padModalIsOpen(layer));
}

const padModalOpenSet = new Set<Element>();

/** What each layer was last opened from. A game is known by its key too: its tile may be built anew meanwhile. */
const openers = new Map<Element, { el: HTMLElement | null; key?: string }>();

const padIsDpadNav = () => state.padOn && state.padLastNav === 'dpad';

function dropTarget() {
  state.padTargetEl = null;
  state.padCandEl = null;
  padMorphSync(USUAL_FRAME_SECONDS);
}

function padModalOpened(modal: Element) {
  clearAllTilts();
  padSetHoverClass(null);
  padSetTiltHost(null);
  const opener = padPressed() ?? state.padFocusEl ?? state.padTargetEl;
  openers.delete(modal);
  if (padIsDpadNav() && !modal.contains(opener)) {
    openers.set(modal, { el: opener, key: opener?.closest<HTMLElement>('[data-game-key]')?.dataset.gameKey });
  }
  // Left behind the window, the focus would be what the next Cross presses.
  if (state.padFocusEl && !padScope().contains(state.padFocusEl)) dropFocus();
  glowFx.setTarget(null);
  dropTarget();
  if (padIsDpadNav() && modal.id === 'detail-modal') padFocusTo(byId('dt-play'));
}

/** A window may have closed as it opened the next one, which then leads back to where the first was opened. */
function placeBefore(modal: Element, scope: Element): HTMLElement | undefined {
  const { el = null, key } = openers.get(modal) ?? {};
  openers.delete(modal);
  const tiles = key ? scope.querySelectorAll<HTMLElement>(`[data-game-key="${CSS.escape(key)}"]`) : [];
  const place = [...tiles, el].find(canReturnTo);
  const before = el?.closest(PAD_MODAL_SEL);
  return place || !before || padModalIsOpen(before) ? place : placeBefore(before, scope);
}

function padModalClosed(modal: Element) {
  if (modal.contains(state.padFocusEl)) dropFocus();
  if (!openers.has(modal) || !padBackArmed() || !padIsDpadNav()) return;
  const scope = padScope();
  const target = placeBefore(modal, scope) ?? padCandidates(scope)[0]?.el;
  if (target) padFocusTo(target);
}

function noteLayer(modal: Element) {
  const isOpen = padModalIsOpen(modal);
  if (isOpen === padModalOpenSet.has(modal)) return;
  if (isOpen) padModalOpenSet.add(modal);
  else padModalOpenSet.delete(modal);
  document.body.classList.toggle('has-modal-open', padModalOpenSet.size > 0);
  if (isOpen) padModalOpened(modal);
  else padModalClosed(modal);
}

function resetForView() {
  dropFocus();
  state.padSteered = false;
  state.padScrollAnim = null;
  padStripGuardClear();
  state.padViewSettleUntil = performance.now() + VIEW_SETTLE_MS;
  dropTarget();
}

export function watchLayers() {
  for (const modal of document.querySelectorAll(PAD_MODAL_SEL)) noteLayer(modal);
  new MutationObserver(changes => {
    for (const { target } of changes) if (target instanceof Element && target.matches(PAD_MODAL_SEL)) noteLayer(target);
  }).observe(document.body, { subtree: true, attributeFilter: ['class'] });
  on('viewChanged', resetForView);
}
