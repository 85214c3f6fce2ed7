// Whether the user is at this window. Only this file asks the engine; everyone else asks here, or listens.
import { announce } from '../events.ts';

const FRAME_LOOK_MS = 500;
/** A frame that was clicked becomes the active element only after this window has lost the focus. */
const BLUR_SETTLES_MS = 50;

let isAway = false;

/** The window is out of sight, or another one has the focus. */
export const isUserAway = () => isAway;

const isFocusInFrame = () => document.activeElement?.matches('iframe, webview') ?? false;

/** A frame that is removed with the focus in it leaves it nowhere, and the engine then tells of no more changes. */
function takeFocusBack() {
  const { body } = document;
  if (document.activeElement !== body || document.hasFocus()) return;
  body.tabIndex = -1;
  body.focus({ preventScroll: true });
  body.removeAttribute('tabindex');
}

/**
 * Focus in a frame, as after a click into a trailer, is still the hub's. This window hears of neither
 * its coming back from there nor its leaving for another program, so it has to look.
 */
export function watchFocus() {
  let wasInFrame = false;
  let nextLook: ReturnType<typeof setTimeout> | undefined;

  function lookIn(ms: number) {
    clearTimeout(nextLook);
    nextLook = setTimeout(look, ms);
  }

  function look() {
    if (wasInFrame) takeFocusBack();
    wasInFrame = isFocusInFrame();
    const wasAway = isAway;
    isAway = document.hidden || !document.hasFocus();
    if (isAway !== wasAway) announce(isAway ? 'userAway' : 'userBack');
    if (wasInFrame && !document.hidden) lookIn(FRAME_LOOK_MS);
  }

  isAway = document.hidden || !document.hasFocus();
  addEventListener('focus', look);
  addEventListener('blur', () => lookIn(BLUR_SETTLES_MS));
  document.addEventListener('visibilitychange', look);
}
