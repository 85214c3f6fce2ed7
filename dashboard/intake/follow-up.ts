// What every way into the library has in common.
import { art } from '../art/api.ts';
import { settings } from '../core/stores/settings.ts';
import { whatIsFull } from '../core/stores/storage.ts';

/** Hands the grown library to the art resolver. */
export function startArtIntake() {
  art.ask.resolveSteamArt();
  if (settings.sgdbKey) art.ask.fetchSgdbArt();
}

/** Why something was not taken in; the sentence has no full stop. */
export const notSaved = (what: string) => `${what} could not be saved, because ${whatIsFull()}`;
