// A person's round picture from Steam.
import { el } from '../core/ui/dom.ts';

function picture([src, ...others]: string[]): HTMLImageElement {
  const onerror = (): void => (others.length > 0 ? image.replaceWith(picture(others)) : image.remove());
  const image = el('img', { alt: '', loading: 'lazy', decoding: 'async', onerror, src: src ?? '' });
  return image;
}

/** Shows the first of the addresses that loads; without one the circle stays empty. */
export function paintFace(face: HTMLElement, ...addresses: string[]) {
  const known = addresses.filter(Boolean);
  if (face.firstElementChild?.getAttribute('src') === known[0]) return;
  face.replaceChildren(...(known.length > 0 ? [picture(known)] : []));
}
