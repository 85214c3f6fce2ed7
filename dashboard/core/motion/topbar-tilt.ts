// The top bar's buttons lean toward the pointer, small ones further than wide ones. The tabs have a hover of their own.
import { attachTilt } from './tilt.ts';

const SMALL_DEG = 18;
const WIDE_DEG = 10;

const LEANING: [deg: number, ids: string[]][] = [
  [
    SMALL_DEG,
    [
      'btn-shop',
      'btn-launchers',
      'btn-friends',
      'btn-search',
      'btn-sound',
      'btn-music-mute',
      'btn-settings',
      'clock',
      'profile-pic-btn',
      'brand-logo-btn',
    ],
  ],
  [WIDE_DEG, ['profile-name-btn', 'brand-name-btn', 'hub-community', 'dt-community']],
];

export function startTopbarTilt() {
  for (const [deg, ids] of LEANING) {
    for (const id of ids) {
      const control = document.getElementById(id);
      if (control) attachTilt(control, control, deg);
    }
  }
}
