// The library in memory and its stores. GAMES is rebuilt at every start from what the Steam sync
// and the user added; records are shared and changed in place, then the store is saved and announces it.

import { attempt } from '../../../common/attempt.ts';
import { isRecord } from '../../../common/records.ts';
import { announce } from '../events.ts';
import { keptOr } from './kept.ts';
import type { AppEntry, CustomGameRecord, LibraryGame } from './model.ts';
import { isBoolean, isNumber, isText, isTrue, type Shape, takeList, takeMap } from './shapes.ts';
import { readJson, writeJson } from './storage.ts';
import { hoursNumber, platformName } from './values.ts';

const APPS_KEY = 'zolvarin-apps-v1';
const LS_KEY = 'zolvarin-installed-v1';
export const SYNC_KEY = 'zolvarin-steam-sync-v1';
const FIRSTSEEN_KEY = 'zolvarin-firstseen-v1';
const CUSTOM_KEY = 'zolvarin-custom-games-v1';

/** A Steam game as a sync, a sweep or an import found it. */
export interface SyncedGame {
  title: string;
  appid: number;
  hours: string;
  steamLocalOnly?: true;
}

// Lists and records below stay the same objects for the life of the page: change what they hold, never replace them.

export const GAMES: LibraryGame[] = [];
export const APPS: AppEntry[] = [];
export const customGames: CustomGameRecord[] = [];
/** What Steam told: hours by game key, and every game it added. */
export const syncStore: { hours: Record<string, string>; added: SyncedGame[] } = { hours: {}, added: [] };
/** When the page first saw a game, by game key. */
export const firstSeen: Record<string, number> = {};
/**
 * Installed flags and stars by game key. Like pins and collections they also hold games that are not there:
 * those may come back, Steam's with the next sync, and then find their own again.
 */
export const lastKnown = { installed: {} as Record<string, boolean>, ratings: {} as Record<string, number> };

/** Placeholder styles that hand-added games take in turn. */
export const CUSTOM_GRADS = [
  'grad-gold',
  'grad-teal',
  'grad-epic',
  'grad-discord',
  'grad-blender',
  'grad-maya',
  'grad-chrome',
];

export const saveApps = () => writeJson(APPS_KEY, APPS);
export const saveCustomGames = () => writeJson(CUSTOM_KEY, customGames);
const saveFirstSeen = () => writeJson(FIRSTSEEN_KEY, firstSeen);

/** Saves every game's installed flag. */
export function persist() {
  for (const game of GAMES) lastKnown.installed[game.key] = game.installed;
  return writeJson(LS_KEY, lastKnown.installed);
}

/** Answers whether it was stored. */
export function setInstalled(game: LibraryGame, installed: boolean): boolean {
  const before = { installed: game.installed };
  game.installed = installed;
  const isKept = keptOr(persist(), () => Object.assign(game, before));
  announce('gameChanged');
  return isKept;
}

/** Answers whether the new list was stored; when it was not, the old one stays. */
export function setApps(apps: AppEntry[]): boolean {
  if (!writeJson(APPS_KEY, apps)) return false;
  APPS.splice(0, APPS.length, ...apps);
  announce('appsChanged');
  return true;
}

/** The new games; null, and nothing is added, when they could not be stored. */
export function addCustomGames(records: CustomGameRecord[]): LibraryGame[] | null {
  if (!writeJson(CUSTOM_KEY, [...customGames, ...records])) return null;
  const games = records.map(gameFromCustom);
  customGames.push(...records);
  GAMES.push(...games);
  stampFirstSeen();
  announce('libraryChanged');
  return games;
}

export type FoundArt = Partial<Pick<CustomGameRecord, 'coverUrl' | 'heroUrl' | 'steamAppid'>>;

export function setCustomArt(record: CustomGameRecord, game: LibraryGame, found: FoundArt) {
  Object.assign(record, found);
  Object.assign(game, found, { cover: Boolean(record.coverUrl || record.steamAppid) });
  saveCustomGames();
  announce('gameChanged');
}

/** Where a game lies on this PC, and how its launcher starts it. */
export type GamePlace = Pick<CustomGameRecord, 'exe' | 'installDir' | 'launch'>;

export function setPlaces(places: ReadonlyMap<LibraryGame, GamePlace>) {
  if (places.size === 0) return;
  for (const [game, place] of places) {
    Object.assign(game, place);
    Object.assign(customGames.find(({ id }) => id === game.customId) ?? {}, place);
  }
  saveCustomGames();
  announce('gameChanged');
}

export const gameByKey = (key: string) => GAMES.findLast(game => game.key === key) ?? null;

/** For many look-ups in a row. */
export const gamesByKey = () => new Map(GAMES.map(game => [game.key, game]));

export const firstSeenFor = (game: LibraryGame) => Math.max(0, firstSeen[game.key] ?? 0);

export function stampFirstSeen() {
  const unseen = GAMES.filter(game => game.key && !firstSeenFor(game));
  if (unseen.length === 0) return;
  for (const game of unseen) firstSeen[game.key] = Date.now();
  saveFirstSeen();
}

