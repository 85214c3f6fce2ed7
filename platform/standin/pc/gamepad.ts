// The pretend PC's gamepad, as the helpers that talk to Windows' gamepad library report it.
import type { HelperHandlers } from '../../platform.ts';
import { helper, say } from './commands/helpers.ts';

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

    guideHelper(handlers: HelperHandlers) {
      say(handlers, 'READY');
      guideWatchers.add(handlers);
      return helper(
        handlers,
        () => {},
        () => guideWatchers.delete(handlers),
      );
    },

    rumbleHelper(handlers: HelperHandlers) {
      say(handlers, 'READY');
      return helper(handlers, line => {
        const [left = 0, right = 0, ms] = line.trim().split(' ').map(Number);
        if (ms === undefined) return;
        if (pad.connected) pad.pulses.push({ left, right, ms });
        else say(handlers, 'MISS');
      });
    },
  };
  return pad;
}
