// One clock for everything that always moves in the background.
// Left to the browser, those slow animations would repaint the whole window, and all glass over it, at the
// display's rate. The gate holds them still and moves them on itself, 30 times a second on any display.
import { clamp } from '../../../common/clamp.ts';
import { announce, on } from '../events.ts';
import { exposeHooks } from '../hooks.ts';
import { topWindow } from '../ui/windows.ts';
import { bgMotionAllowed } from './motion.ts';
import { isWeakMachine, perfTierInfo } from './tier.ts';

/** The large surfaces. A strong machine runs them at the display's rate, in step with what moves before them. */
const NATIVE_ANIM_NAMES = new Set([
  'auroraDrift1',
  'auroraDrift2',
  'auroraDrift3',
  'auroraDrift4',
  'auroraDrift5',
  'auroraHueMid',
  'auroraHueLate',
  'heroDrift',
  'ssDrift',
  'tileDrift',
]);

/** Every animation the gate may hold, by the name of its keyframes. */
const AMBIENT_ANIM_NAMES = new Set([
  ...NATIVE_ANIM_NAMES,
  'auroraHue1',
  'auroraHue2',
  'auroraHue3',
  'auroraHue4',
  'auroraHue5',
  'auroraHueCalm',
  'brandShine',
  'scrollDownBob',
  'padPulse',
  'updateGlow',
]);

export const CADENCE_HZ = 30;
const STEP_MS = 1000 / CADENCE_HZ;
/** After a stall the background moves on a beat, not a burst. */
const LONGEST_FRAME_MS = 250;
const MOST_STEPS = 10;
/** Without graphics hardware every frame costs the processor dearly, so there the steps come six at a time. */
const LEAST_STEPS = perfTierInfo()?.software ? 6 : 1;
const SWEEP_MS = 1000;
const RATE_WINDOW_MS = 1000;
/** How often a background that stands still is asked whether it may move again. */
const REST_MS = 200;

const isStrongTier = () => !isWeakMachine();

const nameOf = (animation: Animation) => (animation instanceof CSSAnimation ? animation.animationName : '');

/** The page's running animations; none when the engine cannot tell. */
function pageAnimations(): Animation[] {
  try {
    return document.getAnimations();
  } catch {
    return [];
  }
}

/**
 * Whether the machine has no strength left for the background: while something in front of it moves, and without
 * graphics hardware also while a window stands there, since every frame would blur the whole page behind it anew.
 */
const isBusyInFront = () =>
  document.body.classList.contains('front-moves') || Boolean(perfTierInfo()?.software && topWindow());

let resting: ReturnType<typeof setTimeout> | undefined;

/** For motion that answers the user: on a slow machine the background waits until it is over. */
export function moveInFront(ms: number) {
  if (!isWeakMachine() && !perfTierInfo()?.software) return;
  clearTimeout(resting);
  document.body.classList.add('front-moves');
  resting = setTimeout(() => document.body.classList.remove('front-moves'), ms);
}

