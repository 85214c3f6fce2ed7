// Covers, cards and buttons lean toward the pointer.
// The pose stands in four style variables (--tilt-x, --tilt-y, --tilt-px, --tilt-py) that the style sheets read.
import { clamp } from '../../../common/clamp.ts';
import { home } from '../../home/api.ts';
import { pad } from '../../pad/api.ts';
import { zoomOf } from '../ui/dom.ts';

/** In degrees. */
const TILT_MAX = 9;

/** How far outside its box a tile still counts as left by its own motion. */
const HOLD_MARGIN_PX = 6;

const TRACKING_SECONDS = '0.12s';

/** What the controller's cursor and the scroll sweep call on an element that leans. */
export interface TiltHost extends HTMLElement {
  __tiltReset?(): void;
  __padTiltMove?(x: number, y: number): void;
  __padTiltLeave?(): void;
}

/** The frames that are not at rest now, so that a rebuilt tile leaves nothing behind. */
export const tiltFrames = new Set<TiltHost>();

function noteLeaning(frame: TiltHost) {
  for (const other of tiltFrames) if (!other.isConnected) tiltFrames.delete(other);
  tiltFrames.add(frame);
}

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

function writePose(frame: HTMLElement, xDeg: number, yDeg: number, x: number, y: number) {
  const { style } = frame;
  style.setProperty('--tilt-x', xDeg ? `${xDeg.toFixed(2)}deg` : '0deg');
  style.setProperty('--tilt-y', yDeg ? `${yDeg.toFixed(2)}deg` : '0deg');
  style.setProperty('--tilt-px', x ? `${((x + 0.5) * 100).toFixed(1)}%` : '50%');
  style.setProperty('--tilt-py', y ? `${((y + 0.5) * 100).toFixed(1)}%` : '50%');
}

const level = (frame: HTMLElement) => writePose(frame, 0, 0, 0, 0);

/** Levels everything at once, for example under a window that opens. What stays under the pointer leans again. */
export function clearAllTilts() {
  for (const frame of tiltFrames) level(frame);
}

/** A scroll moves tiles away from under a resting pointer. What the user is still on keeps its pose. */
export function sweepTilts(scrolled: Element = document.body) {
  const padHost = pad.ask.padTiltHostEl();
  for (const frame of tiltFrames) {
    const isUnderPad = padHost && (frame.contains(padHost) || padHost.contains(frame));
    if (scrolled.contains(frame) && !isUnderPad && !frame.matches(':hover')) frame.__tiltReset?.();
  }
}

const isWithin = ({ left, top, width, height }: Box, x: number, y: number, margin = 0) =>
  x >= left - margin && x <= left + width + margin && y >= top - margin && y <= top + height + margin;

/** The element's box without its transform, around the centre of what is painted. */
function layoutBox(element: HTMLElement): Box {
  const painted = element.getBoundingClientRect();
  const [width, height] = [element.offsetWidth * zoomOf(element), element.offsetHeight * zoomOf(element)];
  return {
    left: painted.left + (painted.width - width) / 2,
    top: painted.top + (painted.height - height) / 2,
    width,
    height,
  };
}

/**
 * `element` is what the pointer moves over, `frame` what leans.
 * `noTrans` is for frames whose style does not animate the transform.
 */
export function attachTilt(
  element: TiltHost,
  frame: TiltHost = element,
  maxDeg = TILT_MAX,
  { noTrans = false }: { noTrans?: boolean } = {},
) {
  let box: Box | null = null;
  // Where the pointer stands in the element, from -0.5 to 0.5; 0 at rest.
  let x = 0;
  let y = 0;
  let queued = 0;
  let isPressed = false;
  /** The transform as last painted under the pointer; "" for none. */
  let pose = '';
  // A tile that lifts or turns away under a resting pointer is left by it, falls back, is entered again, and flaps.
  // So it is held in its last pose until the pointer has really gone.
  let holdBox: Box | null = null;
  let holding = new AbortController();

  const notePose = () => {
    const { transform } = getComputedStyle(frame);
    pose = transform === 'none' ? '' : transform;
  };
  const setDuration = (seconds: string) => {
    if (!noTrans) frame.style.transitionDuration = seconds;
  };
  const dropQueued = () => {
    cancelAnimationFrame(queued);
    queued = 0;
  };

  function apply() {
    queued = 0;
    if (isPressed) return;
    const turn = (part: number) => clamp(part * 2 * maxDeg, -maxDeg, maxDeg);
    writePose(frame, turn(-y), turn(x), x, y);
    setDuration(TRACKING_SECONDS);
    notePose();
  }

  function lean(toX: number, toY: number, { left, top, width, height }: Box) {
    x = (toX - left) / width - 0.5;
    y = (toY - top) / height - 0.5;
    noteLeaning(frame);
    queued ||= requestAnimationFrame(apply);
  }

  function endHold() {
    if (!holdBox) return;
    holdBox = null;
    holding.abort();
    frame.style.transform = '';
  }

  function releaseHold() {
    if (holdBox) box = null;
    endHold();
  }

  function hold(inBox: Box) {
    holdBox = inBox;
    frame.style.transform = pose;
    holding = new AbortController();
    const watch = (event: MouseEvent) => {
      // The controller sends mouse moves of its own, at its cursor's place.
      if (!event.isTrusted || isWithin(inBox, event.clientX, event.clientY, HOLD_MARGIN_PX)) return;
      releaseHold();
      reset();
    };
    document.addEventListener('mousemove', watch, { capture: true, signal: holding.signal });
  }

  function reset() {
    endHold();
    pose = '';
    tiltFrames.delete(frame);
    if (x === 0 && y === 0 && !isPressed && !queued) return;
    isPressed = false;
    dropQueued();
    x = 0;
    y = 0;
    level(frame);
    setDuration('');
  }

  function onMove({ clientX, clientY }: MouseEvent) {
    if (holdBox) {
      if (!isWithin(frame.getBoundingClientRect(), clientX, clientY)) return;
      releaseHold();
    }
    if (isPressed || home.ask.stripDragging()) return;
    if (!box?.width || !box.height || !isWithin(box, clientX, clientY)) box = element.getBoundingClientRect();
    if (!box.width || !box.height) return;
    notePose();
    lean(clientX, clientY, box);
  }

  function onLeave({ clientX, clientY }: MouseEvent) {
    if (!holdBox && (x || y) && pose) {
      const inBox = box ?? layoutBox(element);
      if (isWithin(inBox, clientX, clientY, HOLD_MARGIN_PX)) return hold(inBox);
    }
    reset();
  }

  function onPress() {
    releaseHold();
    isPressed = true;
    noteLeaning(frame);
    dropQueued();
    setDuration('0s');
  }

  const onRelease = () => {
    isPressed = false;
  };

  element.classList.add('tilt-host');
  element.addEventListener('pointerenter', () => {
    box = element.getBoundingClientRect();
  });
  element.addEventListener('pointerdown', onPress);
  element.addEventListener('pointerup', onRelease);
  element.addEventListener('pointercancel', onRelease);
  element.addEventListener('mousemove', onMove);
  element.addEventListener('mouseleave', onLeave);

  element.__tiltReset = reset;
  frame.__tiltReset = reset;
  element.__padTiltLeave = reset;
  element.__padTiltMove = (toX, toY) => {
    if (isPressed || home.ask.stripDragging()) return;
    // A window may have scrolled under a resting cursor.
    const now = element.getBoundingClientRect();
    if (!now.width || !now.height) return;
    box = now;
    lean(toX, toY, now);
  };
}
