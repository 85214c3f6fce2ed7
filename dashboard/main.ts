// The page's start file: what happens at start, in order.
// The stores come first, so every module below finds the user's library and settings in place.
import './core/stores/first.ts';

import { startArt } from './art/start.ts';
import { diagErrText, playbackDiag } from './core/diag.ts';
import { startAmbientGate } from './core/motion/ambient.ts';
import { startCpuSwitches } from './core/motion/cpu-switches.ts';
import { startGlow } from './core/motion/glow.ts';
import { startSheen } from './core/motion/sheen.ts';
import { startTopbarTilt } from './core/motion/topbar-tilt.ts';
import { exposeAutomation } from './core/shell/automation.ts';
import { startEscape } from './core/shell/escape.ts';
import { watchFocus } from './core/shell/focus.ts';
import { initPage } from './core/shell/init.ts';
import { startScrollbar } from './core/shell/scrollbar.ts';
import { startSearch } from './core/shell/search.ts';
import { startViews } from './core/shell/views.ts';
import { startWindowDrag } from './core/shell/window-drag.ts';
import { startSounds } from './core/sound/sounds.ts';
import { healTrailers } from './core/stores/trailers.ts';
import { watchDoubleClicks } from './core/ui/double-click.ts';
import { startDropdowns } from './core/ui/dropdowns.ts';
import { watchPresses } from './core/ui/scrim.ts';
import { keepPageUnmarked } from './core/ui/selection.ts';
import { watchTaps } from './core/ui/taps.ts';
import { startTooltip } from './core/ui/tooltip.ts';
import { startWindows } from './core/ui/windows.ts';
import { startHome } from './home/start.ts';
import { startIntake } from './intake/start.ts';
import { startLibrary } from './library/start.ts';
import { startNews } from './news/start.ts';
import { dropEchoes, startPad } from './pad/start.ts';
import { startPlayers } from './players/start.ts';
import { startSettings } from './settings/start.ts';
import { startShop } from './shop/start.ts';
import { startSteam } from './steam/start.ts';

// Each feature opens its door while its modules load, so every step below may ask any of them.
const STEPS = {
  'the ambient look': startSettings,
  'the keys that controllers type': dropEchoes,
  focus: watchFocus,
  sounds: startSounds,
  presses: watchPresses,
  taps: watchTaps,
  'double clicks': watchDoubleClicks,
  'marked text': keepPageUnmarked,
  views: startViews,
  'choice lists': startDropdowns,
  search: startSearch,
  windows: startWindows,
  'the Escape key': startEscape,
  'the tooltip': startTooltip,
  'the top bar': startTopbarTilt,
  'the window drag': startWindowDrag,
  'the scrollbar': startScrollbar,
  'the background clock': startAmbientGate,
  'the particle glow': startGlow,
  'the glass sheen': startSheen,
  'the processor switches': startCpuSwitches,
  trailers: healTrailers,
  art: startArt,
  'the players': startPlayers,
  Home: startHome,
  'the Library': startLibrary,
  shops: startShop,
  news: startNews,
  'library intake': startIntake,
  'the Steam account': startSteam,
  'the controller': startPad,
  automation: exposeAutomation,
  page: initPage,
};

// Object.entries gives text keys in the order they are written, so the order in STEPS is the order
// of starting. Moving an entry moves its start. A key that looks like a whole number would jump to
// the front, so the names have to stay words.
for (const [name, start] of Object.entries(STEPS)) {
  // The try stands inside the loop, so a step that throws does not stop the ones after it: if
  // startNews failed, library intake, the Steam account and the controller would still get their
  // turn. Whatever the failed step had already done stays in place, and the rest of that step is
  // skipped.
  try {
    // Nothing is awaited here. A step that goes on asynchronously may still be busy when the next
    // one begins, and an error it meets later does not reach this catch.
    start();
  } catch (error) {
    // The key becomes the subject of the message, as in "the Library could not start: …", so a new
    // step needs a name that reads well there.
    playbackDiag('app', `${name} could not start: ${diagErrText(error)}`);
  }
}
