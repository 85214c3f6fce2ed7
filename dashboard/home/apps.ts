// The Apps row: the user's programs and links as wide cards, searched and sorted without touching the stored list.
import { byId } from '../core/dom.ts';
import { APPS } from '../core/library.ts';
import type { AppEntry } from '../core/model.ts';
import { ensureAudio, sndFocus } from '../core/sounds.ts';
import { attachTilt } from '../core/tilt.ts';
import { library } from '../library/api.ts';
import { queueAppArt } from './apps-art.ts';
import { openApp } from './apps-open.ts';
import { buildAppTile } from './apps-tile.ts';
import { refreshFocus } from './focus-marks.ts';
import { state } from './state.ts';

const TILT_DEG = 10;

export type AppsSort = 'custom' | 'name' | 'name-desc';

/** What the row shows of the list, and in which order. */
export const appsView: { query: string; sort: AppsSort } = { query: '', sort: 'custom' };

export function appViewList(): AppEntry[] {
  const query = appsView.query.trim().toLowerCase();
  const shown = APPS.filter(({ title, sub = '' }) => [title, sub].some(text => text.toLowerCase().includes(query)));
  const byTitle = (a: AppEntry, b: AppEntry) => a.title.localeCompare(b.title);
  if (appsView.sort === 'name') shown.sort(byTitle);
  if (appsView.sort === 'name-desc') shown.sort((a, b) => byTitle(b, a));
  return shown;
}

function focusTile(position: number): boolean {
  if (state.focusArea === 'apps' && state.appSel === position) return false;
  state.focusArea = 'apps';
  state.appSel = position;
  refreshFocus();
  return true;
}

function tileOf(app: AppEntry, position: number) {
  const tile = buildAppTile(app, () => {
    ensureAudio();
    library.ask.openAppEditor(APPS.indexOf(app));
  });
  tile.addEventListener('pointerenter', () => {
    if (focusTile(position)) sndFocus();
  });
  tile.addEventListener('click', () => {
    ensureAudio();
    focusTile(position);
    openApp(app);
  });
  attachTilt(tile, tile, TILT_DEG, { noTrans: true });
  return tile;
}

export function buildApps() {
  const shown = appViewList();
  byId('apps-row').replaceChildren(...shown.map(tileOf));
  byId('apps-empty').classList.toggle('hidden', shown.length > 0);
  state.appSel = Math.max(0, Math.min(state.appSel, shown.length - 1));
  refreshFocus();
  queueAppArt();
}
