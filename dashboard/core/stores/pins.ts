// Which games stand on the Home strip, in which order, and how the user rated each game.

import { clamp } from '../../../common/clamp.ts';
import { fieldsOf, isRecord } from '../../../common/records.ts';
import { art } from '../../art/api.ts';
import { announce } from '../events.ts';
import { keptOr } from './kept.ts';
import { GAMES, gamesByKey, lastKnown } from './library.ts';
import type { LibraryGame } from './model.ts';
import { moveWithin } from './move-within.ts';
import { isNumber, isText } from './shapes.ts';
import { readJson, writeJson } from './storage.ts';

const PIN_KEY = 'zolvarin-pins-v1';
const RATE_KEY = 'zolvarin-ratings-v1';

/** Game keys, also of games that are missing for now; changed through `setPinned` and `movePinnedTo` only. */
export const pinOrder: string[] = [];

export const savePins = () => writeJson(PIN_KEY, pinOrder);

export const isPinned = (game: Pick<LibraryGame, 'key'>) => pinOrder.includes(game.key);

export function pinnedGames(): LibraryGame[] {
  const byKey = gamesByKey();
  return pinOrder.flatMap(key => byKey.get(key) ?? []);
}

const pinsKeptOr = (before: string[]) => keptOr(savePins(), () => pinOrder.splice(0, pinOrder.length, ...before));

/** Answers whether it was stored. */
export function setPinned(game: LibraryGame, on: boolean): boolean {
  const before = [...pinOrder];
  const at = pinOrder.indexOf(game.key);
  if (on && at < 0) pinOrder.push(game.key);
  if (!on && at >= 0) pinOrder.splice(at, 1);
  if (!pinsKeptOr(before)) return false;
  announce('pinsChanged');
  art.ask.pinStoreSync();
  return true;
}

/**
 * `index` counts in the order without the moved key. Answers whether anything moved.
 * Not announced: only the strip shows the order, and only the strip changes it.
 */
export function movePinnedTo(key: string, index: number): boolean {
  const before = [...pinOrder];
  return moveWithin(pinOrder, pinOrder.indexOf(key), index) && pinsKeptOr(before);
}

/** A game without stars is left out. */
export function saveRatings() {
  for (const game of GAMES) {
    if (game.rating) lastKnown.ratings[game.key] = game.rating;
    else delete lastKnown.ratings[game.key];
  }
  return writeJson(RATE_KEY, lastKnown.ratings);
}

/** From 1 to 5, or 0 for none. Answers whether it was stored. */
export function storeRating(game: LibraryGame, stars: number): boolean {
  const before = { rating: game.rating };
  game.rating = stars;
  const isKept = keptOr(saveRatings(), () => Object.assign(game, before));
  announce('ratingChanged');
  return isKept;
}

const toStars = (stored: unknown) =>
  isNumber(stored) || isText(stored) ? clamp(Number.parseInt(String(stored), 10) || 0, 0, 5) : 0;

export function restorePins() {
  const stored = readJson(PIN_KEY, Array.isArray);
  if (Array.isArray(stored)) pinOrder.push(...new Set<string>(stored.filter(isText)));
}

/** After every game is in GAMES. */
export function restoreRatings() {
  const stored = Object.entries(fieldsOf(readJson(RATE_KEY, isRecord)));
  lastKnown.ratings = Object.fromEntries(stored.map(([key, rating]) => [key, toStars(rating)]));
  for (const game of GAMES) game.rating = lastKnown.ratings[game.key] ?? 0;
}
