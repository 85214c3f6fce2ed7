// The logo button in a controller's middle: Xbox, PlayStation.
import { isButtonDown } from '../core/gamepads.ts';

const GUIDE_BUTTON = 16;
/** Where a PlayStation controller without the standard order has it; in that order this is "up". */
const SONY_RAW_PS_BUTTON = 12;

const SONY_ID = /dualsense|dualshock|wireless controller|054c|playstation/i;

type Pad = Pick<Gamepad, 'id' | 'mapping' | 'connected'> & {
  buttons: readonly Pick<GamepadButton, 'pressed' | 'value'>[];
};

/** Without the standard order, button 16 may be any switch of a joystick, and one that stays down. */
function logoButtonOf({ id, mapping, connected, buttons }: Pad) {
  if (connected === false) return false;
  if (mapping === 'standard') return isButtonDown(buttons[GUIDE_BUTTON]);
  return SONY_ID.test(id) && isButtonDown(buttons[SONY_RAW_PS_BUTTON]);
}

/** Whether it is down on any of them. */
export const logoButtonDown = (pads: readonly (Pad | null)[]): boolean => pads.some(pad => pad && logoButtonOf(pad));
