// Tells a screen reader which game Home has turned to: it follows the keyboard's focus, which the arrows do not move.
import { debounced } from '../core/debounced.ts';
import { on } from '../core/events.ts';
import { setText } from '../core/ui/dom.ts';
import { shownGame } from './state.ts';

/** A held arrow passes many games. Longer than a key waits before it repeats. */
const SETTLE_MS = 600;
/** The panel below holds the name too, and whoever reads on should not come upon it twice. */
const GONE_AFTER_MS = 2000;

export function startSpokenGame() {
  const say = (name: string) => setText('hub-spoken', name);
  const clear = debounced(() => say(''), GONE_AFTER_MS);
  const sayGame = debounced(() => {
    const hasReadIt = document.activeElement?.matches('.gicon.sel');
    if (!hasReadIt) say(shownGame()?.title ?? '');
    clear();
  }, SETTLE_MS);
  on('gameSelected', sayGame);
}
