// Keeps the keyboard's place in a list that is built anew.

/** The keyboard goes on at the new control with the same `data-focus` as the one it was on. */
export function keepingFocus(list: HTMLElement, rebuild: () => void) {
  const focused = document.activeElement;
  const name = list.contains(focused) && focused?.closest('[data-focus]')?.getAttribute('data-focus');
  rebuild();
  if (name) list.querySelector<HTMLElement>(`[data-focus="${CSS.escape(name)}"]`)?.focus({ preventScroll: true });
}
