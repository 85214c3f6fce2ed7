// The page's start file: what happens at start, in order.
// The stores come first, so every module below finds the user's library and settings in place.
import './core/first.ts';

import { exposeAutomation } from './core/automation.ts';
import { diagErrText, playbackDiag } from './core/diag.ts';
import { watchFocus } from './core/focus.ts';
import { initPage } from './core/init.ts';
import { startSounds } from './core/sounds.ts';
import { healTrailers } from './core/trailers.ts';

// Each feature opens its door while its modules load, so every step below may ask any of them.
// A feature that lands adds its start here.
const STEPS = {
  focus: watchFocus,
  sounds: startSounds,
  trailers: healTrailers,
  automation: exposeAutomation,
  page: initPage,
};

for (const [name, start] of Object.entries(STEPS)) {
  try {
    start();
  } catch (error) {
    playbackDiag('app', `${name} could not start: ${diagErrText(error)}`);
  }
}
