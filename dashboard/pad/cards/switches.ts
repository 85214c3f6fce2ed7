// The controller's four switches in Settings.
import { askHost } from '../../core/desktop.ts';
import { settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { pressSwitch } from '../../core/ui/setting-switch.ts';
import { padStopLoop } from '../loop.ts';
import { setInputMode } from '../mode.ts';

/**
 * Reads the setting at the moment of the call and ignores any argument, so the new value must be
 * stored before this runs.
 */
export const tellHomeButton = () => void askHost('setHomeButtonEnabled', settings.homeButton);

/**
 * Only switching off has work to do: the page goes back to mouse input and the controller loop
 * stops. Switching on starts nothing here; as the message says, the cursor comes with the first
 * stick or button.
 */
function applySupport(isOn: boolean) {
  if (isOn) return;
  setInputMode('mouse');
  padStopLoop();
}

/**
 * Each key is the id of the switch's element in the page, and has to match it.
 */
const SWITCHES: Record<string, () => void> = {
  'set-pad-toggle': () =>
    pressSwitch('padSupport', {
      apply: applySupport,
      on: 'Controller support on. Move a stick or press a button on your controller to bring up the cursor.',
      off: 'Controller support off. The hub ignores controllers.',
    }),
  'set-snap-toggle': () =>
    pressSwitch('padSnap', {
      on: 'Cursor snapping on. The gold cursor snaps onto buttons it drifts near.',
      off: 'Cursor snapping off. The gold cursor stays free and presses what it rests on.',
    }),
  'set-rumble-toggle': () =>
    pressSwitch('padRumble', {
      on: 'Rumble feedback on. Snapping onto a button gives a light pulse.',
      off: 'Rumble feedback off. The controller never rumbles.',
    }),
  'set-home-toggle': () =>
    pressSwitch('homeButton', {
      apply: tellHomeButton,
      on: 'Home button on. Press it to pull Zolvarin up, and again to go back.',
      off: 'Home button off. Zolvarin leaves the home button alone.',
    }),
};

/**
 * A second call adds nothing, because the browser ignores a listener that is already registered
 * with the same function.
 */
export function startPadSwitches() {
  for (const [id, flip] of Object.entries(SWITCHES)) byId(id).addEventListener('click', flip);
}
