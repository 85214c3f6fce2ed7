// The quest that the user is writing. It joins its list when the user leaves it, however that happens.
import { questsView } from './state.ts';
import { addQuest, changeQuest, type DailyGame, type DailyQuest, titled } from './store.ts';

/** Without a quest it begins a new one. */
export function startDraft(list: DailyGame, quest: DailyQuest = { t: '', n: '', w: false }) {
  leaveDraft();
  questsView.edited = { list, quest, draft: { t: quest.t, n: quest.n, w: quest.w } };
}

export function dropDraft() {
  questsView.edited = null;
}

export function leaveDraft() {
  if (!questsView.edited) return;
  const { list, quest, draft } = questsView.edited;
  dropDraft();
  const typed = titled({ t: draft.t.trim() || quest.t, n: draft.n.trim(), w: draft.w });
  if (list.quests.includes(quest)) changeQuest(list, quest, typed);
  else if (typed.t) addQuest(list, typed);
}
