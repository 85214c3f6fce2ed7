// Whether the user is at this window, and what falls silent or stands still while not.
import { announce } from '../events.ts';
import { settings } from '../stores/settings.ts';

/** Written here only. */
let winFocused = true;

/** True while focus-only audio keeps the page silent. Written here only. */
export let audioFocusMuted = false;

const isAway = () => document.hidden || !winFocused;

/** Also called when the Settings switch flips. */
export function syncFocusAudio() {
  const muted = settings.focusOnlyAudio && isAway();
  if (muted === audioFocusMuted) return;
  audioFocusMuted = muted;
  announce('audioFocusMuted', muted);
}

/** Also called when the Settings switch flips. */
export const syncAnimPause = () =>
  document.documentElement.classList.toggle('anim-paused', settings.pauseAnimsUnfocused && isAway());

const FRAME_LOOK_MS = 500;

const isFocusInFrame = () => document.activeElement?.matches('iframe, webview') ?? false;

/**
 * Focus in a frame, as after a click into a trailer, is still the hub's. This window hears of neither
 * its coming back from there nor its leaving for another program, so it has to look.
 */
export function watchFocus() {
  let nextLook: ReturnType<typeof setTimeout> | undefined;

  function sync(focused: boolean) {
    clearTimeout(nextLook);
    winFocused = focused;
    syncFocusAudio();
    syncAnimPause();
    if (isFocusInFrame() && !document.hidden) nextLook = setTimeout(() => sync(document.hasFocus()), FRAME_LOOK_MS);
  }

  addEventListener('focus', () => sync(true));
  addEventListener('blur', () => sync(isFocusInFrame() && document.hasFocus()));
  document.addEventListener('visibilitychange', () => sync(winFocused));
  sync(document.hasFocus());
}
