// What the sections of the Customize editor share: the game that is edited, and the ways to answer the user.
import { sndFocus } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';

export const editor = {
  /** Null until the first opening; it stays after the window has closed. */
  game: null as LibraryGame | null,
};

/** Titles and error sentences come from outside, so a line is built of texts and elements, never of markup. */
export type Words = (string | Node)[];

export const say = (id: string, ...words: Words) => byId(id).replaceChildren(...words);

export const input = (id: string) => byId<HTMLInputElement>(id);

export function confirmChange(message: string) {
  toast(message);
  sndFocus();
}

type Action = (game: LibraryGame) => unknown;

/** A click on the editor's control acts on the game that is edited then. */
export function onClick(selector: string, act: Action) {
  byId('editor-modal')
    .querySelector(selector)
    ?.addEventListener('click', () => editor.game && act(editor.game));
}

export function onEnter(id: string, act: Action) {
  byId(id).addEventListener('keydown', event => {
    if (event.key !== 'Enter' || !editor.game) return;
    event.preventDefault();
    act(editor.game);
  });
}
