// What page storage needs of the host: a copy, from which the next start takes what is missing, and a look at the drive.
import { STORAGE_REVISION } from '../../../bridge/host.ts';
import { attempt } from '../../../common/attempt.ts';
import { askHost, desktopCall } from '../desktop.ts';

const ANSWER_HOLDS_MS = 1000;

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
