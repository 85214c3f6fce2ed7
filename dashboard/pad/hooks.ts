// Lets someone outside read the controller's state and drive it along its real paths.
import { exposeHooks } from '../core/hooks.ts';
import { padHoverAnchor, padHoverChanges, padSyncHover } from './cursor/hover.ts';
import { morphFacts } from './cursor/morph.ts';
import { placeCursor } from './cursor/travel.ts';
import * as core from './decide/core.ts';
import { activePad } from './devices.ts';
import { padBack } from './focus/buttons.ts';
import { padCandidates } from './focus/candidates.ts';
import { padFocusTo } from './focus/focus.ts';
import { padLoopRuns } from './loop.ts';
import { inputEvent } from './mode.ts';
import { padLastRumbleRoute } from './rumble.ts';
import { state } from './state.ts';
import { keyOf, padTargetExcluded } from './targets.ts';

const nameOf = (element: Element | null) => element && keyOf(element);

const debugView = () => ({
  mode: state.inputMode,
  running: padLoopRuns(),
  target: nameOf(state.padTargetEl),
  challenger: nameOf(state.padCandEl),
  morph: { ...morphFacts(), target: nameOf(morphFacts().target) },
  rumble: padLastRumbleRoute,
  pos: state.padPos,
  repeatDir: state.padRepeat.dir,
  lastNav: state.padLastNav,
  hoverChanges: padHoverChanges,
  pad: { ...activePad },
});

export function exposePadHooks() {
  Object.assign(globalThis, { BrisvalePadCore: core });
  exposeHooks({
    __padDebug: debugView,
    __padTest: {
      candidates: () => padCandidates().map(({ el }) => keyOf(el)),
      excluded: padTargetExcluded,
      target: () => state.padTargetEl,
      focus: () => state.padFocusEl,
      focusOn: padFocusTo,
      back: padBack,
      setPos(x: number, y: number) {
        state.padLastNav = 'cursor';
        state.padSteered = true;
        state.padGlide = null;
        placeCursor({ x, y });
        padSyncHover();
      },
      hoverChanges: () => padHoverChanges,
      hovered: () => nameOf(padHoverAnchor()),
    },
    __inputMode: {
      mode: () => state.inputMode,
      real: (kind: string) => (kind === 'pad' || kind === 'mouse') && inputEvent(kind),
    },
  });
}
