// The tabs inside the sign-in window and the Friends window.
import { byId } from '../core/ui/dom.ts';

/** Marks a tab as chosen or not, and shows or hides the pane that it controls. */
export function markTab(id: string, isChosen: boolean) {
  const tab = byId(id);
  tab.classList.toggle('on', isChosen);
  tab.ariaSelected = String(isChosen);
  byId(tab.getAttribute('aria-controls') ?? '').classList.toggle('hidden', !isChosen);
}
