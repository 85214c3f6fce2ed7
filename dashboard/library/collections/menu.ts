// The settings of the open collection: rename it, move it among the others, delete it.
import { collections, deleteCollection, moveCollection } from '../../core/stores/collections.ts';
import type { GameCollection } from '../../core/stores/model.ts';
import { el } from '../../core/ui/dom.ts';
import { icon } from '../../core/ui/icons.ts';
import { pressBeganIn } from '../../core/ui/scrim.ts';
import { toast } from '../../core/ui/toast.ts';

/** How long a first press on "Delete" waits for the second. */
const ARMED_MS = 3500;

export interface CollectionMenu {
  element: HTMLElement;
  /** After the collections have changed their order. */
  refresh(): void;
  close(): void;
}

/**
 * Builds the gear and its menu for one collection. The open state lives in the DOM, as the
 * `hidden` class, and the armed state as the `armed` class; only the outside-click listener and
 * the timer are kept in variables.
 */
export function collectionMenu(collection: GameCollection, rename: () => void): CollectionMenu {
  let watching = new AbortController();
  let disarming: ReturnType<typeof setTimeout> | undefined;

  const item = (text: string, onclick: () => void, className = '') =>
    el('button', { role: 'menuitem', className, onclick }, text);
  // Closes first, which returns the focus to the gear, so that the action can then move it on, as
  // "Rename" does to its field.
  const itemThen = (text: string, act: () => void) =>
    item(text, () => {
      close();
      act();
    });
  const up = itemThen('Move up', () => move(-1));
  const down = itemThen('Move down', () => move(1));
  // Not made with `itemThen`: the menu has to stay open after the first press, so that there can
  // be a second.
  const remove = item('Delete collection', askDelete, 'danger');
  remove.dataset.deletes = '';
  const menu = el(
    'span',
    { className: 'coll-menu glass hidden', role: 'menu', onkeydown: moveFocus },
    itemThen('Rename', rename),
    up,
    down,
    el('hr'),
    remove,
  );
  const gear = el(
    'button',
    {
      className: 'coll-settings-btn round-btn glass',
      'aria-haspopup': 'menu',
      'aria-expanded': 'false',
      'aria-label': `Settings for collection ${collection.name}`,
      onclick: toggle,
    },
    icon('settings'),
  );
  const element = el('span', { className: 'coll-set' }, gear, menu);

  function show(isOpen: boolean) {
    menu.classList.toggle('hidden', !isOpen);
    gear.setAttribute('aria-expanded', String(isOpen));
  }

  function close() {
    // The keyboard goes on from where it opened the menu.
    if (menu.contains(document.activeElement)) gear.focus();
    // Takes the outside-click listener off the document. Before the first opening there is nothing
    // to take off, and aborting does no harm.
    watching.abort();
    arm(false);
    show(false);
  }

  function toggle(event: MouseEvent) {
    event.stopPropagation();
    if (!menu.classList.contains('hidden')) return close();
    show(true);
    // An aborted controller cannot be used again, so each opening gets its own.
    watching = new AbortController();
    document.addEventListener(
      'click',
      ({ target }) => {
        // A press that began inside and was released outside, as when the pointer slips, does not
        // close the menu.
        if (!element.contains(target as Node) && !pressBeganIn(element)) close();
      },
      { signal: watching.signal },
    );
    // A click made with Enter or Space has a `detail` of 0; one made with the mouse counts its
    // presses from 1.
    const isByKeyboard = event.detail === 0;
    if (isByKeyboard) menu.querySelector('button')?.focus();
  }

  function moveFocus(event: KeyboardEvent) {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const items = [...menu.querySelectorAll<HTMLElement>('button:enabled')];
    // Wraps at both ends. With four items, down from the last gives 4 % 4 = 0, the first; up from
    // the first gives −1, which `at` reads as the last. Disabled items are not in the list.
    items.at((items.indexOf(document.activeElement as HTMLElement) + step) % items.length)?.focus();
  }

  function move(direction: -1 | 1) {
    if (!moveCollection(collection, direction)) return;
    toast(`Moved “${collection.name}” ${direction < 0 ? 'up' : 'down'}.`);
  }

  function arm(isArmed: boolean) {
    // Drops the earlier timer, so a menu closed and armed again gets its full 3.5 seconds.
    clearTimeout(disarming);
    remove.classList.toggle('armed', isArmed);
    remove.textContent = isArmed ? 'Sure? Delete' : 'Delete collection';
    if (isArmed) disarming = setTimeout(() => arm(false), ARMED_MS);
  }

  // The first press arms the button. The second closes the menu, which also disarms it, and then
  // deletes; the toast appears only if the store reports success.
  function askDelete() {
    if (!remove.classList.contains('armed')) return arm(true);
    close();
    if (deleteCollection(collection)) toast(`Collection “${collection.name}” deleted. Your games stay in the Library.`);
  }

  function refresh() {
    // The first collection cannot go up nor the last down; with a single one both items are
    // disabled.
    up.disabled = collections[0] === collection;
    down.disabled = collections.at(-1) === collection;
  }

  return { element, refresh, close };
}
