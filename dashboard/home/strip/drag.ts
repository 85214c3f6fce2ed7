// Reordering the strip: grab a cover and drop it before or after another one.
// The listeners stand on the track, because every drop builds the tiles anew.

import { gameByKey } from '../../core/stores/library.ts';
import { movePinnedTo, pinnedGames, pinOrder } from '../../core/stores/pins.ts';
import { byId } from '../../core/ui/dom.ts';
import { indexBeside, justDragged, letDrag, type Side } from '../../core/ui/reordering.ts';
import { toast } from '../../core/ui/toast.ts';
import { refreshFocus } from '../focus-marks.ts';
import { select } from '../selection.ts';
import { state } from '../state.ts';
import { centerStrip, stripOwnScroll, tiles, viewport } from './camera.ts';
import { buildStrip } from './strip.ts';

/** Near an end of the strip the row moves on under the pointer. */
const EDGE_PX = 70;
const EDGE_STEP_PX = 16;

/** The click that a drag leaves behind selects nothing. */
const CLICK_AFTER_DRAG_MS = 200;

let isDragging = () => false;

export const stripDragging = () => isDragging();

function scrollAtEdge({ clientX }: DragEvent) {
  if (!stripDragging()) return;
  const view = viewport();
  const { left, right } = view.getBoundingClientRect();
  if (clientX < left + EDGE_PX) view.scrollLeft -= EDGE_STEP_PX;
  else if (clientX > right - EDGE_PX) view.scrollLeft += EDGE_STEP_PX;
}

function move(key: string, targetKey: string, side: Side) {
  const [moved, target] = [gameByKey(key), gameByKey(targetKey)];
  if (!moved || !target || !movePinnedTo(key, indexBeside(pinOrder, key, targetKey, side))) return;

  // The row may still be scrolling from the drag; where it comes to rest must not select a game.
  stripOwnScroll('app');
  state.visible = pinnedGames();
  buildStrip();
  followMoved(key);
  toast(`Moved “${moved.title}” ${side === 'left' ? 'before' : 'after'} “${target.title}”.`);
}

/** The selected game keeps the selection where it lands; any other game takes it. */
function followMoved(key: string) {
  const index = state.visible.findIndex(game => game.key === key);
  state.focusArea = 'strip';
  if (key !== state.hubGame?.key) return select(index, true);
  state.sel = index;
  refreshFocus();
  centerStrip();
}

function onClick(event: Event) {
  if (justDragged(CLICK_AFTER_DRAG_MS)) event.stopPropagation();
}

export function startStripDrag() {
  const track = byId('strip-track');
  isDragging = letDrag(track, { items: '.gicon', keyOf: tile => state.visible[[...tiles()].indexOf(tile)]?.key, move });
  track.addEventListener('dragover', scrollAtEdge);
  track.addEventListener('click', onClick, { capture: true });
}
