// What the banners of What's New and Deals share: two picture layers that crossfade, and a dot for each slide.
import { byId, el } from '../core/ui/dom.ts';

export interface Layer {
  image: HTMLImageElement;
  /** Into the image and the backdrop behind it; "" clears both. */
  setPicture(url: string): void;
  /** Fades this layer in and the other one out. */
  turnOn(): void;
}

/** The layer of a banner that does not show. */
export function spareLayer(bannerId: string): Layer {
  const [a, b] = [byId(`${bannerId}-a`), byId(`${bannerId}-b`)];
  const [spare, shown] = a.classList.contains('on') ? [b, a] : [a, b];
  const backdrop = spare.firstElementChild as HTMLElement;
  const image = spare.lastElementChild as HTMLImageElement;
  return {
    image,
    setPicture(url) {
      image.classList.toggle('hidden', !url);
      if (url) image.src = url;
      else image.removeAttribute('src');
      backdrop.style.backgroundImage = url ? `url("${url.replace(/["\\\n\r\f]/g, encodeURIComponent)}")` : '';
    },
    turnOn() {
      spare.classList.add('on');
      shown.classList.remove('on');
    },
  };
}

/** Any whole number as a place among `count` slides; negative ones count from the end. */
export const wrapIndex = (index: number, count: number) => ((index % count) + count) % count;

export function buildDots(group: HTMLElement, labels: string[], pick: (index: number) => void) {
  const dot = (label: string, index: number) =>
    el('button', {
      role: 'tab',
      'aria-label': label,
      onclick: event => {
        event.stopPropagation();
        pick(index);
      },
    });
  group.replaceChildren(...labels.map(dot));
}

export function markDot(group: HTMLElement, current: number) {
  for (const [index, dot] of [...group.children].entries()) {
    dot.classList.toggle('on', index === current);
    dot.setAttribute('aria-selected', String(index === current));
  }
}
