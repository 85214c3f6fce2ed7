// Cross presses, Circle goes back, the bumpers switch tabs.
import { openWindows } from '../../core/ui/windows.ts';
import { centreOf } from '../decide/geometry.ts';
import { bumperOwner } from '../decide/input.ts';
import { state } from '../state.ts';
import { padCurrentTarget } from '../targets.ts';
import { isField, leaveChoiceList } from './focus.ts';
import { holdSlider, isSlider, pressSlider } from './slider.ts';

let pressed: HTMLElement | null = null;

/** What Cross presses just now: a window that opens was opened from it, also where the focus had not settled there. */
export const padPressed = () => pressed;

export function padActivate() {
  const target = state.padTargetEl ?? padCurrentTarget();
  if (!target?.isConnected || target.matches(':disabled')) return;
  leaveChoiceList(target);
  if (isSlider(target)) pressSlider(target);
  if (isField(target)) return target.focus({ preventScroll: true });
  pressed = target;
  // By then all layers have been noted that this press opens.
  setTimeout(() => (pressed = null));
  const { x, y } = centreOf(target.getBoundingClientRect());
  const press = { bubbles: true, cancelable: true, view: window, clientX: Math.round(x), clientY: Math.round(y) };
  for (const type of ['mousedown', 'mouseup', 'click']) target.dispatchEvent(new MouseEvent(type, press));
}

const BACK_ARMED_MS = 250;

let isBackArmed = false;

/** Whether what closes now was closed by Circle. */
export const padBackArmed = () => isBackArmed;

export function padBack() {
  holdSlider(null);
  isBackArmed = true;
  setTimeout(() => (isBackArmed = false), BACK_ARMED_MS);
  document.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true, cancelable: true }),
  );
}

/** Those of the topmost window that has some, else the top bar's. */
function tabsInReach() {
  const layers = openWindows().map((dialog, z) => {
    const tabs = [...dialog.querySelectorAll<HTMLElement>('[role="tab"]')];
    return { id: dialog.id, open: true, tabCount: tabs.length, z, tabs };
  });
  const owner = bumperOwner(layers);
  return layers.find(({ id }) => id === owner)?.tabs ?? [...document.querySelectorAll<HTMLElement>('.tabs .tab')];
}

export function padTabSwitch(direction: -1 | 1) {
  const tabs = tabsInReach();
  const current = Math.max(
    0,
    tabs.findLastIndex(tab => tab.matches('.active, .on, [aria-selected="true"]')),
  );
  const next = tabs.length > 1 && tabs.at((current + direction) % tabs.length);
  if (!next) return;
  leaveChoiceList(next);
  next.click();
}
