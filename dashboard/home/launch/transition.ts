// While a game starts, the hub steps back behind gold that gathers into the logo, until the game has arrived.
// The host watches the screen and says when; Escape and the page's own clock end it too.

import { askHost, desktop, desktopCall } from '../../core/desktop.ts';
import { on } from '../../core/events.ts';
import { moveInFront } from '../../core/motion/ambient.ts';
import { perfTierInfo } from '../../core/motion/tier.ts';
import { isUserAway } from '../../core/shell/focus.ts';
import { sndFocus } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { saveSettings, settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { pad } from '../../pad/api.ts';
import { settingsPanel } from '../../settings/api.ts';
import { focusRunningGame } from '../running/games.ts';
import { gameRunningEntry } from '../running/running.ts';
import { createLaunchParticles } from './particles.ts';
import { paintHubStill } from './still.ts';
import { launchTarget } from './target.ts';

type Timer = ReturnType<typeof setTimeout>;

interface Transition {
  game: LibraryGame;
  /** It is on its way out. */
  done: boolean;
  startedAt: number;
  /** Ends it once it has run for its least time. */
  minTimer?: Timer;
  /** When the game was first seen to run. */
  runsSince?: number;
  /** How long the game must have run before it is brought forward, should Windows leave it behind the hub. */
  fetchAfterMs: number;
}

/** A launcher's small window may take the focus at once; the picture needs this long to be one. */
const LAUNCH_MIN_RUN_MS = 1500;
const QUICK_RUN_MS = 450;
const FADE_MS = 560;
/** Nobody waits longer; on a slow machine the background rests until then. */
const LONGEST_WAIT_MS = 60_000;
/** Most games have a window by then, and come forward with it. */
const LEFT_BEHIND_MS = 5000;
/** Longer than the host's own limit: its watch sees more and goes first. */
const AWAY_MS = 6000;

let launchAnim: Transition | null = null;
let loAwayTimer: Timer | undefined;

const overlay = () => byId('launch-overlay');
const loFx = createLaunchParticles();

export const launchActive = () => launchAnim !== null && !launchAnim.done;

export const launchAnimOn = () => settings.launchAnim && desktop?.launchOverlayOpen !== undefined;

/** Whether the live hub can be blurred at every frame. */
const canBlur = !perfTierInfo()?.software;

function show(isShown: boolean) {
  overlay().classList.toggle('shown', isShown);
  document.body.classList.toggle('behind-still', isShown && !canBlur);
}

function begin(game: LibraryGame, formed: boolean) {
  byId('lo-caption').textContent = game.title;
  if (!canBlur) paintHubStill(byId<HTMLCanvasElement>('lo-still'));
  overlay().classList.remove('hidden', 'shown', 'formed');
  // Once it stands there without its blur, the blur can ease in.
  overlay().getBoundingClientRect();
  show(true);
  moveInFront(LONGEST_WAIT_MS);
  void loFx.start(formed);
  launchAnim = { game, done: false, startedAt: performance.now(), fetchAfterMs: LEFT_BEHIND_MS };
  void askHost('launchOverlayOpen');
  return launchAnim;
}

/** Answers whether there is one now. */
export function startLaunchTransition(game: LibraryGame): boolean {
  if (!launchAnimOn() || !launchTarget(game)) return false;
  endLaunchTransition();
  begin(game, false);
  return true;
}

/** For a game that runs already: a glimpse of the logo on the way to it. False while another transition fades. */
export function quickLaunchTransition(game: LibraryGame): boolean {
  if (launchAnim) return false;
  const mine = begin(game, true);
  setTimeout(() => {
    if (launchAnim === mine) endLaunchTransition();
  }, QUICK_RUN_MS);
  return true;
}

/** Every way out leads here, and only the first counts. */
export function endLaunchTransition(reason?: 'focus' | 'esc') {
  const ending = launchAnim;
  if (!ending || ending.done) return;
  const leftMs = ending.startedAt + LAUNCH_MIN_RUN_MS - performance.now();
  if (reason === 'focus' && leftMs > 0) {
    ending.minTimer ??= setTimeout(endLaunchTransition, leftMs);
    return;
  }
  clearTimeout(ending.minTimer);
  ending.done = true;
  void askHost('launchOverlayClose');
  loFx.out();
  moveInFront(FADE_MS);
  show(false);
  setTimeout(() => {
    // The next launch may have taken the overlay over.
    if (launchAnim !== ending) return;
    loFx.stop();
    overlay().classList.add('hidden');
    launchAnim = null;
  }, FADE_MS);
}

function onKey(event: KeyboardEvent) {
  if (!launchActive()) return;
  // The hub behind takes no keys: a second Enter would start the game twice. Alt+F4 stays the system's.
  if (!event.altKey) event.preventDefault();
  if (event.key !== 'Escape') return;
  event.stopImmediatePropagation();
  endLaunchTransition('esc');
}

function watchAway() {
  on('userAway', () => {
    if (launchActive()) loAwayTimer ??= setTimeout(() => endLaunchTransition('focus'), AWAY_MS);
  });
  on('userBack', () => {
    clearTimeout(loAwayTimer);
    loAwayTimer = undefined;
  });
}

/** Windows now and then leaves a new game behind the hub, which would show the gold for ever. */
async function fetchGameLeftBehind() {
  const launch = launchAnim;
  const entry = launch && gameRunningEntry(launch.game);
  if (!entry || launch.done || isUserAway()) return;
  launch.runsSince ??= performance.now();
  const { fetchAfterMs } = launch;
  if (performance.now() - launch.runsSince < fetchAfterMs) return;
  // A slow PC may still be at it when the next look comes. Once it has worked, it is the user who has come back.
  launch.fetchAfterMs = Number.POSITIVE_INFINITY;
  // One that has no window yet loads, and is left in peace for longer and longer.
  if (!(await focusRunningGame(launch.game, entry))) launch.fetchAfterMs = 2 * fetchAfterMs;
}

function toggleLaunchAnim() {
  settings.launchAnim = !settings.launchAnim;
  saveSettings();
  settingsPanel.ask.syncSettingsUI();
  toast(settings.launchAnim ? 'Game launch animation on.' : 'Game launch animation off. Games launch the plain way.');
  sndFocus();
}

export function startLaunchOverlay() {
  overlay().classList.toggle('painted', !canBlur);
  void loFx.prime();
  desktopCall('onLaunchOverlayDismiss', payload => {
    const isByKey = payload?.reason === 'esc';
    if (isByKey) pad.ask.noteKey('Escape');
    endLaunchTransition(isByKey ? 'esc' : 'focus');
  });
  addEventListener('keydown', onKey, { capture: true });
  watchAway();
  on('runningChanged', () => void fetchGameLeftBehind());
  document.getElementById('set-launch-anim-toggle')?.addEventListener('click', toggleLaunchAnim);
}
