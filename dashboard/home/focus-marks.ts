// Paints where the Home keys act: on a tile of the strip, on Play, or on a tile of the Apps row.
import { byId } from '../core/ui/dom.ts';
import { state } from './state.ts';

const mark = (tiles: Iterable<Element>, marked: number) => {
  let index = 0;
  for (const tile of tiles) tile.classList.toggle('sel', index++ === marked);
};

/** Never moves the strip. */
export function refreshFocus() {
  const inApps = state.focusArea === 'apps';
  mark(byId('strip-track').children, inApps ? -1 : state.sel);
  mark(byId('apps-row').querySelectorAll('.app-tile'), inApps ? state.appSel : -1);

  // The controller shows its focus with marks of its own.
  const inControllerMode = document.documentElement.classList.contains('pad-mode');
  byId('play-btn').classList.toggle('focused', state.focusArea === 'hub' && !inControllerMode);
}
