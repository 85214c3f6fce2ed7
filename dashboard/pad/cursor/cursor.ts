// The gold ring that is the controller's pointer.
import { el } from '../../core/ui/dom.ts';
import type { Point } from '../decide/geometry.ts';
import { state } from '../state.ts';
import { hideWhenFaded } from './marks.ts';

const STILL_PX = 0.05;

let padEl: HTMLElement | null = null;
let painted: Point | null = null;

function padCursor() {
  padEl ??= document.body.appendChild(
    el('div', { id: 'pad-cursor', hidden: true, 'aria-hidden': 'true' }, el('div', { className: 'pad-dot' })),
  );
  return padEl;
}

export function showCursor() {
  const cursor = padCursor();
  cursor.hidden = false;
  // The fade needs a layout to start from.
  cursor.getBoundingClientRect();
  cursor.classList.add('on');
}

export function hideCursor() {
  padCursor().classList.remove('on');
  hideWhenFaded(padCursor());
  freezeRing(false);
}

/** While a target is being taken up, the ring fades out where it stands and is not seen to be pulled. */
export function freezeRing(isForming: boolean) {
  state.padRingFreeze = isForming ? (state.padRingFreeze ?? state.padPos) : null;
  padCursor().classList.toggle('morphed', isForming);
}

export function padRender() {
  const point = state.padRingFreeze ?? state.padPos;
  const hasMoved = !painted || Math.abs(point.x - painted.x) > STILL_PX || Math.abs(point.y - painted.y) > STILL_PX;
  painted = point;
  padCursor().style.translate = `${point.x.toFixed(1)}px ${point.y.toFixed(1)}px`;
  padCursor().classList.toggle('moving', hasMoved);
}
