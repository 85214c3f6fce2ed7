// What a press on a button, or on something that acts like one, sets going.
import { ensureAudio, sndFocus } from '../sound/sounds.ts';

/** With the confirm sound. */
export const onPress = (button: HTMLElement, act: () => unknown) =>
  button.addEventListener('click', () => {
    ensureAudio();
    sndFocus();
    act();
  });

/** Makes a banner or a row act like a link: a button may hold no other. Keys pressed on a button inside stay its own. */
export function onActivate(element: HTMLElement, act: () => void) {
  element.addEventListener('click', act);
  element.addEventListener('keydown', event => {
    if (event.target !== element || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    element.click();
  });
}
