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

export function watchFocus() {
  const sync = (focused: boolean) => {
    winFocused = focused;
    syncFocusAudio();
    syncAnimPause();
  };
  addEventListener('focus', () => sync(true));
  addEventListener('blur', () => sync(false));
  document.addEventListener('visibilitychange', () => sync(winFocused));
  sync(document.hasFocus());
}
