// Lets the music rest once the screensaver has shown for a while: a song that plays keeps the screen on
// and the PC awake, all night if nobody comes.
import { MINUTE_MS } from '../../../common/units.ts';
import type { Clock } from '../clock.ts';
import { createGuard } from '../guard.ts';

const REST_AFTER_MS = 15 * MINUTE_MS;

export interface RestParts {
  clock: Clock;
  isUserAway(): boolean;
}

export function createRest({ clock, isUserAway }: RestParts, changed: () => void) {
  const screensaver = createGuard();
  let isUp = false;
  let isResting = false;

  function rest() {
    isResting = true;
    changed();
  }

  /** The press that ended the screensaver may have been meant for a game in front of the hub. */
  function wakeMusic() {
    if (!isResting || isUp || isUserAway()) return;
    isResting = false;
    changed();
  }

  function followScreensaver(isNowUp: boolean) {
    isUp = isNowUp;
    const signal = screensaver.raise();
    if (isUp) clock.after(REST_AFTER_MS, rest, signal);
    else wakeMusic();
  }

  return { isResting: () => isResting, wakeMusic, followScreensaver };
}
