// The logo button in a controller's middle: Xbox, PlayStation.

const GUIDE_BUTTON = 16;
/** Where a PlayStation controller without the standard order has it; in that order this is "up". */
const SONY_RAW_PS_BUTTON = 12;

const SONY_ID = /dualsense|dualshock|wireless controller|054c|playstation/i;

type Pad = Pick<Gamepad, 'id' | 'mapping' | 'connected'> & {
  buttons: readonly Pick<GamepadButton, 'pressed' | 'value'>[];
};

function logoButtonOf({ id, mapping, connected, buttons }: Pad) {
  const isDown = (index: number) => Boolean(buttons[index]?.pressed) || (buttons[index]?.value ?? 0) > 0.5;
  if (connected === false) return false;
  return isDown(GUIDE_BUTTON) || (mapping !== 'standard' && SONY_ID.test(id) && isDown(SONY_RAW_PS_BUTTON));
}

/** Whether it is down on any of them. */
export const logoButtonDown = (pads: readonly (Pad | null)[]): boolean => pads.some(pad => pad && logoButtonOf(pad));
