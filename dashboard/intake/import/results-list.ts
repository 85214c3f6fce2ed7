// The list of what a scan found, with a checkbox for everything new. Games, apps and launchers share it.

import { counted } from '../../../common/words.ts';
import { buildChunked } from '../../core/ui/chunked.ts';
import { el } from '../../core/ui/dom.ts';
import { type ImportScope, isAtWork } from './scope.ts';

interface Candidate {
  /**
   * Left undefined until `render` first meets the item as new and ticks it. An explicit false is
   * the user's choice and survives a later render of the same object.
   */
  name: string;
  selected?: boolean;
}

/**
 * Only 'new' gets a checkbox and can be imported. 'absent' reads "not installed", and 'duplicate'
 * reads the list's own `duplicateNote`.
 */
type Verdict = 'new' | 'duplicate' | 'absent';

interface ListRules<Item> {
  noun: string;
  /** Judges against the library as it is at this call. */
  judge(): (item: Item) => Verdict;
  duplicateNote: string;
  /** What follows the length of the list in its toolbar. */
  countedAs: string;
  tagOf?(item: Item): HTMLElement;
}

export interface Listing<Item> {
  found: Item[];
  newCount: number;
  dupCount: number;
  absentCount: number;
}

export interface ResultsList<Item> {
  render(found: Item[], scope: ImportScope): Listing<Item>;
  clear(scope: ImportScope): void;
  listingOf(scope: ImportScope): Listing<Item> | undefined;
  /** What is ticked and still new. */
  chosen(scope: ImportScope): Item[];
  updateAddBtn(scope: ImportScope): void;
}

export function createResultsList<Item extends Candidate>(rules: ListRules<Item>): ResultsList<Item> {
  /** By results element: a card's Import button imports what that card shows. */
  const listings = new Map<HTMLElement, Listing<Item>>();

  const listingOf = (scope: ImportScope) => listings.get(scope.resultsEl);

  // Judges again instead of trusting the drawn rows, so an item that has joined the library since
  // then drops out even if its box is still ticked. A card that was never rendered gives an empty
  // list.
  function chosen(scope: ImportScope): Item[] {
    const verdictOf = rules.judge();
    return listingOf(scope)?.found.filter(item => item.selected !== false && verdictOf(item) === 'new') ?? [];
  }

  // `render` passes the count it already has; other callers let `chosen` work it out. The button
  // also stays disabled while a scan or import holds the card, whatever is ticked.
  function updateAddBtn(scope: ImportScope, count = chosen(scope).length) {
    scope.addBtn.disabled = count === 0 || isAtWork(scope);
    scope.addBtn.textContent = count
      ? `Import ${counted(count, `selected ${rules.noun}`)}`
      : `Import new ${rules.noun}s`;
  }

  function toolbar({ found, newCount }: Listing<Item>, scope: ImportScope) {
    const tickAll = (label: string, selected: boolean) => {
      const onclick = () => {
        const verdictOf = rules.judge();
        // Items that are no longer new keep their mark. A row built after this click takes its
        // tick from `item.selected`, so the model has to change along with the boxes.
        for (const item of found) if (verdictOf(item) === 'new') item.selected = selected;
        // In a list that is drawn anew, keyboard and controller would lose the pressed button.
        for (const box of scope.resultsEl.querySelectorAll('input')) box.checked = selected;
        updateAddBtn(scope);
      };
      return el('button', { className: 'import-mini-btn', onclick }, label);
    };
    const count = el('span', {}, `${found.length} ${rules.countedAs} · ${newCount} new`);
    return el('div', { className: 'imp-bar' }, count, tickAll('Check all', true), tickAll('Uncheck all', false));
  }

  function row(item: Item, verdict: Verdict | undefined, scope: ImportScope) {
    const words = [rules.tagOf?.(item), el('span', { className: 'imp-name', title: item.name }, item.name)];
    if (verdict !== 'new') {
      const note = verdict === 'absent' ? 'not installed' : rules.duplicateNote;
      return el('div', { className: 'imp-row dim' }, ...words, el('small', {}, note));
    }
    const box = el('input', { type: 'checkbox', checked: item.selected, 'aria-label': `Import ${item.name}` });
    box.addEventListener('change', () => {
      item.selected = box.checked;
      updateAddBtn(scope);
    });
    return el('label', { className: 'imp-row tick' }, box, ...words);
  }

  function render(found: Item[], scope: ImportScope): Listing<Item> {
    // One judge serves the whole list, and its verdicts are matched to items by index. For new,
    // duplicate, new the counts are 2, 1 and 0. `found` must therefore keep its order until the
    // rows are built.
    const verdicts = found.map(rules.judge());
    const having = (verdict: Verdict) => found.filter((_, index) => verdicts[index] === verdict);
    const fresh = having('new');
    for (const item of fresh) item.selected ??= true;
    const listing = {
      found,
      newCount: fresh.length,
      dupCount: having('duplicate').length,
      absentCount: having('absent').length,
    };
    listings.set(scope.resultsEl, listing);

    // Clears the previous rows. The toolbar needs at least one new item, since its buttons act on
    // nothing else.
    scope.resultsEl.replaceChildren(...(fresh.length ? [toolbar(listing, scope)] : []));
    buildChunked(scope.resultsEl, found, (item, index) => row(item, verdicts[index], scope));
    updateAddBtn(scope, fresh.filter(item => item.selected).length);
    return listing;
  }

  // Clearing is a render of nothing: `listingOf` then answers a listing with zero counts, not
  // undefined, and the import button is disabled.
  return { render, listingOf, chosen, updateAddBtn, clear: scope => render([], scope) };
}
