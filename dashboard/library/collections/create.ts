// The form for a new collection.

import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { createCollection } from '../../core/stores/collections.ts';
import { byId } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';

const form = () => byId('lib-coll-new');
const field = () => byId<HTMLInputElement>('lib-coll-name');

function openForm() {
  ensureAudio();
  form().classList.remove('hidden');
  field().focus();
}

/**
 * Empties the field too, so a cancelled name does not turn up at the next opening.
 */
function closeForm() {
  field().value = '';
  form().classList.add('hidden');
}

/**
 * `createCollection` answers with the new collection, or with "unsaved", null for an empty name,
 * or "dup" for a taken one. On all but success the form stays open with its text; for the last two
 * the text is also selected, so typing replaces it.
 */
function submitNewCollection() {
  const created = createCollection(field().value);
  if (created === 'unsaved') return;
  if (created === null || created === 'dup') {
    toast(created ? 'A collection with that name already exists.' : 'Give the collection a name first.');
    field().focus();
    field().select();
    return;
  }
  closeForm();
  sndFocus();
  toast(`Collection “${created.name}” created. Add games from any game’s details.`);
}

/**
 * Adds listeners to elements of the page, so it should run once: a second call would submit each
 * name twice.
 */
export function startNewCollection() {
  byId('btn-new-collection').addEventListener('click', openForm);
  byId('lib-coll-create').addEventListener('click', submitNewCollection);
  byId('lib-coll-cancel').addEventListener('click', closeForm);
  field().addEventListener('keydown', ({ key }) => {
    if (key === 'Enter') submitNewCollection();
    if (key === 'Escape') closeForm();
  });
}
