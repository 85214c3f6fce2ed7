// Which games stand on the Home strip, in which order, and how the user rated each game.

import { clamp } from '../../../common/clamp.ts';
import { isRecord } from '../../../common/records.ts';
import { art } from '../../art/api.ts';
import { announce } from '../events.ts';
import { GAMES, gamesByKey } from './library.ts';
import type { LibraryGame } from './model.ts';
import { moveWithin } from './move-within.ts';
import { isText } from './shapes.ts';
import { readJson, writeJson } from './storage.ts';

export const PIN_KEY = 'zolvarin-pins-v1';
export const RATE_KEY = 'zolvarin-ratings-v1';

/** Game keys; changed through `setPinned` and `movePinnedTo` only. */
export const pinOrder: string[] = [];

export const savePins = () => writeJson(PIN_KEY, pinOrder);

export const isPinned = (game: Pick<LibraryGame, 'key'>) => pinOrder.includes(game.key);

export function pinnedGames(): LibraryGame[] {
  const byKey = gamesByKey();
  return pinOrder.flatMap(key => byKey.get(key) ?? []);
}

export function setPinned(game: LibraryGame, on: boolean) {
  const at = pinOrder.indexOf(game.key);
  if (on && at < 0) pinOrder.push(game.key);
  if (!on && at >= 0) pinOrder.splice(at, 1);
  savePins();
  announce('pinsChanged');
  art.ask.pinStoreSync();
}

/**
 * `index` counts in the order without the moved key. Answers whether anything moved.
 * Not announced: only the strip shows the order, and only the strip changes it.
 */
export function movePinnedTo(key: string, index: number): boolean {
  const moved = moveWithin(pinOrder, pinOrder.indexOf(key), index);
  if (moved) savePins();
  return moved;
}

export const saveRatings = () =>
  writeJson(RATE_KEY, Object.fromEntries(GAMES.filter(game => game.rating).map(game => [game.key, game.rating])));

/** From 1 to 5, or 0 for none. */
export function storeRating(game: LibraryGame, stars: number) {
  game.rating = stars;
  saveRatings();
  announce('ratingChanged');
}

const toStars = (stored: unknown) => clamp(Number.parseInt(String(stored), 10) || 0, 0, 5);

/** After every game is in GAMES. */
export function restorePinsAndRatings() {
  const storedPins = readJson(PIN_KEY);
  const keys = new Set(GAMES.map(game => game.key));
  if (Array.isArray(storedPins)) pinOrder.push(...new Set(storedPins.filter(isText).filter(key => keys.has(key))));

  const storedRatings = readJson(RATE_KEY);
  if (!isRecord(storedRatings)) return;
  for (const game of GAMES) game.rating = toStars(storedRatings[game.key]);
}
