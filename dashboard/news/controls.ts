// Small behaviours that the news views share.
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

/** Rebuilds a list. The keyboard goes on at the new control with the same `data-focus` as the one it was on. */
export function keepingFocus(list: HTMLElement, rebuild: () => void) {
  const focused = document.activeElement;
  const name = list.contains(focused) && focused?.closest('[data-focus]')?.getAttribute('data-focus');
  rebuild();
  if (name) list.querySelector<HTMLElement>(`[data-focus="${CSS.escape(name)}"]`)?.focus({ preventScroll: true });
}
