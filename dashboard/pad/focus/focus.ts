// Puts the D-pad's focus on a control: it becomes the target, is scrolled into view, and the cursor glides there.
import { ddCloseAll } from '../../core/ui/dropdowns.ts';
import { padSetFocusClass } from '../cursor/marks.ts';
import { centreOf } from '../decide/geometry.ts';
import { padEnsureVisible } from '../scroll/into-view.ts';
import { state } from '../state.ts';

/** What takes the keyboard when it is chosen; boxes to tick and pickers are pressed like buttons. */
export const isField = (element: Element) =>
  element.matches(
    'textarea, select, input:not([type="checkbox"], [type="radio"], [type="file"], [type="button"], [type="submit"])',
  );

/** A mouse closes an open choice list by pressing elsewhere; the controller by turning to another control. */
export function leaveChoiceList(next: Element) {
  if (!next.closest('.dd-menu, .dd-btn[aria-expanded="true"]')) ddCloseAll();
}

export function padFocusTo(element: HTMLElement) {
  leaveChoiceList(element);
  // A tile of the Library is an empty box until the focus reaches it.
  if (element.matches('.lib-tile')) element.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
  state.padLastNav = 'dpad';
  state.padSteered = false;
  state.padFocusEl = element;
  state.padTargetEl = element;
  state.padCandEl = null;
  state.padEnsureEl = element;
  padSetFocusClass(element);
  padEnsureVisible(element);
  const to = centreOf(element.getBoundingClientRect());
  state.padGlide = { from: state.padPos, to, t0: performance.now(), el: element };
  if (isField(element)) element.focus({ preventScroll: true });
}

export function dropFocus() {
  state.padFocusEl = null;
  state.padGlide = null;
  padSetFocusClass(null);
}
