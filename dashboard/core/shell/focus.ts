// Whether the user is at this window. Only this file asks the engine; everyone else asks here, or listens.
import { announce } from '../events.ts';

const FRAME_LOOK_MS = 500;

let isAway = false;

/** The window is out of sight, or another one has the focus. */
export const isUserAway = () => isAway;

const isFocusInFrame = () => document.activeElement?.matches('iframe, webview') ?? false;

/**
 * Focus in a frame, as after a click into a trailer, is still the hub's. This window hears of neither
 * its coming back from there nor its leaving for another program, so it has to look.
 */
export function watchFocus() {
  let isFocused = document.hasFocus();
  let nextLook: ReturnType<typeof setTimeout> | undefined;
  isAway = document.hidden || !isFocused;

  function sync(focused: boolean) {
    clearTimeout(nextLook);
    isFocused = focused;
    const wasAway = isAway;
    isAway = document.hidden || !focused;
    if (isAway !== wasAway) announce(isAway ? 'userAway' : 'userBack');
    if (isFocusInFrame() && !document.hidden) nextLook = setTimeout(() => sync(document.hasFocus()), FRAME_LOOK_MS);
  }

  addEventListener('focus', () => sync(true));
  addEventListener('blur', () => sync(isFocusInFrame() && document.hasFocus()));
  document.addEventListener('visibilitychange', () => sync(isFocused));
}
