// Where the D-pad may stop.
import { topWindow } from '../../core/ui/windows.ts';
import { hasSize, PAD_INTERACTIVE, padTargetExcluded } from '../targets.ts';

export interface Candidate {
  el: HTMLElement;
  r: DOMRect;
}

/** What bounds the controller now: the menu of a running app, else the window on top, else the page. */
export const padScope = (): HTMLElement =>
  document.querySelector<HTMLElement>('#run-menu:not(.hidden)') ?? topWindow() ?? document.body;

/** The first index whose tile is `isPast` a line; tiles that are not laid out yet come last. */
function firstPast(tiles: HTMLCollection, isPast: (box: DOMRect) => boolean) {
  let [low, high] = [0, tiles.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    const box = (tiles[middle] as Element).getBoundingClientRect();
    if (box.height === 0 || isPast(box)) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** A grid holds thousands of tiles; only those within a window's height of `around` can be the next stop. */
function nearTiles({ children }: Element, around: Pick<DOMRect, 'top' | 'bottom'>) {
  const first = firstPast(children, ({ bottom }) => bottom > around.top - innerHeight);
  const end = firstPast(children, ({ top }) => top > around.bottom + innerHeight);
  return Array.from({ length: Math.max(0, end - first) }, (_, index) => children[first + index] as Element);
}

const isStop = (element: Element): element is HTMLElement =>
  (element.matches(PAD_INTERACTIVE) || (element.hasAttribute('tabindex') && (element as HTMLElement).tabIndex >= 0)) &&
  !element.matches(':disabled') &&
  !padTargetExcluded(element);

/** In the page's order; those that are scrolled away too. */
export function padCandidates(scope: Element = padScope(), around = { top: 0, bottom: innerHeight }): Candidate[] {
  const found: Candidate[] = [];
  const visit = (parent: Element) => {
    for (const element of parent.matches('.lib-grid, #friends-list') ? nearTiles(parent, around) : parent.children) {
      if (element.matches('svg, .hidden, [hidden], [role="dialog"]:not(.open)')) continue;
      if (isStop(element)) {
        const r = element.getBoundingClientRect();
        if (hasSize(r) && element.checkVisibility({ visibilityProperty: true })) found.push({ el: element, r });
      }
      visit(element);
    }
  };
  visit(scope);
  return found;
}