const hoursFormat = new Intl.NumberFormat('en-US', { maximumFractionDigits: 1 });

export const fmtHoursFromMinutes = (minutes: number | undefined) =>
  minutes ? `${hoursFormat.format(Math.round(minutes / 6) / 10)} hrs` : '';

function customHours(record: CustomGameRecord) {
  const hours = hoursNumber(String(record.hours ?? ''));
  return hours > 0 && Number.isFinite(hours) ? `${hoursFormat.format(hours)} hrs` : '';
}

/** A new game; the caller adds it to GAMES. */
export function gameFromCustom(record: CustomGameRecord): LibraryGame {
  const key = `custom-${record.id}`;
  const platform = record.platform || 'other';
  return {
    key,
    title: record.name,
    appid: null,
    steamAppid: Number(record.steamAppid) || null,
    hours: customHours(record),
    platform,
    kicker: platformName(platform),
    installed: lastKnown.installed[key] ?? record.installed !== false,
    rating: lastKnown.ratings[key] ?? 0,
    cover: Boolean(record.coverUrl || record.steamAppid),
    coverUrl: record.coverUrl || undefined,
    heroUrl: record.heroUrl || undefined,
    logoUrl: record.logoUrl || undefined,
    userAdded: true,
    customId: record.id,
    launchUrl: record.launchUrl || '',
    exe: record.exe || '',
    installDir: record.installDir || '',
    launch: record.launch,
    epicAppName: record.epicAppName || '',
    launcher: record.launcher || platform,
    importSource: record.importSource || '',
    grad: record.grad || 'grad-gold',
  };
}

/** A new game; the caller adds it to GAMES. */
export function gameFromSteam(found: SyncedGame): LibraryGame {
  const key = String(found.appid);
  return {
    key,
    title: found.title || `App ${key}`,
    appid: found.appid,
    hours: syncStore.hours[key] || found.hours || '',
    platform: 'steam',
    installed: lastKnown.installed[key] ?? false,
    rating: lastKnown.ratings[key] ?? 0,
    cover: true,
    ...(found.steamLocalOnly && { steamLocalOnly: true }),
  };
}

const isAppid = (value: unknown) => (isNumber(value) || isText(value)) && Number(value) > 0;

const APP_ENTRY: Shape<AppEntry> = {
  title: isText,
  sub: isText,
  grad: isText,
  icon: isText,
  iconUrl: isText,
  iconData: isText,
  url: isText,
  exe: isText,
  args: isText,
  cwd: isText,
  admin: isTrue,
  installDir: isText,
  launcherId: isText,
  importSource: isText,
  heroPick: isText,
  logoPick: isText,
  heroAuto: isText,
  logoAuto: isText,
  sgdbArtTried: isTrue,
};

const CUSTOM_GAME: Shape<CustomGameRecord> = {
  id: isText,
  name: isText,
  hours: value => isText(value) || isNumber(value),
  platform: isText,
  launcher: isText,
  exe: isText,
  installDir: isText,
  launchUrl: isText,
  launch: value => isRecord(value) && Object.values(value).every(isText),
  epicAppName: isText,
  coverUrl: isText,
  heroUrl: isText,
  logoUrl: isText,
  steamAppid: value => value === 0 || isAppid(value),
  installed: isBoolean,
  importSource: isText,
  grad: isText,
};

const SYNCED_GAME: Shape<SyncedGame> = { title: isText, appid: isAppid, hours: isText, steamLocalOnly: isTrue };

/** Fills the library from its stores; runs once, before any other page code reads it. */
export function restoreGames() {
  for (const step of [restoreApps, restoreInstalled, restoreSteamGames, restoreFirstSeen, restoreCustomGames])
    attempt(step);
}

function restoreApps() {
  APPS.push(...takeList(readJson(APPS_KEY, Array.isArray), APP_ENTRY, ['title']));
}

function restoreInstalled() {
  lastKnown.installed = takeMap(readJson(LS_KEY, isRecord), isBoolean);
}

function restoreFirstSeen() {
  Object.assign(firstSeen, takeMap(readJson(FIRSTSEEN_KEY, isRecord), isNumber));
}

function restoreSteamGames() {
  const stored = readJson(SYNC_KEY, isRecord);
  const { hours, added } = isRecord(stored) ? stored : {};
  syncStore.hours = takeMap(hours, isText);
  syncStore.added = takeList(added, SYNCED_GAME, ['appid']).map(found => ({ ...found, appid: Number(found.appid) }));

  const known = new Set<number>();
  for (const found of syncStore.added) {
    if (known.has(found.appid)) continue;
    known.add(found.appid);
    GAMES.push(gameFromSteam(found));
  }
}

function restoreCustomGames() {
  customGames.push(...takeList(readJson(CUSTOM_KEY, Array.isArray), CUSTOM_GAME, ['id', 'name']));

  const known = new Set<string>();
  for (const record of customGames) {
    if (known.has(record.id)) continue;
    known.add(record.id);
    GAMES.push(gameFromCustom(record));
  }
}
