// Runs one step in every frame while a pad is there and may be used. Without one, no frame is asked for.

import { on } from '../core/events.ts';
import { listedPads } from '../core/gamepads.ts';
import { glowFx } from '../core/motion/glow.ts';
import { settings } from '../core/stores/settings.ts';
import { repeatWhileVisible } from '../core/while-visible.ts';
import { settingsPanel } from '../settings/api.ts';
import { NO_REPEAT } from './decide/input.ts';
import { USUAL_FRAME_SECONDS } from './decide/motion.ts';
import { forgetButtons, padFirst, takePresses } from './devices.ts';
import { forgetEchoes, noteButtons } from './echoes.ts';
import { padSetMode } from './mode.ts';
import { state } from './state.ts';
import { padStep } from './step.ts';

const WATCH_EVERY_MS = 250;
/** A wireless pad may drop out of the list for a moment. */
const GONE_AFTER_MS = 2000;
const LONGEST_STEP_SECONDS = 0.05;

let padRafId = 0;
let padLastTs = 0;
let padNullSince = 0;

export const padLoopRuns = () => padRafId !== 0;

const padGate = () => settings.padSupport && !document.hidden && !settingsPanel.ask.ssPadBlocked();

export function padStopLoop() {
  cancelAnimationFrame(padRafId);
  padRafId = 0;
}

function letGo() {
  padStopLoop();
  padSetMode(false);
}

function padFrame(ts: number) {
  padRafId = padGate() ? requestAnimationFrame(padFrame) : 0;
  // Gold would go on rising from the target, over the screensaver.
  if (!padRafId) return glowFx.setTarget(null);
  const pads = listedPads();
  const pad = padFirst(pads);
  const presses = takePresses(pads, pad);
  noteButtons(pads);
  padNullSince = pad ? 0 : padNullSince || ts;
  if (!pad) {
    if (ts - padNullSince >= GONE_AFTER_MS) letGo();
    return;
  }
  const dt =
    padLastTs && ts > padLastTs ? Math.min((ts - padLastTs) / 1000, LONGEST_STEP_SECONDS) : USUAL_FRAME_SECONDS;
  padLastTs = ts;
  padStep(pad, presses, dt);
}

/** The button that woke the screensaver, or is still held from a game, presses nothing here. */
function resync() {
  forgetButtons();
  state.padRepeat = NO_REPEAT;
}

function padLoop() {
  padLastTs = 0;
  padNullSince = 0;
  forgetEchoes();
  resync();
  padRafId = requestAnimationFrame(padFrame);
}

/** The gate comes first: once asked for its list, the browser reads the pads 250 times a second, also behind a game. */
function padWatch() {
  if (!padRafId && padGate() && padFirst()) padLoop();
}

/** A pad that was plugged in before the start sends no event, so the list is also looked at by the clock. */
export function startWatching() {
  padWatch();
  repeatWhileVisible(padWatch, WATCH_EVERY_MS);
  addEventListener('gamepadconnected', padWatch);
  addEventListener('gamepaddisconnected', () => padFirst() ?? letGo());
  on('userBack', () => {
    resync();
    padWatch();
  });
  document.addEventListener('visibilitychange', () => (document.hidden ? padStopLoop() : padWatch()));
}
