// The card of one game's quests.
import { art } from '../../art/api.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { el } from '../../core/ui/dom.ts';
import { icon } from '../../core/ui/icons.ts';
import { toast } from '../../core/ui/toast.ts';
import { home } from '../../home/api.ts';
import { addingKey, framed, openEditor, questEditor, textField } from './forms.ts';
import { dailyGameFor, dailyResetText, RESETS_DAILY } from './lists.ts';
import { questsView } from './state.ts';
import {
  type DailyGame,
  type DailyQuest,
  dailiesKey,
  deleteQuest,
  isDailyDone,
  removeGame,
  setDone,
  setResetText,
} from './store.ts';

/** Makes a change and shows it. */
const thenRender = (render: () => void, change: () => void) => () => {
  // The change comes first because the render reads the state that it leaves behind.
  change();
  render();
};

const grip = (title: string) => el('span', { className: 'dq-grip', title }, '⠋');

const deleteButton = (title: string, label: string, onclick: () => void) =>
  el('button', { className: 'dq-del', title, 'aria-label': label, 'data-deletes': '', onclick }, '×');

/**
 * Builds one of three rows: the editor for the quest being written, a row that ticks on a click,
 * or in edit mode a row that can be dragged, edited and deleted.
 */
function questRow(list: DailyGame, quest: DailyQuest, render: () => void) {
  const { isEditing, edited } = questsView;
  const key = dailiesKey(list, quest);
  const isDone = isDailyDone(list, quest);
  // The index is the place in the full list, not among the rows shown. With the first quest
  // filtered out, the first visible row still carries 1. A new quest that has not joined the list
  // yet gets -1.
  const row = el('div', {
    className: isDone ? 'dq-row done' : 'dq-row',
    'data-key': key,
    'data-index': list.quests.indexOf(quest),
  });
  // Compared by identity, so two quests with the same title do not both turn into editors.
  if (isEditing && edited?.quest === quest) {
    row.append(questEditor(edited.draft, list, render));
    return row;
  }

  // The label names what a click will do, not how the quest stands now.
  const tickLabel = `${isDone ? 'Mark not done' : 'Mark done'}: ${quest.t}`;
  row.append(
    el('button', { className: 'dq-tick', 'aria-label': tickLabel, 'data-focus': key }, icon('check')),
    el('span', { className: 'dq-text' }, el('b', {}, quest.t), quest.n && el('small', {}, quest.n)),
    quest.w ? el('span', { className: 'dq-week' }, 'Weekly') : '',
  );
  // The tick button has no handler of its own. Its click bubbles up to the row, so the whole row
  // acts as the tick, and a second handler on the button would switch it twice.
  if (!isEditing) {
    const toggle = thenRender(render, () => {
      ensureAudio();
      // `isDone` was read when the row was built, so the row is right for one change and relies on
      // the render to replace it.
      setDone(list, quest, !isDone);
    });
    row.addEventListener('click', toggle);
    return row;
  }

  const remove = thenRender(render, () => deleteQuest(list, quest));
  row.draggable = true;
  row.prepend(grip('Drag to reorder'));
  row.append(
    el(
      'button',
      {
        className: 'dq-edit',
        title: 'Edit this quest',
        'aria-label': `Edit quest: ${quest.t}`,
        onclick: () => openEditor(render, list, quest),
      },
      '✎',
    ),
    deleteButton('Delete this quest', `Delete quest: ${quest.t}`, remove),
  );
  return row;
}

function coverOf(game: LibraryGame) {
  const [url] = art.ask.iconCandidates(game) ?? [];
  if (!url) return null;
  const image = el('img', { alt: '', loading: 'lazy', src: url });
  // Browsers let pictures be dragged by default. Without this, a drag that starts on the cover
  // would pick up the picture instead of the card's header.
  image.draggable = false;
  // A cover that fails to load leaves the header, and its address is reported so that the art code
  // learns of it.
  image.addEventListener('error', () => {
    image.remove();
    art.ask.noteArtSuspect(game, 'grid', url);
  });
  return image;
}

function playButton(game: LibraryGame, name: string) {
  const onclick = () => {
    ensureAudio();
    home.ask.launchGame(game);
  };
  return el('button', { className: 'daily-game-play pill', 'aria-label': `Play ${name}`, onclick }, '▶ Play');
}

/**
 * The progress counts all quests of the list whatever the filter hides: two done out of three
 * reads 2/3 even while only the open one is shown. Cover and play button need a match in the
 * library, so a game that is not there gets its name alone.
 */
function head(list: DailyGame, render: () => void) {
  const { isEditing } = questsView;
  const { game: name, quests } = list;
  const game = dailyGameFor(name);
  const done = quests.filter(quest => isDailyDone(list, quest));
  const remove = thenRender(render, () => {
    removeGame(list);
    toast(`${name} removed from dailies.`);
  });
  return el(
    'header',
    { className: 'daily-head', draggable: isEditing },
    isEditing && grip('Drag to reorder this game'),
    game && coverOf(game),
    el('h2', {}, name),
    el('span', { className: 'daily-progress num' }, `${done.length}/${quests.length}`),
    game && playButton(game, name),
    isEditing && deleteButton('Remove this game from dailies', `Remove ${name} from dailies`, remove),
  );
}

function resetLine(list: DailyGame) {
  if (!questsView.isEditing) return el('p', { className: 'daily-reset' }, dailyResetText(list));
  const field = textField({
    value: dailyResetText(list),
    placeholder: RESETS_DAILY,
    'aria-label': `Reset info for ${list.game}`,
  });
  // Fires when the field is left or confirmed, not on each key. The field is then filled again
  // from the list, so it shows the text that now applies, without a render.
  field.addEventListener('change', () => {
    setResetText(list, field.value);
    field.value = dailyResetText(list);
  });
  return framed(field, 'daily-reset');
}

/** Null for a game of which the filter leaves nothing, but in edit mode. */
export function questCard(list: DailyGame, index: number, render: () => void) {
  const { filter, isEditing } = questsView;
  // An open draft matters here only if it belongs to this list; another card's draft must not add
  // a row.
  const edited = isEditing && questsView.edited?.list === list ? questsView.edited.quest : null;
  // With "done" a quest must be done, and with any other filter except "all" it must not be.
  const isWanted = (quest: DailyQuest) => filter === 'all' || isDailyDone(list, quest) === (filter === 'done');
  // The quest being edited stays whatever the filter says, or its editor would vanish while the
  // user types.
  const shown = list.quests.filter(quest => quest === edited || isWanted(quest));
  // A new quest is not in `list.quests` until its draft is left, so its editor is added at the
  // end. `shown` is a fresh array, so the list itself stays unchanged.
  if (edited && !shown.includes(edited)) shown.push(edited);
  if (shown.length === 0 && !isEditing) return null;
  const add = () => openEditor(render, list);
  return el(
    'section',
    { className: 'daily-game glass', 'data-game': list.game, 'data-index': index },
    head(list, render),
    resetLine(list),
    ...shown.map(quest => questRow(list, quest, render)),
    isEditing && el('button', { className: 'dq-add', 'data-focus': addingKey(list), onclick: add }, '+ Add quest'),
  );
}
