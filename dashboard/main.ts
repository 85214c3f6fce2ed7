// The page's start file: what happens at start, in order.
// The stores come first, so every module below finds the user's library and settings in place.
import './core/first.ts';

import { startArt } from './art/start.ts';
import { startAmbientGate } from './core/ambient.ts';
import { exposeAutomation } from './core/automation.ts';
import { startCpuSwitches } from './core/cpu-switches.ts';
import { diagErrText, playbackDiag } from './core/diag.ts';
import { startDropdowns } from './core/dropdowns.ts';
import { startEscape } from './core/escape.ts';
import { watchFocus } from './core/focus.ts';
import { startGlow } from './core/glow.ts';
import { initPage } from './core/init.ts';
import { watchPresses } from './core/scrim.ts';
import { startScrollbar } from './core/scrollbar.ts';
import { startSearch } from './core/search.ts';
import { startSheen } from './core/sheen.ts';
import { startSounds } from './core/sounds.ts';
import { startTooltip } from './core/tooltip.ts';
import { startTopbarTilt } from './core/topbar-tilt.ts';
import { healTrailers } from './core/trailers.ts';
import { startViews } from './core/views.ts';
import { startWindowDrag } from './core/window-drag.ts';
import { startWindows } from './core/windows.ts';
import { startHome } from './home/start.ts';
import { startLibrary } from './library/start.ts';
import { startSettings } from './settings/start.ts';
import { startShop } from './shop/start.ts';

// Each feature opens its door while its modules load, so every step below may ask any of them.
// A feature that lands adds its start here.
const STEPS = {
  'the ambient look': startSettings,
  focus: watchFocus,
  sounds: startSounds,
  presses: watchPresses,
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
  Home: startHome,
  'the Library': startLibrary,
  shops: startShop,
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
