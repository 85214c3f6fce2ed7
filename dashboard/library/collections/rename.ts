// The open collection's name, and the field that changes it.
import { changeCollection, collections } from '../../core/stores/collections.ts';
import type { GameCollection } from '../../core/stores/model.ts';
import { el } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';

/**
 * Returns the heading, field and button for the shelf's head, and a function that starts the
 * renaming. Either the heading shows or the field with its button, never both.
 */
export function collectionName(collection: GameCollection) {
  const heading = el('h2', {}, collection.name);
  const input = el('input', {
    className: 'coll-rename hidden',
    maxLength: 40,
    autocomplete: 'off',
    'aria-label': `Rename collection ${collection.name}`,
    onkeydown: onKey,
  });
  const save = el('button', { className: 'pill glass hidden', onclick: commitRename }, 'Save name');

  function showField(isEditing: boolean) {
    heading.classList.toggle('hidden', isEditing);
    for (const element of [input, save]) element.classList.toggle('hidden', !isEditing);
  }

  function edit(name: string) {
    input.value = name;
    showField(true);
    input.focus();
    input.select();
  }

  // An empty or unchanged name just ends the editing. A taken one keeps the field open.
  function commitRename() {
    const name = input.value.trim();
    if (!name || name === collection.name) return showField(false);
    const isTaken = collections.some(other => other !== collection && other.name.toLowerCase() === name.toLowerCase());
    if (isTaken) {
      toast(`A collection called “${name}” already exists.`);
      // Passes the text as typed, blanks included, so that it is selected and ready to be
      // corrected.
      return edit(input.value);
    }
    // The field is not hidden here. The shelf is drawn by id and name, so a new name brings a new
    // heading; if the change fails, the text stays in the field.
    if (changeCollection(collection, { name })) toast(`Collection renamed to “${name}”.`);
  }

  function onKey({ key }: KeyboardEvent) {
    if (key === 'Enter') commitRename();
    // The text may stay behind in the hidden field, since the next start fills in the current
    // name.
    if (key === 'Escape') showField(false);
  }

  return { elements: [heading, input, save], startRename: () => edit(collection.name) };
}
