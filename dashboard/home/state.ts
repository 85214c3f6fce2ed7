// Where the user is on Home. The strip, the hub panel, the keys and the Apps row share it.
import type { LibraryGame } from '../core/stores/model.ts';
import type { FocusArea } from './api.ts';

interface HomeState {
  /** The strip's games: the pinned ones in pin order. Replaced whole, then the strip is built anew. */
  visible: LibraryGame[];
  /** The selected tile's index in `visible`. */
  sel: number;
  /** The game that the hub panel shows. Emptying the strip keeps it. Written by `select` only. */
  hubGame: LibraryGame | null;
  /** Where the arrow keys act. */
  focusArea: FocusArea;
  /** The focused tile of the Apps row, counted as displayed. */
  appSel: number;
}

export const state: HomeState = { visible: [], sel: 0, hubGame: null, focusArea: 'strip', appSel: 0 };

/** With no game on the strip, the hub panel is hidden too. */
export const shownGame = () => (state.visible.length ? state.hubGame : null);
