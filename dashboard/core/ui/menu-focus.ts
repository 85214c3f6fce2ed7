// How the keyboard and the controller get into a small menu of buttons, and through it.
import { pad } from '../../pad/api.ts';

/** Takes the controller along while it is in use. */
export function focusWithPad(control: HTMLElement) {
  control.focus({ preventScroll: true });
  if (document.documentElement.classList.contains('pad-mode')) pad.ask.padFocusTo(control);
}

/** `leave` gives the focus back to the menu's button; from there Tab moves on to the control behind it. */
export function walkMenuByKeys(menu: HTMLElement, leave: () => void) {
  menu.addEventListener('keydown', event => {
    if (event.key === 'Tab') return leave();
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const entries = [...menu.querySelectorAll<HTMLElement>('button:not(.hidden)')];
    const next = entries.indexOf(document.activeElement as HTMLElement) + step;
    entries.at(next % entries.length)?.focus();
  });
}
