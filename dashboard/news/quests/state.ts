// How the Quests view stands. It outlasts a change of view, but not a restart.

export const questsView = {
  isEditing: false,
  /** The key of the quest whose editor is open. */
  editingQuestKey: null as string | null,
  filter: 'all' as 'all' | 'todo' | 'done',
};
