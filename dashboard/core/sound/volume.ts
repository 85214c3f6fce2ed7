// From slider to ear: every audible level of the page passes through one curve.
import { clamp } from '../../../common/clamp.ts';
import { isUserAway } from '../shell/focus.ts';
import { settings } from '../stores/settings.ts';

/**
 * The gain of a slider value from 0 to 1: equal steps sound equally loud over 40 dB.
 * The lowest tenth tapers down to silence, where the curve alone would stop at −40 dB.
 */
export function perceivedVol(slider: number | undefined): number {
  const value = clamp(slider || 0, 0, 1);
  return value && 10 ** (2 * (value - 1)) * Math.min(1, 10 * value);
}

export const uiVol = () => perceivedVol(settings.uiVolume);

/** With "Focus only audio" nothing sounds while the user is away. */
export const audioFocusMuted = () => settings.focusOnlyAudio && isUserAway();

/** The one level of all music and trailers. */
export const musicVol = () => (audioFocusMuted() ? 0 : perceivedVol(settings.musicVolume));

/** A gain as the video site's player takes it, 0 to 100; what can be heard never rounds to silence. */
export const ytVol = (gain: number | undefined) => (gain && gain > 0 ? clamp(Math.round(100 * gain), 1, 100) : 0);
