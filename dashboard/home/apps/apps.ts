// The Apps row: the user's programs and links as wide cards, searched and sorted without touching the stored list.
import { clamp } from '../../../common/clamp.ts';
import { searchText } from '../../../common/names.ts';
import { attachTilt } from '../../core/motion/tilt.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { APPS } from '../../core/stores/library.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { keepingFocus } from '../../core/ui/keep-focus.ts';
import { library } from '../../library/api.ts';
import { refreshFocus } from '../focus-marks.ts';
import { state } from '../state.ts';
import { queueAppArt } from './art.ts';
import { openApp } from './open.ts';
import { buildAppTile, editControl } from './tile.ts';

const TILT_DEG = 10;

export type AppsSort = 'custom' | 'name' | 'name-desc';

/** What the row shows of the list, and in which order. */
export const appsView: { query: string; sort: AppsSort } = { query: '', sort: 'custom' };

/**
 * filter makes a new array, so the in-place sorts below leave the stored order of APPS as it is.
 */
function appViewList(): AppEntry[] {
  const query = searchText(appsView.query);
  const shown = APPS.filter(({ title, sub = '' }) => [title, sub].some(text => searchText(text).includes(query)));
  const byTitle = (a: AppEntry, b: AppEntry) => a.title.localeCompare(b.title);
  if (appsView.sort === 'name') shown.sort(byTitle);
  // Swapping the arguments, instead of reversing the sorted list, keeps apps with equal titles in
  // their stored order.
  if (appsView.sort === 'name-desc') shown.sort((a, b) => byTitle(b, a));
  return shown;
}

/**
 * False when the tile was selected already, so that entering it again makes no sound. A click
 * ignores the answer.
 */
function focusTile(position: number): boolean {
  if (state.focusArea === 'apps' && state.appSel === position) return false;
  state.focusArea = 'apps';
  state.appSel = position;
  refreshFocus();
  return true;
}

function tileOf(app: AppEntry, position: number) {
  const tile = buildAppTile(app);
  const edit = editControl(app.title, () => {
    ensureAudio();
    // The editor takes a place in APPS, while position counts the cards shown. The place is looked
    // up at the click: sorted by name, the first card may be the fifth stored app.
    library.ask.openAppEditor(APPS.indexOf(app));
  });
  tile.addEventListener('pointerenter', () => {
    if (focusTile(position)) sndFocus();
  });
  tile.addEventListener('click', () => {
    ensureAudio();
    focusTile(position);
    void openApp(app);
  });
  attachTilt(tile, tile, TILT_DEG, { noTrans: true });
  return el('div', { className: 'app-card' }, tile, edit);
}

export function buildApps() {
  const shown = appViewList();
  const row = byId('apps-row');
  keepingFocus(row, () => row.replaceChildren(...shown.map(tileOf)));
  byId('apps-empty').classList.toggle('hidden', shown.length > 0);
  // A search that leaves 3 cards turns a selection of 5 into 2. This comes before refreshFocus,
  // which marks the tile at appSel.
  state.appSel = clamp(state.appSel, 0, shown.length - 1);
  refreshFocus();
  // The new tiles have registered their painters by now, so a picture found later reaches the card
  // on show.
  queueAppArt();
}
