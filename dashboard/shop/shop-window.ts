// The window that a shop opens above the hub for a payment or a sign-in: the way back from it.
import { desktopCall } from '../core/desktop.ts';
import { pad } from '../pad/api.ts';

let isOpen = false;

export const shopWindowOpen = () => isOpen;

export function closeShopWindow() {
  if (isOpen) desktopCall('closeShopWindow');
}

export function watchShopWindow() {
  desktopCall('onShopWindow', isThere => {
    isOpen = isThere;
    // Escape closes it, also where it is typed for Circle, which the hub may hear only now.
    if (!isThere) pad.ask.noteKey('Escape');
  });
  // What these buttons lead to would lie behind the window.
  const leadBack = ({ target }: Event) => (target as Element).closest('.topbar, #shop-nav') && closeShopWindow();
  document.addEventListener('click', leadBack, { capture: true });
}
