// The controller layer's start: opens its door, and listens for whichever device is used.
import { pad } from './api.ts';
import { startPadSwitches, tellHomeButton } from './cards/switches.ts';
import { padTiltHostEl } from './cursor/hover.ts';
import { noteKey } from './echoes.ts';
import { padFocusTo } from './focus/focus.ts';
import { watchLayers } from './focus/layers.ts';
import { exposePadHooks } from './hooks.ts';
import { startWatching } from './loop.ts';
import { watchMouseAndKeyboard } from './mode.ts';
import { state } from './state.ts';

pad.offer({
  padOn: () => state.padOn,
  padTiltHostEl,
  padFocusTo,
  padScrolls: scroller => state.padScrollAnim?.sc === scroller,
  noteKey,
  startWatching() {
    startWatching();
    tellHomeButton();
  },
});

export { dropEchoes } from './echoes.ts';

export function startPad() {
  watchMouseAndKeyboard();
  watchLayers();
  startPadSwitches();
  exposePadHooks();
}
