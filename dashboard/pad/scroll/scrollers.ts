// Finds what scrolls around an element.
import { zoomOf } from '../../core/ui/dom.ts';
import { topWindow } from '../../core/ui/windows.ts';

const LEAST_OVERFLOW_PX = 4;

const overflows = (element: Element, axis: 'x' | 'y') =>
  (axis === 'x' ? element.scrollWidth - element.clientWidth : element.scrollHeight - element.clientHeight) >
  LEAST_OVERFLOW_PX;

export function innerScroller(from: Element | null, axis: 'x' | 'y'): Element | null {
  for (
    let element = from;
    element && element !== document.body && element !== document.documentElement;
    element = element.parentElement
  ) {
    const { overflowX, overflowY } = getComputedStyle(element);
    if (['auto', 'scroll'].includes(axis === 'x' ? overflowX : overflowY) && overflows(element, axis)) return element;
  }
  return null;
}

/** The page keeps its place behind a window. */
export function padScroller(element: Element | null): Element | null {
  const page = document.documentElement;
  return innerScroller(element, 'y') ?? (!topWindow() && overflows(page, 'y') ? page : null);
}

/** The page itself never scrolls sideways. */
export const padScrollerX = (element: Element | null) => innerScroller(element, 'x');

/** Window pixels as a scroller counts them; Large text makes its own larger. */
export const inScrollUnits = (px: number, scroller: Element) =>
  scroller === document.documentElement ? px : px / zoomOf(scroller);
