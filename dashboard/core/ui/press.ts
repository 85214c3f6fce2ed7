// Buttons that answer a press with the confirm sound.
import { ensureAudio, sndFocus } from '../sound/sounds.ts';

export const onPress = (button: HTMLElement, act: () => unknown) =>
  button.addEventListener('click', () => {
    ensureAudio();
    sndFocus();
    act();
  });
