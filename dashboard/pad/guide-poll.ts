// Runs in a hidden window of its own: reports the controllers' logo button while the hub is in the background.
import type { Desktop } from '../../bridge/desktop.ts';
import { logoButtonDown } from './logo-button.ts';

declare const desktop: Pick<Desktop, 'guidePress'>;

const POLL_MS = 33;

let wasDown = false;

setInterval(() => {
  try {
    const isDown = logoButtonDown(navigator.getGamepads());
    if (isDown && !wasDown) desktop.guidePress();
    wasDown = isDown;
  } catch {
    // a controller that vanishes between two looks must not stop the watch
  }
}, POLL_MS);

addEventListener('gamepaddisconnected', () => {
  wasDown = false;
});
