// The pretend PC's gamepad, as the helpers that talk to Windows' gamepad library report it.
import type { HelperHandlers } from '../../platform.ts';
import { type HelperStart, helper, say } from './commands/helpers.ts';

export type Gamepad = ReturnType<typeof createGamepad>;

export function createGamepad() {
  const guideWatchers = new Set<HelperHandlers>();

  const pad = {
    connected: true,
    /** Every pulse that reached it: both motors from 0 to 65535, and the time in milliseconds. */
    pulses: [] as { left: number; right: number; ms: number }[],

    pressGuide() {
      if (pad.connected) for (const handlers of guideWatchers) say(handlers, 'GUIDE');
    },

    guideHelper(start: HelperStart) {
      const { handlers } = start;
      guideWatchers.add(handlers);
      return helper(
        start,
        () => {},
        () => guideWatchers.delete(handlers),
      );
    },

    rumbleHelper(start: HelperStart) {
      return helper(start, line => {
        const [left = 0, right = 0, ms] = line.trim().split(' ').map(Number);
        if (ms === undefined) return;
        if (pad.connected) pad.pulses.push({ left, right, ms });
        else say(start.handlers, 'MISS');
      });
    },
  };
  return pad;
}
