// What the cursor hovers and tilts. A tile that tilts moves its edge from under the cursor, so each is held
// by its untilted box until the cursor has clearly left that.
import type { TiltHost } from '../../core/motion/tilt.ts';
import { settings } from '../../core/stores/settings.ts';
import { zoomOf } from '../../core/ui/dom.ts';
import { centreOf, isInside, type Point, rectAround } from '../decide/geometry.ts';
import { state } from '../state.ts';
import { elementAt, padInteractive } from '../targets.ts';
import { padSetHoverClass } from './marks.ts';
import { padFire, padHoverTransition } from './pointer-events.ts';

const HOVER_HYST_PX = 6;

function padHoverLayoutRect(element: Element) {
  const box = element.getBoundingClientRect();
  const { offsetWidth, offsetHeight } = element as HTMLElement;
  const zoom = zoomOf(element);
  return rectAround(centreOf(box), offsetWidth * zoom || box.width, offsetHeight * zoom || box.height);
}

/** An element, its box when the cursor came, and where it was last told that the cursor is. */
interface Held<Kind extends Element> {
  el: Kind;
  box: ReturnType<typeof rectAround>;
  told?: Point;
}

const hold = <Kind extends Element>(el: Kind | null): Held<Kind> | null => el && { el, box: padHoverLayoutRect(el) };

/** Only while the element is where it was: one that a scroll has carried off is let go. */
const isStillOn = ({ el, box }: Held<Element>) =>
  el.isConnected && isInside(state.padPos, box, HOVER_HYST_PX) && isInside(centreOf(el.getBoundingClientRect()), box);

/** A resting cursor tells nothing. */
function hasMovedOn(held: Held<Element>) {
  const { x, y } = state.padPos;
  if (held.told && Math.abs(x - held.told.x) <= 0.5 && Math.abs(y - held.told.y) <= 0.5) return false;
  held.told = { x, y };
  return true;
}

// ---- tilt

let tilted: Held<TiltHost> | null = null;

export const padTiltHostEl = () => tilted?.el ?? null;

export function padSetTiltHost(host: TiltHost | null) {
  const old = padTiltHostEl();
  if (host === old) return;
  old?.classList.remove('pad-tilting');
  tilted = hold(host);
  host?.classList.add('pad-tilting');
  old?.__padTiltLeave?.();
}

// ---- hover

let anchor: Held<Element> | null = null;

export const padHoverAnchor = () => anchor?.el ?? null;

export let padHoverChanges = 0;

const padHoverHostOf = (element: Element | null) => padInteractive(element) ?? element;

function isHoverHeld(hit: Element | null) {
  if (!anchor || padHoverHostOf(hit) === anchor.el) return false;
  const fillsWindow = anchor.box.width >= 0.9 * innerWidth || anchor.box.height >= 0.9 * innerHeight;
  // The space around controls holds nothing: its box contains them all.
  const holdsControl = anchor.el.contains(padInteractive(hit));
  return !fillsWindow && !holdsControl && isStillOn(anchor);
}

function moveHover(element: Element | null) {
  const old = state.padHoverEl;
  if (element === old) return;
  state.padHoverEl = element;
  padHoverChanges += 1;
  anchor = hold(padHoverHostOf(element));
  padHoverTransition(old, element);
}

export function padSyncHover() {
  const hit = elementAt(state.padPos);
  if (!tilted || !isStillOn(tilted)) padSetTiltHost(hit?.closest<TiltHost>('.tilt-host') ?? null);
  const hovered = isHoverHeld(hit) ? state.padHoverEl : hit;
  // With snapping, the highlight shows what a press would reach.
  padSetHoverClass(settings.padSnap ? null : padInteractive(hovered));
  moveHover(hovered);
  if (hovered && anchor && hasMovedOn(anchor)) padFire(hovered, 'mousemove', null, true);
  if (tilted && hasMovedOn(tilted)) tilted.el.__padTiltMove?.(state.padPos.x, state.padPos.y);
}

export function clearHover() {
  padSetHoverClass(null);
  moveHover(null);
  padSetTiltHost(null);
}
