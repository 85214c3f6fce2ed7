// How the Quests view stands. It outlasts a change of view, but not a restart.
import type { DailyGame, DailyQuest } from './store.ts';

export const questsView = {
  isEditing: false,
  /** The quest whose editor is open. A new one joins its list once it has a title. */
  editedQuest: null as { list: DailyGame; quest: DailyQuest } | null,
  filter: 'all' as 'all' | 'todo' | 'done',
};
