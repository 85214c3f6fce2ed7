// The apps of the user's list that run now, each with a menu.

import { initialOf } from '../../../common/words.ts';
import { on } from '../../core/events.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import { APPS } from '../../core/stores/library.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { icon } from '../../core/ui/icons.ts';
import { appIconSrc } from '../apps/tile.ts';
import { openRunMenu } from './menu.ts';
import { appRunningEntry, type RunningEntry } from './running.ts';

/** The chips as last built; a steady state never rebuilds them under the pointer. */
let runBarSig = '';

/** The app's picture, or its first letter while it has none that loads. */
function iconSquare(app: AppEntry) {
  const letter = initialOf(app.title, '?');
  const src = appIconSrc(app);
  const square = el('span', { className: 'ico', 'aria-hidden': 'true' }, src ? null : letter);
  if (src) square.append(el('img', { src, alt: '', onerror: () => square.replaceChildren(letter) }));
  return square;
}

function runChip(app: AppEntry, entry: RunningEntry) {
  const openMenu = (event: MouseEvent) => {
    event.stopPropagation();
    ensureAudio();
    openRunMenu(app, entry, actions);
  };
  const actions = el(
    'button',
    {
      className: 'dots',
      'aria-label': `Actions for ${app.title}`,
      'aria-haspopup': 'menu',
      'aria-expanded': 'false',
      onclick: openMenu,
    },
    icon('dots'),
  );
  return el(
    'div',
    { className: 'run-chip glass' },
    iconSquare(app),
    el('span', { className: 'name' }, app.title),
    el('span', { className: 'dot', 'aria-hidden': 'true' }),
    actions,
  );
}

export function renderRunBar() {
  const running = APPS.flatMap(app => {
    const entry = appRunningEntry(app);
    return entry ? [{ app, entry }] : [];
  });
  const signature = running.map(({ app, entry }) => `${app.title}@${entry.pid}`).join('|');
  if (signature !== runBarSig) {
    runBarSig = signature;
    byId('run-row').replaceChildren(...running.map(({ app, entry }) => runChip(app, entry)));
  }
  byId('run-row').classList.toggle('hidden', running.length === 0);
  byId('run-empty').classList.toggle('hidden', running.length > 0);
}

export const startRunBar = () => on('runningChanged', renderRunBar);
