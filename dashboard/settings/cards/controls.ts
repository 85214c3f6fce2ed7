// Paints the Settings controls: each shows a field of the settings record and never holds a value itself.

import { settings } from '../../core/stores/settings.ts';
import type { Flag } from '../../core/ui/setting-switch.ts';

/** Every switch of the panel, whichever feature its card belongs to. */
const SWITCHES: Record<string, Flag> = {
  'set-bgmotion-toggle': 'bgMotion',
  'set-hovermusic-toggle': 'hoverMusic',
  'set-uisounds-toggle': 'uiSounds',
  'set-focusaudio-toggle': 'focusOnlyAudio',
  'set-diagnostics-toggle': 'diagnostics',
  'set-screensaver-toggle': 'screensaver',
  'set-pad-toggle': 'padSupport',
  'set-snap-toggle': 'padSnap',
  'set-rumble-toggle': 'padRumble',
  'set-home-toggle': 'homeButton',
  'set-idle-toggle': 'idleSettle',
  'set-lowcpu-toggle': 'lowCpuUnfocused',
  'set-animpause-toggle': 'pauseAnimsUnfocused',
  'set-launch-anim-toggle': 'launchAnim',
};

const control = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind | null;

export function showOn(id: string, isOn: boolean) {
  control(id)?.classList.toggle('on', isOn);
  control(id)?.setAttribute('aria-pressed', String(isOn));
}

export function syncSwitches() {
  for (const [id, field] of Object.entries(SWITCHES)) showOn(id, settings[field]);
}

/** A slider that the user drags is never moved under the pointer. */
export function showSlider(id: string, value: number, unit: string) {
  const slider = control<HTMLInputElement>(id);
  if (!slider) return;
  if (document.activeElement !== slider) slider.value = String(value);
  slider.style.setProperty('--at', `${(100 * value) / Number(slider.max)}%`);
  const label = control(`${id}-pct`);
  if (label) label.textContent = `${value}${unit}`;
}

export function onClick(id: string, act: () => void) {
  control(id)?.addEventListener('click', act);
}

export function onSlide(id: string, act: (value: number) => void) {
  const slider = control<HTMLInputElement>(id);
  slider?.addEventListener('input', () => act(Number(slider.value) || 0));
}
