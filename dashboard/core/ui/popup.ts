// Puts a popup beside the control that opened it and keeps it inside the window, also with Large text.
import { clamp } from '../../../common/clamp.ts';
import { zoomOf } from './dom.ts';

const EDGE_PX = 8;

interface Placement {
  /** Which edge of the popup lines up with the anchor's. */
  align?: 'left' | 'centre' | 'right';
  /** The preferred side; the popup takes the other one where it does not fit. */
  side?: 'below' | 'above';
  gapPx?: number;
}

/** The popup is shown already and has `position: fixed`. */
export function placePopup(
  popup: HTMLElement,
  anchor: Element,
  { align = 'left', side = 'below', gapPx = 6 }: Placement = {},
) {
  const at = anchor.getBoundingClientRect();
  const { width, height } = popup.getBoundingClientRect();
  const aligned = { left: at.left, centre: at.left + (at.width - width) / 2, right: at.right - width }[align];
  const left = clamp(aligned, EDGE_PX, innerWidth - width - EDGE_PX);
  const [below, above] = [at.bottom + gapPx, at.top - height - gapPx];
  const goesBelow = side === 'below' ? below + height <= innerHeight - EDGE_PX : above < EDGE_PX;
  const top = goesBelow ? below : Math.max(EDGE_PX, above);

  const zoom = zoomOf(popup);
  const put = (x: number, y: number) => {
    popup.style.left = `${(x / zoom).toFixed(1)}px`;
    popup.style.top = `${(y / zoom).toFixed(1)}px`;
  };
  put(left, top);
  if (!popup.offsetParent || popup.offsetParent === document.body) return;
  // Inside a window with a blurred background the place counts from that window, which may be scrolled.
  const painted = popup.getBoundingClientRect();
  put(left + left - painted.left, top + top - painted.top);
}
