// Sliders, which no click from code can move. Cross sets one to where the free cursor points; under the
// D-pad's focus Cross takes hold of it, and Left and Right move it until Cross or another direction lets go.
import { state } from '../state.ts';

/** From one end to the other. */
const PRESSES = 20;

let held: HTMLInputElement | null = null;

export const isSlider = (element: Element): element is HTMLInputElement => element.matches('input[type="range"]');

export function holdSlider(slider: HTMLInputElement | null) {
  held?.classList.remove('pad-held');
  held = slider;
  held?.classList.add('pad-held');
}

const rangeOf = ({ min, max }: HTMLInputElement) => Number(max || 100) - Number(min);

/** The slider itself keeps the value within its range and on its steps. */
function setValue(slider: HTMLInputElement, value: number) {
  slider.valueAsNumber = value;
  for (const type of ['input', 'change']) slider.dispatchEvent(new Event(type, { bubbles: true }));
}

export function pressSlider(slider: HTMLInputElement) {
  if (state.padLastNav === 'dpad') return holdSlider(held === slider ? null : slider);
  const { left, width } = slider.getBoundingClientRect();
  setValue(slider, Number(slider.min) + (rangeOf(slider) * (state.padPos.x - left)) / width);
}

/** Answers whether the press went to a slider. */
export function stepHeldSlider(dx: number): boolean {
  if (!dx || held !== state.padFocusEl) holdSlider(null);
  if (held) setValue(held, held.valueAsNumber + dx * Math.max(rangeOf(held) / PRESSES, Number(held.step) || 1));
  return held !== null;
}
