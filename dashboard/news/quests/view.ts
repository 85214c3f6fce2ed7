// The Quests view: the user's own checklists of what games ask for every day and every week.
import { on } from '../../core/events.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import { byId } from '../../core/ui/dom.ts';
import { keepingFocus } from '../../core/ui/keep-focus.ts';
import { letDrag } from '../../core/ui/reordering.ts';
import { toast } from '../../core/ui/toast.ts';
import { wireChips } from '../controls.ts';
import { questCard } from './card.ts';
import { leaveDraft } from './draft.ts';
import { newGameForm } from './forms.ts';
import { questsView } from './state.ts';
import { clearAllMarks, DAILIES, isDailyDone, moveGame, moveQuest, pruneDailiesDone, saveDailies } from './store.ts';

const CONFIRM_WITHIN_MS = 8000;

/** Runs while "Reset all" waits for its second click. */
let dailiesResetTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Pruning comes first, or a view redrawn after midnight could count ticks of a day or week that
 * has passed. The count covers all quests of all lists, whatever filter is chosen: one tick among
 * three quests reads "1 of 3 done".
 */
function renderDailies() {
  pruneDailiesDone();
  const edit = byId('dailies-edit');
  edit.classList.toggle('dq-editing', questsView.isEditing);
  edit.textContent = questsView.isEditing ? 'Done' : 'Edit';
  const ticks = DAILIES.flatMap(list => list.quests.map(quest => isDailyDone(list, quest)));
  byId('dailies-count').textContent = `${ticks.filter(Boolean).length} of ${ticks.length} done`;
  // While editing, a game without quests still counts as a card, so that it can be filled or
  // removed. Without any games the empty notice shows in both modes.
  const hasCards = DAILIES.some(({ quests }) => questsView.isEditing || quests.length > 0);
  byId('dailies-empty').classList.toggle('hidden', hasCards);

  const cards = byId('dailies-list');
  keepingFocus(cards, () =>
    cards.replaceChildren(...DAILIES.flatMap((list, index) => questCard(list, index, renderDailies) ?? [])),
  );
}

/** The view is drawn when its tab has come to rest. Whoever types in it by then keeps what they have typed. */
export function renderDailiesUnlessTyping() {
  // A redraw replaces the children of the list, and an open form with its typed text would go with
  // them.
  if (!byId('dailies-list').querySelector('input:focus')) renderDailies();
}

// ---- the toolbar

function toggleEditing() {
  leaveDraft();
  questsView.isEditing = !questsView.isEditing;
  if (!questsView.isEditing) saveDailies();
  renderDailies();
}

function openNewGameForm() {
  // Switching to edit mode redraws the list, so it has to happen before the form is appended. A
  // second click finds the form by its id and leaves it as it stands.
  if (!questsView.isEditing) toggleEditing();
  if (document.getElementById('dailies-new-game')) return;
  byId('dailies-empty').classList.add('hidden');
  byId('dailies-list').append(newGameForm(renderDailies));
  byId('dailies-new-game-name').focus();
}

/**
 * The timer doubles as the armed state: undefined means disarmed. Clearing the old one first keeps
 * an earlier countdown from disarming a later click.
 */
function setResetArmed(isArmed: boolean) {
  clearTimeout(dailiesResetTimer);
  dailiesResetTimer = isArmed ? setTimeout(() => setResetArmed(false), CONFIRM_WITHIN_MS) : undefined;
  const button = byId('dailies-reset');
  button.textContent = isArmed ? 'Click again to confirm' : 'Reset all';
  if (isArmed) button.dataset.armed = '1';
  else delete button.dataset.armed;
}

function resetAll() {
  // Read before setResetArmed, which overwrites the timer. The first click finds undefined and
  // only arms; a second within 8 seconds finds the timer, disarms and clears the ticks.
  const isConfirmed = dailiesResetTimer !== undefined;
  setResetArmed(!isConfirmed);
  if (!isConfirmed) return;
  clearAllMarks();
  renderDailies();
  toast('All quests reset.');
}

// ---- dragging; places stand for games and quests, since two quests may have one title

function questAt(place: string) {
  // "1:0" gives the first quest of the second game. A missing or unreadable part finds nothing,
  // and the answer is undefined.
  const [game = -1, quest = -1] = place.split(':').map(Number);
  return DAILIES[game]?.quests[quest];
}

function letCardsAndRowsDrag(cards: HTMLElement) {
  letDrag(cards, {
    items: '.daily-game[data-game]',
    handle: '.daily-head',
    keyOf: card => card.dataset.index,
    dragText: card => `game:${card.dataset.game}`,
    move(from, to) {
      moveGame(Number(from), Number(to));
      renderDailies();
    },
  });
  letDrag(cards, {
    items: '.dq-row[draggable]',
    // The parent of a row has to carry its game's index, because questAt reads "game:quest" from
    // this key.
    keyOf: row => `${row.parentElement?.dataset.index}:${row.dataset.index}`,
    dragText: row => `quest:${row.dataset.key}`,
    move(from, to) {
      // Both places become quest objects before anything moves, since a move shifts the indexes.
      const [quest, before] = [questAt(from), questAt(to)];
      if (quest && before) moveQuest(quest, before);
      renderDailies();
    },
  });
}

export function startQuests() {
  on('viewChanged', view => {
    // Going to another view settles the open editor, then redraws without it. With no editor open
    // there is nothing to do.
    if (view === 'dailies' || !questsView.edited) return;
    leaveDraft();
    renderDailies();
  });
  const tools = { 'dailies-edit': toggleEditing, 'dailies-reset': resetAll, 'dailies-add-game': openNewGameForm };
  for (const [id, act] of Object.entries(tools)) {
    byId(id).addEventListener('click', () => {
      ensureAudio();
      act();
    });
  }
  wireChips('data-dailies-filter', filter => {
    questsView.filter = filter as typeof questsView.filter;
    renderDailies();
  });
  letCardsAndRowsDrag(byId('dailies-list'));
}
