// The strip: a row of covers, one for each pinned game.
import { clamp } from '../../../common/clamp.ts';
import { attachTilt } from '../../core/motion/tilt.ts';
import { updateOStats } from '../../core/shell/search.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { pinnedGames } from '../../core/stores/pins.ts';
import type { CoverFrame } from '../../core/ui/cover.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { players } from '../../players/api.ts';
import { refreshFocus } from '../focus-marks.ts';
import { forgetSelection, select } from '../selection.ts';
import { state } from '../state.ts';
import { noteAppStripWrite, stripOwnScroll, tiles, updateStripFade, viewport } from './camera.ts';
import { fillFrame } from './cover.ts';

/** Two rows with the same text differ in their pictures at most. */
const stripStructureSig = () => state.visible.map(game => game.key).join('|');

/** What stands on the strip now. */
let stripSig: string | null = null;

function tileOf(game: LibraryGame, index: number) {
  const frame: CoverFrame = el('span', { className: 'frame', draggable: true });
  fillFrame(frame, game);
  const choose = () => {
    ensureAudio();
    state.focusArea = 'strip';
    select(index, true);
  };
  const tile = el('button', { className: 'gicon', 'aria-label': game.title, onclick: choose }, frame);
  attachTilt(frame, tile, undefined, { noTrans: true });
  return tile;
}

/** A shorter row moves the scroll position by itself; that must not count as the user's scroll. */
function keepCamera(rebuild: () => void) {
  const view = viewport();
  const before = view.scrollLeft;
  rebuild();
  if (view.scrollLeft === before) return;
  stripOwnScroll('app');
  noteAppStripWrite(view.scrollLeft);
}

/** Builds every tile anew. The caller repaints the focus marks. */
export function buildStrip() {
  const { visible } = state;
  keepCamera(() => byId('strip-track').replaceChildren(...visible.map(tileOf)));

  const isEmpty = visible.length === 0;
  byId('empty-strip').classList.toggle('hidden', !isEmpty);
  byId('hub').classList.toggle('hidden', isEmpty);
  if (isEmpty) {
    byId('news-zone').classList.add('hidden');
    players.ask.stopTrailer();
    players.ask.followHome(null);
    forgetSelection();
  }
  state.sel = clamp(state.sel, 0, visible.length - 1);
  updateStripFade();
  stripSig = stripStructureSig();
}

/** New pictures change only the frames that show them; a rebuild would make the selected cover flicker. */
export function paintStripArtInPlace() {
  if (stripStructureSig() !== stripSig) return false;
  const shown = tiles();
  for (const [index, game] of state.visible.entries()) fillFrame(shown[index]?.firstElementChild as CoverFrame, game);
  return true;
}

/** After every change of the pinned games or the library: the selected game stays selected. */
export function applyFilters() {
  const selected = state.visible[state.sel]?.key;
  state.visible = pinnedGames();
  buildStrip();
  state.sel = Math.max(
    0,
    state.visible.findIndex(game => game.key === selected),
  );
  select(state.sel, true);
  refreshFocus();
  updateOStats();
}
