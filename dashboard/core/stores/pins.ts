// Which games stand on the Home strip, in which order, and how the user rated each game.
import { clamp } from '../../../common/clamp.ts';
import { isRecord } from '../../../common/records.ts';
import { art } from '../../art/api.ts';
import { home } from '../../home/api.ts';
import { library } from '../../library/api.ts';
import { GAMES, gameByKey, gamesByKey } from './library.ts';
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

/** The Home strip stays as it is: rebuilding it is the caller's wish. */
export function setPinned(game: LibraryGame, on: boolean) {
  const at = pinOrder.indexOf(game.key);
  if (on && at < 0) pinOrder.push(game.key);
  if (!on && at >= 0) pinOrder.splice(at, 1);
  savePins();
  refreshPinStates();
  art.ask.pinStoreSync();
}

/** `index` counts in the order without the moved key. Answers whether anything moved. */
export function movePinnedTo(key: string, index: number): boolean {
  const moved = moveWithin(pinOrder, pinOrder.indexOf(key), index);
  if (moved) savePins();
  return moved;
}

/** Paints a control that pins the game whose key it carries in `data-pin-key`. */
export function paintPinControl(control: HTMLElement) {
  const { pinKey = '' } = control.dataset;
  const on = pinOrder.includes(pinKey);
  const title = gameByKey(pinKey)?.title ?? '';
  control.classList.toggle('on', on);
  control.setAttribute('aria-label', on ? `Unpin ${title} from Home` : `Pin ${title} to Home`);
  if (control.classList.contains('icon-btn')) {
    control.dataset.tip = on ? 'Unpin from Home' : 'Pin to Home';
  } else {
    control.textContent = on ? 'Pinned ✓' : 'Pin';
    control.title = on ? 'Pinned to Home. Click to unpin' : 'Pin to Home';
  }
}

/** Repaints every control on the page that pins a game. */
export function refreshPinStates() {
  for (const control of document.querySelectorAll<HTMLElement>('[data-pin-key]')) paintPinControl(control);
  const hubGame = home.ask.hubGame();
  if (hubGame) home.ask.syncPinBtn(hubGame);
  if (library.ask.detailGame()) library.ask.syncDetailToggles();
}

export const saveRatings = () =>
  writeJson(RATE_KEY, Object.fromEntries(GAMES.filter(game => game.rating).map(game => [game.key, game.rating])));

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
