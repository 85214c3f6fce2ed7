// What page storage needs of the host: a copy, from which the next start takes what is missing, and a look at the drive.
import { STORAGE_REVISION } from '../../../bridge/host.ts';
import { attempt } from '../../../common/attempt.ts';
import { askHost, desktopCall } from '../desktop.ts';

const ANSWER_HOLDS_MS = 1000;

/** Written once, with everything else: a storage that the engine has thrown away holds only later changes, and lacks it. */
export const STORAGE_IS_WHOLE = 'zolvarin-storage-whole-v1';

/** How many changes a storage has seen; 0 for one that is new to the hub, or was thrown away. */
export const revisionOf = (storage: Storage) =>
  storage.getItem(STORAGE_IS_WHOLE) === null ? 0 : Number(storage.getItem(STORAGE_REVISION));

/** Comes last: where anything is missing, the next start takes the copy once more. */
export function markWhole(storage: Storage, revision: string) {
  storage.setItem(STORAGE_REVISION, revision);
  storage.setItem(STORAGE_IS_WHOLE, '1');
}

/** 0 as long as there is no copy. */
let revision = 0;

/** From now on the host has a copy, and learns of each change. */
export function startCopy(entries: Record<string, string>) {
  revision = Number(entries[STORAGE_REVISION]);
  void askHost('copyStorage', entries, true);
}

/** After each change; null for what was removed. */
export function copyChange(key: string, text: string | null) {
  if (!revision) return;
  revision += 1;
  // Where it finds no room, the copy counts further, and the next start goes by the copy.
  attempt(() => localStorage.setItem(STORAGE_REVISION, String(revision)));
  void askHost('copyStorage', { [key]: text, [STORAGE_REVISION]: String(revision) });
}

let isFull = false;
let askedAt = Number.NEGATIVE_INFINITY;

/** The page waits for the answer, so many changes at once ask only once. */
export function isDriveFull(): boolean {
  if (performance.now() - askedAt < ANSWER_HOLDS_MS) return isFull;
  askedAt = performance.now();
  isFull = desktopCall('isDriveFull') === true;
  return isFull;
}
