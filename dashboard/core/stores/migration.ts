// Brings what older versions stored to where this one looks for it, and what was lost back from its copy.
import type { Desktop } from '../../../bridge/desktop.ts';
import { STORAGE_REVISION } from '../../../bridge/host.ts';
import { attempt } from '../../../common/attempt.ts';
import { isRecord, itemsOf, parsedJson } from '../../../common/records.ts';
import { playbackDiag } from '../diag.ts';
import { markWhole, revisionOf, STORAGE_IS_WHOLE } from './copy.ts';

const OLD_PREFIX = 'game-dashboard-';
const PREFIX = 'zolvarin-';

/** The keys that carried the old prefix. */
const RENAMED = [
  'settings-v1',
  'installed-v1',
  'pinned-v1',
  'pins-v1',
  'ratings-v1',
  'collections-v1',
  'apps-v1',
  'volume-v1',
  'custom-v1',
  'custom-games-v1',
  'added-games-v1',
  'steam-sync-v1',
  'firstseen-v1',
  'overrides-v1',
  'clock-24h-v1',
  'sgdb-cache-v3',
  'steam-art-v1',
  'steam-alt-art-v1',
  'friend-pins-v1',
  'friend-meta-v1',
  'friend-anniv-dismissed-v1',
  'deals-cache-v3',
  'deals-watch-v1',
  'deals-watch-v2',
  'dailies-custom-v1',
  'dailies-done-v1',
  'lib-filters-v1',
  'setup-done-v1',
  'lib-tile-size-v1',
];

type StoreHandOff = Pick<Partial<Desktop>, 'getMigratedStore' | 'ackMigratedStore'>;

/** Whether these texts hold any game or app, under today's names or the old ones. */
function holdsLibrary(textOf: (key: string) => string | null | undefined) {
  const keys = ['custom-games-v1', 'steam-sync-v1', 'apps-v1'].flatMap(name => [PREFIX + name, OLD_PREFIX + name]);
  return keys.some(key => {
    const stored = parsedJson(textOf(key) ?? null);
    return itemsOf(isRecord(stored) ? stored.added : stored).length > 0;
  });
}

/**
 * Older versions marked neither a storage nor its copy as whole. Only a copy that could not be written lags behind; one
 * that has counted as far may hold what the storage has lost.
 */
const standsUnmarked = (storage: Storage, copy: Record<string, string>) =>
  !(STORAGE_IS_WHOLE in copy) && Number(storage.getItem(STORAGE_REVISION)) > Number(copy[STORAGE_REVISION]);

function takeCopy(storage: Storage, copy: Record<string, string>, revision: string) {
  storage.clear();
  for (const [key, text] of Object.entries(copy)) storage.setItem(key, text);
  markWhole(storage, revision);
}

/**
 * What an older version has stored never comes over games and apps that this storage holds.
 * After a start that could not read it, this one already holds what the page has saved since: a library still comes over.
 */
function takeOldStorage(storage: Storage, old: Record<string, string>, hasLibrary: boolean) {
  if (hasLibrary || (storage.length > 0 && !holdsLibrary(key => old[key]))) return;
  // What was saved since would win over a text that still has its old name.
  const isOnlyOld = (name: string) => OLD_PREFIX + name in old && !(PREFIX + name in old);
  for (const name of RENAMED.filter(isOnlyOld)) storage.removeItem(PREFIX + name);
  for (const [key, text] of Object.entries(old)) {
    try {
      storage.setItem(key, text);
    } catch {
      // too large for what is left: the other entries still come over
    }
  }
}

/**
 * Takes over what the host has for this storage: its copy, when the storage was lost or has missed changes,
 * or else, for one that the hub has not used yet, what an older version has stored.
 * Only a page from the loopback server does: the host itself opens the page from disk to read the old storage.
 */
export function importOldStorage(storage: Storage, protocol: string, host: StoreHandOff | undefined) {
  if (!/^https?:$/.test(protocol) || !host?.getMigratedStore) return;
  try {
    const revision = revisionOf(storage);
    const snapshot = host.getMigratedStore(revision);
    const { [STORAGE_REVISION]: copied, [STORAGE_IS_WHOLE]: _, ...entries } = snapshot ?? {};
    if (snapshot && copied && standsUnmarked(storage, snapshot)) {
      markWhole(storage, storage.getItem(STORAGE_REVISION) ?? copied);
    } else if (copied) {
      takeCopy(storage, entries, copied);
      playbackDiag('app', `page storage has missed changes (${revision} of ${copied}) and was filled from its copy`);
    } else if (!revision) {
      const hasLibrary = holdsLibrary(key => storage.getItem(key));
      // Without a snapshot the next start reads again, as long as there is room for a library.
      if (!snapshot && !hasLibrary) return;
      if (snapshot) {
        takeOldStorage(storage, entries, hasLibrary);
        attempt(() => markWhole(storage, '1'));
      }
    }
    host.ackMigratedStore?.().catch(() => {});
  } catch {
    // asked again at the next start
  }
}

/** A value under the current name always wins. */
export function renameOldKeys(storage: Storage) {
  try {
    for (const name of RENAMED) {
      const old = storage.getItem(OLD_PREFIX + name);
      if (old === null) continue;
      if (storage.getItem(PREFIX + name) === null) copyOrMove(storage, OLD_PREFIX + name, PREFIX + name, old);
      storage.removeItem(OLD_PREFIX + name);
    }
  } catch {
    // the pairs that are left wait for the next start
  }
}

/** A large value may not fit twice; alone it fits, since the new name is the shorter one. */
function copyOrMove(storage: Storage, from: string, to: string, text: string) {
  try {
    storage.setItem(to, text);
  } catch {
    storage.removeItem(from);
    try {
      storage.setItem(to, text);
    } catch (error) {
      storage.setItem(from, text);
      throw error;
    }
  }
}
