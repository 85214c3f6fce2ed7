// Reordering the strip: grab a cover and drop it before or after another one.
// The listeners stand on the track, because every drop builds the tiles anew.

import { gameByKey } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { movePinnedTo, pinnedGames, pinOrder } from '../../core/stores/pins.ts';
import { byId } from '../../core/ui/dom.ts';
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

let stripDragKey: string | null = null;
let stripJustDraggedAt = 0;

export const stripDragging = () => stripDragKey !== null;

function stripTileFromEvent({ target }: Event) {
  return target instanceof Element ? target.closest<HTMLElement>('.gicon') : null;
}

const gameOf = (tile: HTMLElement | null): LibraryGame | undefined =>
  tile ? state.visible[[...tiles()].indexOf(tile)] : undefined;

function stripDropSide(event: DragEvent, tile: HTMLElement): 'left' | 'right' {
  const { left, width } = tile.getBoundingClientRect();
  return event.clientX - left < width / 2 ? 'left' : 'right';
}

function stripClearDropHints() {
  for (const tile of tiles()) tile.classList.remove('drag-over-left', 'drag-over-right');
}

/** The tile that a drop would count for: any but the dragged one. */
function dropTarget(event: DragEvent) {
  const tile = stripTileFromEvent(event);
  const game = gameOf(tile);
  return tile && game && game.key !== stripDragKey ? { tile, game, side: stripDropSide(event, tile) } : null;
}

function endDrag() {
  stripDragKey = null;
  stripJustDraggedAt = Date.now();
}

function onDragStart(event: DragEvent) {
  const tile = stripTileFromEvent(event);
  const game = gameOf(tile);
  if (!tile || !game) return;
  stripDragKey = game.key;
  tile.classList.add('dragging');
  // A rebuild may take the tile off the page; then nobody but the tile hears of the end.
  tile.addEventListener('dragend', onDragEnd);
  if (!event.dataTransfer) return;
  event.dataTransfer.effectAllowed = 'move';
  event.dataTransfer.setData('text/plain', game.key);
}

function scrollAtEdge(x: number) {
  const view = viewport();
  const { left, right } = view.getBoundingClientRect();
  if (x < left + EDGE_PX) view.scrollLeft -= EDGE_STEP_PX;
  else if (x > right - EDGE_PX) view.scrollLeft += EDGE_STEP_PX;
}

/** Files, links and text from elsewhere are not accepted. */
function onDragOver(event: DragEvent) {
  if (!stripDragging()) return;
  event.preventDefault();
  if (event.dataTransfer) event.dataTransfer.dropEffect = 'move';
  scrollAtEdge(event.clientX);
  stripClearDropHints();
  const target = dropTarget(event);
  target?.tile.classList.add(`drag-over-${target.side}`);
}

function onDragLeave({ relatedTarget }: DragEvent) {
  if (!byId('strip-track').contains(relatedTarget as Node | null)) stripClearDropHints();
}

/** The index counts in the order without the dragged game. */
function indexBeside(targetKey: string, draggedKey: string, side: 'left' | 'right') {
  const others = pinOrder.filter(key => key !== draggedKey);
  return others.indexOf(targetKey) + (side === 'right' ? 1 : 0);
}

function onDrop(event: DragEvent) {
  event.preventDefault();
  const key = stripDragKey;
  if (!key) return;
  stripClearDropHints();
  const target = dropTarget(event);
  const moved = gameByKey(key);
  if (!target || !moved || !movePinnedTo(key, indexBeside(target.game.key, key, target.side))) return;

  endDrag();
  // The row may still come to rest from the way here; that chooses nothing now.
  stripOwnScroll('app');
  state.visible = pinnedGames();
  buildStrip();
  followMoved(key);
  toast(`Moved “${moved.title}” ${target.side === 'left' ? 'before' : 'after'} “${target.game.title}”.`);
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

function onDragEnd() {
  endDrag();
  for (const tile of tiles()) tile.classList.remove('dragging');
  stripClearDropHints();
}

function onClick(event: Event) {
  if (Date.now() - stripJustDraggedAt < CLICK_AFTER_DRAG_MS) event.stopPropagation();
}

export function startStripDrag() {
  const track = byId('strip-track');
  track.addEventListener('dragstart', onDragStart);
  track.addEventListener('dragover', onDragOver);
  track.addEventListener('dragleave', onDragLeave);
  track.addEventListener('drop', onDrop);
  track.addEventListener('click', onClick, { capture: true });
}