export function createAmbientGate() {
  const held = new Set<Animation>();
  let stepCount = 0;
  let owedMs = 0;
  let lastFrame = 0;
  let lastSweep = 0;
  let isRunning = false;
  let isFrozen = false;
  let rateWindow: { from: number; steps: number } | null = null;
  let rate = 0;

  const isStill = () => isFrozen || document.hidden || isBusyInFront() || !bgMotionAllowed();

  function hold(animation: Animation) {
    if (held.has(animation) || (isStrongTier() && NATIVE_ANIM_NAMES.has(nameOf(animation)))) return;
    animation.playbackRate = 0;
    held.add(animation);
  }

  /** Takes in what has begun since the last sweep and lets go of what has ended. */
  function sweep() {
    for (const animation of pageAnimations()) if (AMBIENT_ANIM_NAMES.has(nameOf(animation))) hold(animation);
    for (const animation of held) if (['idle', 'finished'].includes(animation.playState)) held.delete(animation);
  }

  function step() {
    stepCount += 1;
    for (const animation of held) {
      const target = (animation.effect as KeyframeEffect | null)?.target;
      if (!target?.isConnected) held.delete(animation);
      else if (typeof animation.currentTime === 'number') animation.currentTime += STEP_MS;
    }
  }

  function measureRate(now: number) {
    rateWindow ??= { from: now, steps: stepCount };
    const passed = now - rateWindow.from;
    if (passed < RATE_WINDOW_MS) return;
    rate = Math.round(((stepCount - rateWindow.steps) * 1000) / passed);
    rateWindow = { from: now, steps: stepCount };
  }

  /** A frame costs the processor even when nothing changes in it, so none is asked for before its time. */
  function awaitFrame() {
    const restMs = isStill() ? REST_MS : (LEAST_STEPS - 1) * STEP_MS - owedMs;
    if (restMs > 0) setTimeout(() => requestAnimationFrame(frame), restMs);
    else requestAnimationFrame(frame);
  }

  function frame(now: number) {
    moveOn(now);
    awaitFrame();
  }

  function moveOn(now: number) {
    const elapsed = clamp(now - (lastFrame || now), 0, LONGEST_FRAME_MS);
    lastFrame = now;
    measureRate(now);
    if (isStill()) {
      owedMs = 0;
      return;
    }
    owedMs += elapsed;
    const due = Math.min(MOST_STEPS, Math.floor(owedMs / STEP_MS));
    if (due < LEAST_STEPS) return;
    for (let taken = 0; taken < due; taken++) step();
    owedMs = due === MOST_STEPS ? 0 : owedMs - due * STEP_MS;
    announce('backgroundMoved');
    if (now - lastSweep > SWEEP_MS) {
      lastSweep = now;
      sweep();
    }
  }

  return {
    start() {
      if (isRunning) return;
      isRunning = true;
      sweep();
      awaitFrame();
    },
    sweep,
    steps: () => stepCount,
    registered: () => held.size,
    stepMs: () => STEP_MS,
    active: () => isRunning && !isStill(),
    /** Moves the background on by hand, also while it stands still. */
    advance(ms: number) {
      for (let taken = 0; taken < Math.floor(ms / STEP_MS); taken++) step();
      return stepCount;
    },
    frozen: () => isFrozen,
    setFrozen(freeze: boolean) {
      isFrozen = Boolean(freeze);
      document.body.classList.toggle('ambient-frozen', isFrozen);
      if (isFrozen) owedMs = 0;
      sweep();
      return isFrozen;
    },
    mode: () => (isStrongTier() ? 'native' : 'stepped'),
    stepsPerSec: () => rate,
    heldNames: () => [...held].map(nameOf),
    nativeRunning: () =>
      pageAnimations().filter(
        animation => NATIVE_ANIM_NAMES.has(nameOf(animation)) && animation.playState === 'running',
      ).length,
  };
}

export const AmbientGate = createAmbientGate();

// ---- glass

function* rulesOf(list: CSSRuleList): Generator<CSSStyleRule> {
  for (const rule of list) {
    if (rule instanceof CSSStyleRule) yield rule;
    else if (rule instanceof CSSGroupingRule) yield* rulesOf(rule.cssRules);
  }
}

function* pageRules() {
  for (const sheet of document.styleSheets) {
    try {
      yield* rulesOf(sheet.cssRules);
    } catch {
      // a sheet from elsewhere may not be read
    }
  }
}

/** How many visible elements blur what lies behind them, the costliest thing on the page. */
export function backdropSurfaceCount(): number {
  const glass = new Set<Element>();
  for (const { style, selectorText } of pageRules()) {
    if (!style.backdropFilter) continue;
    // The page's own elements only: a selector of a pseudo-element matches nothing.
    for (const element of document.querySelectorAll(selectorText)) glass.add(element);
  }
  const showsGlass = (element: Element) =>
    element.checkVisibility() && !['', 'none'].includes(getComputedStyle(element).backdropFilter);
  return [...glass].filter(showsGlass).length;
}

export function startAmbientGate() {
  const { start: _, ...hooks } = AmbientGate;
  exposeHooks({
    __ambientGate: { ...hooks, cadenceHz: CADENCE_HZ, backdropSurfaces: backdropSurfaceCount },
  });
  on('viewChanged', AmbientGate.sweep);
  AmbientGate.start();
}
