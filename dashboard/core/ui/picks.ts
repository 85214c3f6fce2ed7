// The lists of found pictures and songs in the editors, from which the user picks one.
import type { SgdbImage } from '../../../common/sgdb.ts';
import { type ElementProps, el } from './dom.ts';

/** A picture that cannot be shown leaves the list. */
export function thumbButton({ url, thumb }: SgdbImage, props: ElementProps<HTMLButtonElement>) {
  const picture = el('img', { alt: '', loading: 'lazy', src: thumb || url, onerror: () => button.remove() });
  const button: HTMLButtonElement = el('button', { 'data-url': url, ...props }, picture);
  return button;
}

/** Marks the buttons of a list that `isApplied` holds for, and no others. */
export function markApplied(list: HTMLElement, isApplied: (button: HTMLButtonElement) => boolean) {
  for (const button of list.querySelectorAll('button')) {
    button.classList.toggle('applied', isApplied(button));
    button.setAttribute('aria-pressed', String(isApplied(button)));
  }
}
