// The cursor sends the events of a mouse, in a mouse's order, so that the page's hover effects serve both.
import { state } from '../state.ts';

/**
 * The related element is the other side of the move: the one being entered for out and leave, the
 * one being left for over and enter, null when there is none.
 */
const eventInit = (relatedTarget: Element | null, bubbles: boolean) => ({
  bubbles,
  cancelable: true,
  view: window,
  relatedTarget,
  clientX: Math.round(state.padPos.x),
  clientY: Math.round(state.padPos.y),
});

export const padFire = (element: Element, type: string, related: Element | null, bubbles: boolean) =>
  element.dispatchEvent(new MouseEvent(type, eventInit(related, bubbles)));

const padFirePointer = (element: Element, type: string, related: Element | null, bubbles: boolean) =>
  element.dispatchEvent(
    new PointerEvent(type, { ...eventInit(related, bubbles), pointerId: 1, pointerType: 'mouse', isPrimary: true }),
  );

function fireBoth(element: Element, step: 'out' | 'leave' | 'over' | 'enter', related: Element | null) {
  // Out and over bubble, so ancestors hear them anyway; leave and enter do not, so each element
  // concerned must be sent its own.
  const bubbles = step === 'out' || step === 'over';
  padFirePointer(element, `pointer${step}`, related, bubbles);
  padFire(element, `mouse${step}`, related, bubbles);
}

/** An element and its ancestors, innermost first. */
const padHoverChain = (element: Element | null): Element[] =>
  element ? [element, ...padHoverChain(element.parentElement)] : [];

export function padHoverTransition(from: Element | null, to: Element | null) {
  // Both chains are taken before the first event, so a handler that alters the page cannot change
  // who is told. Between two buttons of one card, the card is in both chains and gets neither
  // leave nor enter.
  const [left, entered] = [padHoverChain(from), padHoverChain(to)];
  if (from) fireBoth(from, 'out', to);
  for (const element of left) if (!entered.includes(element)) fireBoth(element, 'leave', to);
  if (to) fireBoth(to, 'over', from);
  // Enter runs from the outermost element inward, the reverse of leave.
  for (const element of entered.toReversed()) if (!left.includes(element)) fireBoth(element, 'enter', from);
}
