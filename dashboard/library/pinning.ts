// The controls on the Library's tiles that pin a game to Home.
import { gameByKey } from '../core/stores/library.ts';
import { pinOrder } from '../core/stores/pins.ts';

/** Paints a control that pins the game whose key it carries in `data-pin-key`. */
export function paintPinControl(control: HTMLElement) {
  const { pinKey = '' } = control.dataset;
  const on = pinOrder.includes(pinKey);
  const title = gameByKey(pinKey)?.title ?? '';
  control.classList.toggle('on', on);
  control.setAttribute('aria-label', on ? `Unpin ${title} from Home` : `Pin ${title} to Home`);
  if (control.classList.contains('icon-btn')) {
    control.dataset.tip = on ? 'Unpin from Home' : 'Pin to Home';
  } else {
    control.textContent = on ? 'Pinned ✓' : 'Pin';
    control.title = on ? 'Pinned to Home. Click to unpin' : 'Pin to Home';
  }
}

export function refreshPinStates() {
  for (const control of document.querySelectorAll<HTMLElement>('[data-pin-key]')) paintPinControl(control);
}
