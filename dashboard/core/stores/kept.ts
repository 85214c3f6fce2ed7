// A change that cannot be stored never passes in silence: the next start would not find it.
import { announce } from '../events.ts';
import { writeJson } from './storage.ts';

/** Passes on whether a change was saved. When it was not, `undo` takes it back and the user is told. */
export function keptOr(isSaved: boolean, undo: () => unknown): boolean {
  if (isSaved) return true;
  undo();
  announce('saveFailed');
  return false;
}

/** For a change that stays on the page either way, and that the store's next save takes along. */
export const saveOrTell = (key: string, value: unknown) => writeJson(key, value, () => announce('saveFailed'));
