// The art resolver's records and fallback entries: their two files, and the state that the page sees.
import type { ArtState, RestingGame } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { BlockingFiles } from '../../../platform/platform.ts';
import { createDelayedSave, readStore, recordsOf, writeStore } from '../store-file.ts';
import { type ArtRecord, perSlot, restoreEntry, restoreRecord } from './records.ts';

export const STORE_FILE = 'art-resolver-v1.json';
const SGDB_FILE = 'art-sgdb-v1.json';
const SAVE_DELAY_MS = 250;

export function createArtStore(files: BlockingFiles, dir: string) {
  const [recordsFile, sgdbFile] = [joinPath(dir, STORE_FILE), joinPath(dir, SGDB_FILE)];
  // Both maps are handed out as they are, and the resolver changes their records in place. That is
  // why `save` takes no arguments: whatever the maps hold is what gets written.
  const games = new Map(
    recordsOf(readStore(files, recordsFile).games).map(([key, stored]) => [key, restoreRecord(key, stored)]),
  );
  const sgdbStore = new Map(
    recordsOf(readStore(files, sgdbFile).entries).map(([key, stored]) => [key, restoreEntry(stored)]),
  );
  // The JSON is made when the delayed callback runs, not when a save is requested, so changes made
  // in between are written as well.
  const saving = createDelayedSave(() => {
    writeStore(files, recordsFile, JSON.stringify({ games: Object.fromEntries(games) }));
    writeStore(files, sgdbFile, JSON.stringify({ entries: Object.fromEntries(sgdbStore) }));
  }, SAVE_DELAY_MS);

  /** In record order; no keys means every record. */
  function select(keys: readonly string[]): ArtRecord[] {
    // Most pushes are about one game: they must not walk the whole library.
    if (keys.length === 1) return keys.flatMap(key => games.get(key) ?? []);
    // An empty list lets every record through, so a caller with nothing to report must not ask;
    // the resolver's `emit` checks for that first. Keys without a record are passed over.
    const wanted = new Set(keys);
    return [...games.values()].filter(({ key }) => !keys.length || wanted.has(key));
  }

  return {
    games,
    sgdbStore,
    save: saving.request,
    snapshot: (keys: readonly string[] = []) => stateOf(select(keys)),
  };
}

export type ArtStore = ReturnType<typeof createArtStore>;

/**
 * Only Steam addresses are given here. A game with a Steam cover and a SteamGridDB hero gets its
 * `grid` address and an empty `hero`, yet `settled` is true once both slots are settled; the logo
 * has no say. `settled` stands after the spread so that no fact can replace it.
 */
function factsOf({ slots: { grid, hero }, facts }: ArtRecord): ArtState['byAppid'][string] {
  const [gridUrl = '', heroUrl = ''] = [grid, hero].map(({ url, source }) => (source === 'steam' ? url : ''));
  return { grid: gridUrl, hero: heroUrl, ...facts, settled: grid.settled && hero.settled };
}

/**
 * Each slot is copied, so a later change to a record's slot does not alter a state already handed
 * out. Games with app id 0 appear under `games` only, and where two records share an app id, the
 * later one fills `byAppid`.
 */
const stateOf = (recs: ArtRecord[]): ArtState => ({
  games: Object.fromEntries(recs.map(({ key, slots }) => [key, perSlot(slot => ({ ...slots[slot] }))])),
  byAppid: Object.fromEntries(recs.filter(({ appid }) => appid).map(rec => [rec.appid, factsOf(rec)])),
});

/** The Steam games that do not rest on three Steam pictures. */
export const restingReport = (recs: Iterable<ArtRecord>): RestingGame[] =>
  [...recs]
    .map(({ key, appid, name, slots }) => ({
      key,
      appid,
      name,
      nonSteam: ART_SLOTS.filter(slot => slots[slot].settled && slots[slot].source !== 'steam'),
      pending: ART_SLOTS.filter(slot => !slots[slot].settled),
    }))
    .filter(({ appid, nonSteam, pending }) => appid && nonSteam.length + pending.length);
