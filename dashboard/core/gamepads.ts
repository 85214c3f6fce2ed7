// The controllers that the system lists.
import { attempt } from '../../common/attempt.ts';

/**
 * A joystick, wheel or throttle is listed too, but without the standard order: what its buttons and axes mean is
 * unknown, and at rest it may read anything, pedals at their ends and switches that stay down.
 */
const isController = ({ mapping }: Gamepad) => mapping !== '';

/** The list has holes, and may be refused altogether. */
export const listedPads = () =>
  attempt(() => [...navigator.getGamepads()], []).filter(
    (pad): pad is Gamepad => Boolean(pad?.buttons) && pad?.connected !== false && isController(pad as Gamepad),
  );

export const isButtonDown = (button?: Pick<GamepadButton, 'pressed' | 'value'>) =>
  Boolean(button?.pressed) || (button?.value ?? 0) > 0.5;
