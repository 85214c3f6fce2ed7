// The two small forms of edit mode: a quest's editor, and the name of a new game.
import { type ElementProps, el } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { questsView } from './state.ts';
import { addGame, addQuest, changeQuest, type DailyGame, type DailyQuest, titled } from './store.ts';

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
  if (!act || event.isComposing || !(event.target instanceof HTMLInputElement)) return;
  event.preventDefault();
  act();
};

export const addingKey = (list: DailyGame) => `add:${list.game}`;

export function startNewQuest(list: DailyGame) {
  questsView.editedQuest = { list, quest: { t: '', n: '', w: false } };
}

/** Stores what the editor on the page holds, and closes it. */
let keepTyped: (() => void) | null = null;

/** Before the cards are built anew: whatever took the user away from the editor, the typed text stays. */
export function leaveEditor() {
  keepTyped?.();
  keepTyped = null;
}

export function questEditor(list: DailyGame, quest: DailyQuest, render: () => void) {
  const title = textField({ value: quest.t, placeholder: 'Quest title', 'aria-label': 'Quest title' });
  const note = textField({ value: quest.n, placeholder: 'Details (optional)', 'aria-label': 'Quest details' });
  const weekly = el('input', { type: 'checkbox', checked: quest.w });

  function close() {
    if (questsView.editedQuest?.quest === quest) questsView.editedQuest = null;
  }
  keepTyped = () => {
    const typed = titled({ t: title.value.trim() || quest.t, n: note.value.trim(), w: weekly.checked });
    if (list.quests.includes(quest)) changeQuest(list, quest, typed);
    else if (typed.t) addQuest(list, typed);
    close();
  };
  function save() {
    if (title.value.trim()) render();
    else title.focus();
  }
  function cancel() {
    keepTyped = null;
    close();
    render();
  }

  return el(
    'div',
    // When it closes, the keyboard goes on at "Add quest".
    { className: 'dq-editor', 'data-focus': addingKey(list), onkeydown: formKeys(save, cancel) },
    framed(title),
    framed(note),
    el('label', { className: 'tick' }, weekly, 'Weekly quest'),
    ...buttons('Save', save, cancel),
  );
}

/** Any render takes it off the page. */
export function newGameForm(render: () => void) {
  const field = textField({
    id: 'dailies-new-game-name',
    placeholder: 'Game name (e.g. FINAL FANTASY XIV Online)',
    'aria-label': 'New game name',
    onkeydown: formKeys(add, render),
  });

  function add() {
    const name = field.value.trim();
    if (!name) return field.focus();
    const list = addGame(name);
    if (!list) return toast('That game is already on the dailies list.');
    startNewQuest(list);
    render();
    toast(`${name} added to dailies. Fill in the first quest.`);
  }

  return el(
    'section',
    { className: 'daily-game dailies-new glass', id: 'dailies-new-game' },
    framed(field),
    ...buttons('Add game', add, render),
  );
}
