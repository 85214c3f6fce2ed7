// The windows that stand over the page, and the keyboard's way through them.

const DIALOG = '[role="dialog"], .modal, .friends-modal, .setup-wizard';
const TABBABLE = 'a[href], button, input, select, textarea, [tabindex]';

const isOpen = (dialog: HTMLElement) => dialog.classList.contains('open') && dialog.offsetWidth > 0;

/** The open window that `element` lies in. */
export function openWindowAround(element: Element): HTMLElement | null {
  const dialog = element.closest<HTMLElement>(DIALOG);
  return dialog && isOpen(dialog) ? dialog : null;
}

/** The browser keeps this list up to date; the controller reads it in every frame. */
const opened = document.getElementsByClassName('open') as HTMLCollectionOf<HTMLElement>;

/** From the bottom up, in the page's order: all have one height, so the last one lies on top. */
export const openWindows = () => [...opened].filter(element => element.matches(DIALOG));

export const topWindow = () => openWindows().findLast(isOpen) ?? null;

const canTabTo = (element: HTMLElement) =>
  element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility({ visibilityProperty: true });

/** Tab goes round within the window on top: what lies behind it cannot be seen. */
function keepTabInside(event: KeyboardEvent) {
  if (event.key !== 'Tab' || event.defaultPrevented) return;
  const dialog = topWindow();
  if (!dialog) return;
  const controls = [...dialog.querySelectorAll<HTMLElement>(TABBABLE)];
  const [first, last] = [controls.find(canTabTo), controls.findLast(canTabTo)];
  const focused = document.activeElement;
  const ends = event.shiftKey ? [dialog, first] : [last];
  if (dialog.contains(focused) && !ends.some(end => end === focused)) return;
  event.preventDefault();
  (event.shiftKey ? last : first)?.focus();
}

/** How far a key scrolls, in heights of what scrolls. */
const SCROLL_KEYS: Record<string, number> = { ArrowDown: 0.12, ArrowUp: -0.12, PageDown: 0.85, PageUp: -0.85 };

const isScroller = (element: Element) =>
  element.scrollHeight > element.clientHeight && ['auto', 'scroll'].includes(getComputedStyle(element).overflowY);

/** The keyboard rests on the window itself, or on a tab or the close button, which lie outside the part that scrolls. */
function scrollByKey(event: KeyboardEvent) {
  const share = SCROLL_KEYS[event.key];
  const dialog = share && !event.defaultPrevented && topWindow();
  const focused = document.activeElement;
  if (!dialog || focused?.matches('input, select, textarea')) return;
  const scrollers = [...dialog.querySelectorAll('*')].filter(isScroller);
  if (scrollers.some(scroller => scroller.contains(focused))) return;
  const [longest] = scrollers.sort((a, b) => b.clientHeight - a.clientHeight);
  longest?.scrollBy({ top: share * longest.clientHeight, behavior: event.repeat ? 'instant' : 'smooth' });
  event.preventDefault();
}

const markPage = () => document.body.classList.toggle('behind-window', openWindows().length > 0);

/** Where the keyboard was before each window opened. */
const focusedBefore = new WeakMap<HTMLElement, Element | null>();

/** The keyboard goes on inside the window. */
export function showWindow(dialog: HTMLElement) {
  if (!dialog.classList.contains('open')) focusedBefore.set(dialog, document.activeElement);
  dialog.classList.add('open');
  markPage();
  dialog.tabIndex = -1;
  dialog.focus({ preventScroll: true });
}

/** The keyboard goes on where it was before. */
export function hideWindow(dialog: HTMLElement) {
  dialog.classList.remove('open');
  markPage();
  const before = focusedBefore.get(dialog);
  if (before instanceof HTMLElement) before.focus({ preventScroll: true });
}

export function startWindows() {
  document.addEventListener('keydown', keepTabInside);
  document.addEventListener('keydown', scrollByKey);
}
