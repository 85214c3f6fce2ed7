// Search, order and card size of the Apps row.

import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { readText, writeText } from '../../core/stores/storage.ts';
import { byId } from '../../core/ui/dom.ts';
import { library } from '../../library/api.ts';
import { type AppsSort, appsView, buildApps } from './apps.ts';

const SIZE_KEY = 'zolvarin-apps-size-v1';

/**
 * Merges only the given fields, so a new search keeps the order and a new order keeps the search.
 */
function change(view: Partial<typeof appsView>) {
  Object.assign(appsView, view);
  buildApps();
}

/**
 * Paints without saving, so the start can use it as well as the click.
 */
function paintSize(isCompact: boolean) {
  const [size, other] = isCompact ? ['Compact', 'Large'] : ['Large', 'Compact'];
  document.querySelector('.apps-zone')?.classList.toggle('apps-compact', isCompact);
  byId('apps-size-label').textContent = size;
  const button = byId('btn-apps-size');
  button.title = `Card size: ${size}. Click for ${other}`;
  button.setAttribute('aria-label', `Card size: ${size}. Activate to switch to ${other} cards.`);
}

/**
 * Call once, after the toolbar's elements exist: a second call would add a second set of
 * listeners, and one click would switch the size twice.
 */
export function startAppsToolbar() {
  const search = byId<HTMLInputElement>('apps-search');
  search.addEventListener('input', () => change({ query: search.value }));

  const sort = byId<HTMLSelectElement>('apps-sort');
  sort.addEventListener('change', () => {
    change({ sort: sort.value as AppsSort });
    sndFocus();
  });

  // Anything stored other than "compact", or nothing at all, means large cards.
  let isCompact = readText(SIZE_KEY) === 'compact';
  paintSize(isCompact);
  byId('btn-apps-size').addEventListener('click', () => {
    isCompact = !isCompact;
    writeText(SIZE_KEY, isCompact ? 'compact' : 'large');
    paintSize(isCompact);
    sndFocus();
  });

  byId('btn-add-app').addEventListener('click', () => {
    ensureAudio();
    // The cards pass a place in APPS here; -1 is no place, as the app is not in the list yet.
    library.ask.openAppEditor(-1);
  });
}
