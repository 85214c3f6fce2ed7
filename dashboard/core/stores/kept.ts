// What the page shows is what the next start will find: a change that cannot be stored does not stay.
import { announce } from '../events.ts';

/** Passes on whether a change was saved. When it was not, `undo` takes it back and the user is told. */
export function keptOr(isSaved: boolean, undo: () => unknown): boolean {
  if (isSaved) return true;
  undo();
  announce('saveFailed');
  return false;
}
