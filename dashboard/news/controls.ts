// The rows of chips that the news views share.
import { ensureAudio } from '../core/sound/sounds.ts';

/** A row of chips of which one is active; each names its value in `attribute`. */
export function wireChips(attribute: string, pick: (value: string) => void) {
  const chips = [...document.querySelectorAll(`[${attribute}]`)];
  for (const chip of chips) {
    chip.addEventListener('click', () => {
      ensureAudio();
      for (const other of chips) {
        other.classList.toggle('active', other === chip);
        other.setAttribute('aria-pressed', String(other === chip));
      }
      pick(chip.getAttribute(attribute) ?? '');
    });
  }
}
