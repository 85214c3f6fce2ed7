// The two small forms of edit mode: a quest's editor, and the name of a new game.
import { type ElementProps, el } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { dropDraft, leaveDraft, startDraft } from './draft.ts';
import { addGame, type DailyGame, type DailyQuest } from './store.ts';

/**
 * The given properties come last, so a caller can override both defaults.
 */
export const textField = (props: ElementProps<HTMLInputElement>) =>
  el('input', { type: 'text', autocomplete: 'off', ...props });

export const framed = (field: HTMLInputElement, className = '') =>
  el('span', { className: `field glass ${className}`.trim() }, field);

const buttons = (confirmLabel: string, confirm: () => void, cancel: () => void) => [
  el('button', { className: 'pill gold-btn', onclick: confirm }, confirmLabel),
  el('button', { className: 'pill glass', onclick: cancel }, 'Cancel'),
];

/** Enter and Escape in a field stand for the form's two buttons. */
const formKeys = (confirm: () => void, cancel: () => void) => (event: KeyboardEvent) => {
  const act = { Enter: confirm, Escape: cancel }[event.key];
  // While an input method is composing, Enter accepts its suggestion and must not save. Keys on
  // the form's buttons are left alone too: otherwise Enter on "Cancel" would confirm.
  if (!act || event.isComposing || !(event.target instanceof HTMLInputElement)) return;
  event.preventDefault();
  act();
};

export const addingKey = (list: DailyGame) => `add:${list.game}`;

/** Without a quest it begins a new one. */
export function openEditor(render: () => void, list: DailyGame, quest?: DailyQuest) {
  // startDraft first stores any draft still open, so moving from one quest to another loses
  // nothing. The render must draw the editor before it returns, since the title field is looked up
  // right after it.
  startDraft(list, quest);
  render();
  const title = document.querySelector<HTMLInputElement>('.dq-editor input');
  title?.focus();
  title?.select();
}

/**
 * The fields write into `draft` on every input. A render in between can therefore rebuild the
 * editor with what was typed, and leaveDraft finds it all there.
 */
export function questEditor(draft: DailyQuest, list: DailyGame, render: () => void) {
  const title = textField({ value: draft.t, placeholder: 'Quest title', 'aria-label': 'Quest title' });
  const note = textField({ value: draft.n, placeholder: 'Details (optional)', 'aria-label': 'Quest details' });
  const weekly = el('input', { type: 'checkbox', checked: draft.w });
  // Changes the given object in place because `questsView.edited` holds the same one; a new object
  // would never reach leaveDraft.
  const takeTyped = () => Object.assign(draft, { t: title.value, n: note.value, w: weekly.checked });

  function save() {
    // Save insists on a title. Leaving the editor another way does not: leaveDraft then puts the
    // quest's old title in place of a blank one.
    if (!title.value.trim()) return title.focus();
    leaveDraft();
    render();
  }
  function cancel() {
    // The draft has to go before the render, which would otherwise draw the editor again.
    dropDraft();
    render();
  }

  return el(
    'div',
    // When it closes, the keyboard goes on at "Add quest".
    { className: 'dq-editor', 'data-focus': addingKey(list), oninput: takeTyped, onkeydown: formKeys(save, cancel) },
    framed(title),
    framed(note),
    el('label', { className: 'tick' }, weekly, 'Weekly quest'),
    ...buttons('Save', save, cancel),
  );
}

/** Any render takes it off the page. */
export function newGameForm(render: () => void) {
  // Cancelling needs no more than a render, as nothing is stored before `add` succeeds.
  const field = textField({
    id: 'dailies-new-game-name',
    placeholder: 'Game name (e.g. FINAL FANTASY XIV Online)',
    'aria-label': 'New game name',
    onkeydown: formKeys(add, render),
  });

  function add() {
    const name = field.value.trim();
    if (!name) return field.focus();
    // Null means that the name is taken, in whatever case it was typed. The form then stays open
    // with the name still in it.
    const list = addGame(name);
    if (!list) return toast('That game is already on the dailies list.');
    // Its render removes this form, and the focus moves on to the title of the game's first quest.
    openEditor(render, list);
    toast(`${name} added to dailies. Fill in the first quest.`);
  }

  return el(
    'section',
    { className: 'daily-game dailies-new glass', id: 'dailies-new-game' },
    framed(field),
    ...buttons('Add game', add, render),
  );
}
