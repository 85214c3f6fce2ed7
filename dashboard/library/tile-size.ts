// How large the Library's tiles are; one button goes round the sizes.

import { ensureAudio, sndFocus } from '../core/sound/sounds.ts';
import { readText, writeText } from '../core/stores/storage.ts';
import { byId } from '../core/ui/dom.ts';

const LIB_TILE_SIZE_KEY = 'zolvarin-lib-tile-size-v1';

/** In the order that the button follows; each has its class in the style sheet. */
const LIB_TILE_SIZES = [
  { id: 'small', label: 'Small', look: 'tile-sm' },
  { id: 'medium', label: 'Medium', look: 'tile-md' },
  { id: 'large', label: 'Large', look: 'tile-lg' },
  { id: 'xl', label: 'Extra large', look: 'tile-xl' },
] as const;

/**
 * Used when no size is stored or the stored id is not in the list.
 */
const LARGE = LIB_TILE_SIZES[2];

const sizeOf = (id: string | null) => LIB_TILE_SIZES.find(size => size.id === id) ?? LARGE;
/**
 * The remainder leads from the last size back to the first: for Extra large, (3 + 1) % 4 = 0,
 * which is Small. A size from the list always finds a successor, so the fallback is there for the
 * type alone.
 */
const sizeAfter = (size: (typeof LIB_TILE_SIZES)[number]) =>
  LIB_TILE_SIZES[(LIB_TILE_SIZES.indexOf(size) + 1) % LIB_TILE_SIZES.length] ?? LARGE;

function applyLibTileSize(size: (typeof LIB_TILE_SIZES)[number]) {
  const next = sizeAfter(size).label;
  const button = byId('btn-lib-size');
  // Takes away every size class first, since the grid does not say which one it carries and two at
  // once would compete.
  byId('lib-grid').classList.remove(...LIB_TILE_SIZES.map(({ look }) => look));
  byId('lib-grid').classList.add(size.look);
  byId('lib-size-label').textContent = size.label;
  button.title = `Tile size: ${size.label}. Click for ${next}`;
  button.setAttribute('aria-label', `Tile size: ${size.label}. Activate to switch to ${next} tiles.`);
}

export function startTileSize() {
  // Storage is read just this once. Later clicks step on from this variable and write the new id
  // back.
  let size = sizeOf(readText(LIB_TILE_SIZE_KEY));
  applyLibTileSize(size);
  byId('btn-lib-size').addEventListener('click', () => {
    ensureAudio();
    sndFocus();
    size = sizeAfter(size);
    writeText(LIB_TILE_SIZE_KEY, size.id);
    applyLibTileSize(size);
  });
}
