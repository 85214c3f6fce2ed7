// The classes by which the style sheets show the controller's focus and hover. One element wears each at a time.
import { padFaceEl } from '../targets.ts';

function movingClass(name: string) {
  let wearer: Element | null = null;
  return (next: Element | null) => {
    if (next === wearer) return;
    wearer?.classList.remove(name);
    wearer = next;
    wearer?.classList.add(name);
  };
}

const moveRing = movingClass('pad-focused');

export const padSetFocusClass = (element: HTMLElement | null) => moveRing(element && padFaceEl(element));

export const padSetHoverClass = movingClass('pad-hover');

/** A mark that has faded out leaves the layout too, so that it keeps no layer over the glass. */
export function hideWhenFaded(mark: HTMLElement) {
  const hide = () => {
    if (getComputedStyle(mark).opacity === '0' && !mark.classList.contains('on')) mark.hidden = true;
  };
  mark.ontransitionend = hide;
  hide();
}
