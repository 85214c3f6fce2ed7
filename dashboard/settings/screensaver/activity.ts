// Whether somebody is there. Every input passes through here, for the screensaver and for the idle settle,
// and the input that wakes the screensaver is spent on that.

import { MINUTE_MS } from '../../../common/units.ts';
import { on } from '../../core/events.ts';
import { isButtonDown, listedPads } from '../../core/gamepads.ts';
import { currentView } from '../../core/shell/views.ts';
import { settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { onRealInput } from '../../core/ui/real-input.ts';
import { repeatWhileVisible } from '../../core/while-visible.ts';
import { idleSettleWake } from '../ambience/idle.ts';
import { ssDismiss, ssEngage, ssIsUp } from './screensaver.ts';

const IDLE_CHECK_MS = 500;
const PAD_POLL_MS = 125;
/** Input in an outside page never reaches this one, so whoever reads or types there gets the longest wait. */
const OUTSIDE_PAGE_MINUTES = 60;

/** What a press of the pointer or a finger goes on to cause. */
const REST_OF_PRESS = ['mousedown', 'pointerup', 'mouseup', 'click', 'auxclick', 'contextmenu'] as const;

let ssLastActivity = Date.now();

/** The key that woke the screensaver, until it is let go: held down, it repeats. */
let wakingKey: string | null = null;
/** From the press that woke the screensaver until its click. */
let isWakingPress = false;

function ssNoteActivity() {
  ssLastActivity = Date.now();
  ssDismiss();
  idleSettleWake();
}

function swallow(event: Event) {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function onKeyDown(event: KeyboardEvent) {
  const isSpent = ssIsUp() || (event.repeat && event.code === wakingKey);
  wakingKey = isSpent ? event.code : null;
  isWakingPress = false;
  ssNoteActivity();
  if (isSpent) swallow(event);
}

/** The layer lets the pointer through as soon as it fades, so the press would end on what lies beneath. */
function onPointerDown(event: PointerEvent) {
  isWakingPress = ssIsUp();
  ssNoteActivity();
  if (isWakingPress) swallow(event);
}

function onRestOfPress(event: Event) {
  if (!isWakingPress) return;
  swallow(event);
  if (event.type === 'click') isWakingPress = false;
}

const isPadInUse = ({ buttons, axes }: Gamepad) =>
  buttons.some(isButtonDown) || axes.some(axis => Math.abs(axis) > 0.4);

let padPoll: ReturnType<typeof setTimeout> | undefined;

/**
 * The controller layer rests while the screensaver is up, so this is what receives the waking press.
 * It goes on by itself only while there is a pad; the idle check starts it again.
 */
function pollPads() {
  clearTimeout(padPoll);
  const pads = listedPads();
  if (pads.some(isPadInUse)) ssNoteActivity();
  if (pads.length && !document.hidden) padPoll = setTimeout(pollPads, PAD_POLL_MS);
}

const isInOutsidePage = () => currentView === 'shop' || document.activeElement?.id === 'feedback-frame';

function checkIdle() {
  pollPads();
  const minutes = isInOutsidePage() ? OUTSIDE_PAGE_MINUTES : settings.screensaverMinutes;
  if (Date.now() - ssLastActivity >= minutes * MINUTE_MS) void ssEngage(minutes);
}

/** A store may also turn its page by itself, so this wakes nothing. */
function onShopNavigated() {
  if (currentView === 'shop') ssLastActivity = Date.now();
}

/** Whoever comes back from a game was not idle. A settled background still waits for input. */
function onReturn() {
  ssLastActivity = Date.now();
  ssDismiss();
}

/** Must run before any other feature listens on the window: listeners are called in the order they were added. */
export function watchActivity() {
  onRealInput('keydown', onKeyDown, { passive: false });
  onRealInput('pointerdown', onPointerDown, { passive: false });
  for (const kind of REST_OF_PRESS) onRealInput(kind, onRestOfPress, { passive: false });
  for (const kind of ['pointermove', 'wheel', 'touchstart'] as const) onRealInput(kind, ssNoteActivity);
  byId('screensaver').addEventListener('wheel', swallow, { passive: false });
  on('shopNavigated', onShopNavigated);
  on('userBack', onReturn);
  // The game's launcher may have taken the focus, with the hub in sight behind it.
  document.addEventListener('visibilitychange', onReturn);
  addEventListener('gamepadconnected', pollPads);
  repeatWhileVisible(checkIdle, IDLE_CHECK_MS);
}
