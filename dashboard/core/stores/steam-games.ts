// Takes Steam's games, hours and installed flags into the library, many at a time. A change is stored first:
// a game that lived in memory only would be gone at the next start, and its pin and rating with it.
import { announce } from '../events.ts';
import { GAMES, gameFromSteam, persist, SYNC_KEY, type SyncedGame, stampFirstSeen, syncStore } from './library.ts';
import type { LibraryGame } from './model.ts';
import { writeJson } from './storage.ts';

interface SteamChanges {
  added: SyncedGame[];
  /** Whether the added games are known to be installed. */
  areInstalled?: boolean;
  /** Hours texts by game key. */
  hours?: Record<string, string>;
  /** App ids that the account owns: these games are no longer merely installed on this PC. */
  owned?: Set<number>;
}

/** The new games; null, and nothing changes, when it could not be stored. */
export function takeSteamGames({ added, areInstalled = false, hours = {}, owned }: SteamChanges): LibraryGame[] | null {
  const asOwned = ({ steamLocalOnly: _, ...record }: SyncedGame) => record;
  const kept = syncStore.added.map(record => (owned?.has(record.appid) ? asOwned(record) : record));
  const next = { hours: { ...syncStore.hours, ...hours }, added: [...kept, ...added] };
  if (!writeJson(SYNC_KEY, next)) return null;
  Object.assign(syncStore, next);

  const hasNewHours = (game: LibraryGame) => (hours[game.key] ?? game.hours) !== game.hours;
  const becomesOwned = (game: LibraryGame) => game.steamLocalOnly && owned?.has(Number(game.appid));
  const changed = GAMES.filter(game => hasNewHours(game) || becomesOwned(game));
  for (const game of changed) {
    game.hours = hours[game.key] ?? game.hours;
    if (becomesOwned(game)) game.steamLocalOnly = false;
  }
  if (changed.length > 0) announce('gameChanged');
  if (added.length === 0) return [];

  const games = added.map(record => ({ ...gameFromSteam(record), installed: areInstalled }));
  GAMES.push(...games);
  stampFirstSeen();
  if (areInstalled) persist();
  announce('libraryChanged');
  return games;
}

/** Turns these games' installed flags on, and those off. A flag that cannot be stored is found again by the next look. */
export function setInstalledFlags(marked: LibraryGame[], unmarked: LibraryGame[] = []) {
  if (marked.length + unmarked.length === 0) return;
  for (const game of marked) game.installed = true;
  for (const game of unmarked) game.installed = false;
  persist();
  announce('gameChanged');
}
