// One card of the Apps row: the app's art, its name, and the way to its editor.

import { missedNetwork } from '../../core/network.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { el } from '../../core/ui/dom.ts';
import { icon } from '../../core/ui/icons.ts';

/** What the user picked stands above what was found. */
export const appHeroSrc = (app: AppEntry) => app.heroPick || app.heroAuto || '';
export const appLogoSrc = (app: AppEntry) => app.logoPick || app.logoAuto || '';
export const appIconSrc = (app: AppEntry) => app.iconData || app.iconUrl || '';

/** Paint the card that shows an app now. */
const painters = new WeakMap<AppEntry, () => void>();

export const paintAppTileArt = (app: AppEntry) => painters.get(app)?.();

/** A picture that cannot be loaded hides; the app keeps its address. */
function picture(className: string, show: (isShown: boolean) => void = () => {}) {
  const toggle = (isShown: boolean) => {
    image.classList.toggle('hidden', !isShown);
    show(isShown);
  };
  const image = el('img', {
    className: `${className} hidden`,
    alt: '',
    draggable: false,
    onerror() {
      toggle(false);
      missedNetwork();
    },
  });
  const paint = (src: string) => {
    if (src === (image.getAttribute('src') ?? '')) return;
    if (src) image.src = src;
    else image.removeAttribute('src');
    toggle(src !== '');
  };
  return { image, paint };
}

/** It lies over the card and is no part of it: a control inside a button is lost to screen readers. */
export const editControl = (title: string, edit: () => void) =>
  el(
    'button',
    {
      className: 'dots',
      'aria-label': `Edit ${title}`,
      'data-focus': `edit ${title}`,
      title: 'Edit app',
      onclick: edit,
      // Home's own keys would open the app.
      onkeydown: event => ['Enter', ' '].includes(event.key) && event.stopPropagation(),
    },
    icon('dots'),
  );

export function buildAppTile(app: AppEntry) {
  const { title, sub = '' } = app;
  const hero = picture('hero', isShown => tile.classList.toggle('art', isShown));
  const logo = picture('mark');
  const tile = el(
    'button',
    { className: 'app-tile glass', 'data-focus': title },
    hero.image,
    el('span', { className: 'dimmer' }),
    el('span', { className: 'logo' }, logo.image),
    el('span', { className: 'text' }, el('b', {}, title), el('small', {}, sub)),
  );
  painters.set(app, () => {
    hero.paint(appHeroSrc(app));
    logo.paint(appLogoSrc(app) || appIconSrc(app));
    logo.image.classList.toggle('icon-only', !appLogoSrc(app));
  });
  paintAppTileArt(app);
  return tile;
}
