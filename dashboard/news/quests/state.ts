// How the Quests view stands. It outlasts a change of view, but not a restart.
import type { DailyGame, DailyQuest } from './store.ts';

export const questsView = {
  isEditing: false,
  /** The quest whose editor is open, and what its fields hold. A new quest is not in its list yet. */
  edited: null as { list: DailyGame; quest: DailyQuest; draft: DailyQuest } | null,
  filter: 'all' as 'all' | 'todo' | 'done',
};
