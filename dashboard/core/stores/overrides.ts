// What the user chose for single games in the Customize editor.

import { isRecord } from '../../../common/records.ts';
import { art } from '../../art/api.ts';
import { announce } from '../events.ts';
import { keptOr } from './kept.ts';
import type { GameOverrides, LibraryGame } from './model.ts';
import { isText, isTrue, type Shape, takeFields, takeMap } from './shapes.ts';
import { readJson, writeJson } from './storage.ts';

const OV_KEY = 'zolvarin-overrides-v1';

const GAME_OVERRIDES: Shape<GameOverrides> = {
  cover: isText,
  bg: isText,
  hero: isText,
  logo: isText,
  accent: isText,
  musicYt: isText,
  musicYtName: isText,
  musicManual: isTrue,
  musicTrack: isRecord,
  trailerYt: isText,
  trailerName: isText,
  hours: isText,
  platform: isText,
  exePath: isText,
  launchUrl: isText,
  wikiUrl: isText,
};

/** By game key; changed through `setOv` and `clearOverrides` only. */
export const overrides: Record<string, GameOverrides> = {};

export const saveOv = () => writeJson(OV_KEY, overrides);

/** Never absent; the empty record of a game without choices is not stored. */
export const ov = (game: Pick<LibraryGame, 'key'>): GameOverrides => overrides[game.key] ?? {};

function put({ key }: LibraryGame, chosen: GameOverrides) {
  if (Object.keys(chosen).length > 0) overrides[key] = chosen;
  else delete overrides[key];
}

/** Null or undefined deletes a field, any other value sets it. Answers whether it was stored. */
export function setOv(game: LibraryGame, patch: { [Field in keyof GameOverrides]: GameOverrides[Field] | null }) {
  const chosen = Object.entries({ ...ov(game), ...patch }).filter(([, value]) => value !== null && value !== undefined);
  const before = ov(game);
  put(game, Object.fromEntries(chosen));
  if (!keptOr(saveOv(), () => put(game, before))) return false;
  announce('gameChanged');
  art.ask.pinStoreSyncDebounced();
  return true;
}

/** Answers whether it was stored. */
export function clearOverrides(): boolean {
  const before = { ...overrides };
  for (const key of Object.keys(overrides)) delete overrides[key];
  if (!keptOr(saveOv(), () => Object.assign(overrides, before))) return false;
  announce('gameChanged');
  return true;
}

export function restoreOverrides() {
  for (const [key, entry] of Object.entries(takeMap(readJson(OV_KEY, isRecord), isRecord))) {
    overrides[key] = takeFields(entry, GAME_OVERRIDES);
  }
}
