// One light pulse for each new target, felt on the side of the screen where it is.
import { askHost } from '../core/desktop.ts';
import { listedPads } from '../core/gamepads.ts';
import { settings } from '../core/stores/settings.ts';
import { centreOf } from './decide/geometry.ts';
import { rumbleEffect, rumbleRoute } from './decide/rumble.ts';
import { padFirst } from './devices.ts';
import { state } from './state.ts';

let padPrevRumbleTarget: HTMLElement | null = null;

export let padLastRumbleRoute = '';

function pulse(effect: NonNullable<ReturnType<typeof rumbleEffect>>) {
  const pads = listedPads();
  const active = padFirst(pads);
  const way = rumbleRoute(
    pads.map(pad => ({
      index: pad.index,
      id: pad.id,
      active: pad === active,
      hasActuator: Boolean(pad.vibrationActuator?.playEffect),
    })),
    navigator.platform,
  );
  padLastRumbleRoute = way.route ?? `none:${way.reason}`;
  if (settings.diagnostics) console.log(`[zolvarin] snap rumble route: ${padLastRumbleRoute}`);

  if (way.route === 'renderer') {
    // A pulse that the pad refuses is not worth a word.
    pads
      .find(({ index }) => index === way.index)
      ?.vibrationActuator.playEffect('dual-rumble', effect)
      .catch(() => {});
  } else if (way.route === 'xinput') {
    void askHost('rumble', { strong: effect.strongMagnitude, weak: effect.weakMagnitude, duration: effect.duration });
  }
}

/** Called in every frame with its target. */
export function padRumbleFor(target: HTMLElement | null) {
  if (target === padPrevRumbleTarget) return;
  padPrevRumbleTarget = target;
  if (!target) return;
  const centerX = centreOf(target.getBoundingClientRect()).x;
  const effect = rumbleEffect({
    enabled: settings.padRumble,
    mode: state.inputMode,
    newTarget: true,
    centerX,
    viewW: innerWidth,
  });
  if (effect) pulse(effect);
}
