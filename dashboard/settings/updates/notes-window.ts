// The window with the release notes of the installed version.
import { askHost } from '../../core/desktop.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { versionLabel } from '../about/version.ts';
import { onClick } from '../cards/controls.ts';
import { type NotesNode, renderReleaseNotes } from './notes-markup.ts';

/** Only a good answer is kept; after a failure the next opening asks again. */
let notesCache: { version: string; body: string; published_at: string } | null = null;

/**
 * Walks the tree from renderReleaseNotes depth first. A string is passed on as a string and never
 * parsed here, so markup inside the notes ends up as visible text.
 */
const build = (node: NotesNode): Node | string =>
  typeof node === 'string' ? node : el(node.tag, {}, ...node.children.map(build));

function paint(label: string, body: string, publishedAt = '') {
  // A missing or empty date becomes NaN and so an invalid Date, which leaves the date line empty.
  // The loading and failure texts pass no date and rely on this.
  const date = new Date(publishedAt || Number.NaN);
  byId('notes-title').textContent = `What’s new in ${label}`;
  byId('notes-date').textContent = Number.isNaN(date.getTime()) ? '' : `Released ${date.toLocaleDateString()}`;
  byId('notes-body').replaceChildren(...renderReleaseNotes(body).map(build));
}

async function openNotesModal() {
  // Painted before the window shows, so that a reopening after a failure does not begin with the
  // old failure text.
  paint(versionLabel(), 'Loading the update notes…');
  showWindow(byId('notes-modal'));
  byId('notes-modal').scrollTop = 0;
  if (!notesCache) {
    const answer = await askHost('getReleaseNotes');
    // An ok answer with an empty body is not kept and ends in the failure text. A body of blanks
    // passes, and renderReleaseNotes puts its fallback line there.
    if (answer?.ok && answer.body) notesCache = answer;
  }
  if (notesCache) paint(`v${notesCache.version}`, notesCache.body, notesCache.published_at);
  else paint(versionLabel(), "Couldn't load the update notes. Check your connection, or view them on GitHub.");
}

export const closeNotesModal = () => hideWindow(byId('notes-modal'));

export function startNotesWindow() {
  onClick('btn-about-notes', openNotesModal);
  for (const id of ['notes-close', 'notes-close-btn']) onClick(id, closeNotesModal);
  dismissOnScrim(byId('notes-modal'), closeNotesModal);
}
