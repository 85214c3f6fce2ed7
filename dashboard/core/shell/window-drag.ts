// The top bar drags the frameless window. A press that travels becomes a drag and presses nothing;
// one that stays where it is remains a click on the control under it.
import { desktop, desktopCall } from '../desktop.ts';

const TRAVEL_PX = 6;

/** A release beside the bar sends it no click; the next real one must not be taken for it. */
const CLICK_WAIT_MS = 120;

interface Press {
  screenX: number;
  screenY: number;
  /** Undecided until the pointer has travelled. */
  becomes: 'undecided' | 'drag' | 'click';
}

let press: Press | null = null;
let swallowClick = false;
let isMoveQueued = false;

/** A drag in a field selects its text. */
const isField = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.matches('input, textarea, select') || target.isContentEditable);

function onPress({ button, screenX, screenY, target }: PointerEvent) {
  if (button !== 0) return;
  const isFullscreen = document.body.classList.contains('fullscreen-mode');
  press = isFullscreen ? null : { screenX, screenY, becomes: isField(target) ? 'click' : 'undecided' };
}

function decide(from: Press, { screenX, screenY }: PointerEvent) {
  if (Math.hypot(screenX - from.screenX, screenY - from.screenY) < TRAVEL_PX) return;
  // The host refuses while the window fills the screen.
  from.becomes = desktopCall('winDragStart', from.screenX, from.screenY) ? 'drag' : 'click';
  if (from.becomes !== 'drag') return;
  swallowClick = true;
  desktopCall('winDragMove');
}

function moveWithFrame() {
  if (isMoveQueued) return;
  isMoveQueued = true;
  requestAnimationFrame(() => {
    isMoveQueued = false;
    if (press?.becomes === 'drag') desktopCall('winDragMove');
  });
}

function onMove(event: PointerEvent) {
  if (press?.becomes === 'undecided') decide(press, event);
  else if (press?.becomes === 'drag') moveWithFrame();
}

function onEnd() {
  if (press?.becomes === 'drag') {
    desktopCall('winDragMove');
    desktopCall('winDragEnd');
  }
  press = null;
  if (!swallowClick) return;
  setTimeout(() => {
    swallowClick = false;
  }, CLICK_WAIT_MS);
}

function onClick(event: MouseEvent) {
  if (!swallowClick) return;
  swallowClick = false;
  event.preventDefault();
  event.stopImmediatePropagation();
}

export function startWindowDrag() {
  const bar = document.querySelector<HTMLElement>('.topbar');
  if (!bar || !desktop?.winDragStart) return;
  bar.addEventListener('pointerdown', onPress);
  bar.addEventListener('click', onClick, { capture: true });
  // The engine would rather drag a picture out of the page.
  bar.addEventListener('dragstart', event => event.preventDefault());
  addEventListener('pointermove', onMove);
  addEventListener('pointerup', onEnd);
  addEventListener('blur', onEnd);
}
