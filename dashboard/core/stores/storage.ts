// Page storage, where everything of the user's lives. It may be full, blocked or hold anything,
// so nothing here throws.
import { attempt } from '../../../common/attempt.ts';
import { playbackDiag } from '../diag.ts';
import { announce } from '../events.ts';
import { copyChange, isDriveFull, revisionOf, startCopy } from './copy.ts';

/** Why something found no room, to end a sentence with. */
export const whatIsFull = () => (isDriveFull() ? 'the drive is full' : "the hub's storage is full");

/** For a window whose content could not be stored: it stays open, and this says why. */
export const notStored = () =>
  isDriveFull()
    ? 'This could not be saved: the drive is full.'
    : "This could not be saved: the hub's storage is full. A picture by URL takes far less room than an uploaded one.";

/** Null where the engine refuses the page any storage. */
export function pageStorage(): Storage | null {
  try {
    return localStorage;
  } catch {
    return null;
  }
}

/** The text under a key; null when there is none or storage cannot be read. */
export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

const caches = new Set<string>();

/** For what can be fetched again: it is deleted, the largest first, when one of the user's stores finds no room. */
export const markAsCache = (key: string) => void caches.add(key);

function dropLargestCache(): boolean {
  const sizeOf = (key: string) => readText(key)?.length ?? 0;
  const [largest] = [...caches].filter(sizeOf).sort((one, other) => sizeOf(other) - sizeOf(one));
  if (largest) localStorage.removeItem(largest);
  return largest !== undefined;
}

/** As long as the store's own key, so a move fits when storage is full. */
const asideKey = (key: string, count: number) => `damaged${count}-${key.replace(/^zolvarin-/, '')}`;

/** The stores put aside since the page started. */
export const damagedStores: string[] = [];

/** Keeps a damaged text that the next save would overwrite. */
export function putAside(key: string) {
  const text = readText(key);
  if (!text) return;
  let count = 1;
  while (![null, text].includes(readText(asideKey(key, count)))) count += 1;
  attempt(() => localStorage.removeItem(key));
  copyChange(key, null);
  // This needs no more room than there was.
  if (!store(asideKey(key, count), text)) store(key, text);
  damagedStores.push(key);
  playbackDiag('app', `${key} could not be read and was put aside as ${asideKey(key, count)}`);
  announce('storeDamaged');
}

/** The JSON value under a key; undefined when there is none, or it is damaged or not of the kind that `accepts` wants. */
export function readJson(key: string, accepts: (value: unknown) => boolean = () => true): unknown {
  const text = readText(key);
  if (!text) return undefined;
  const value: unknown = attempt(() => JSON.parse(text));
  if (value !== undefined && accepts(value)) return value;
  if (!caches.has(key)) putAside(key);
  return undefined;
}

function store(key: string, text: string, failed?: (error: unknown) => void): boolean {
  try {
    localStorage.setItem(key, text);
  } catch (error) {
    if (!caches.has(key) && dropLargestCache()) return store(key, text, failed);
    failed?.(error);
    return false;
  }
  if (!caches.has(key)) copyChange(key, text);
  return true;
}

/**
 * Answers whether it was stored; a caller who must tell why not passes `failed`.
 * On a full drive the engine would take it all the same, forget it, and after some tries throw everything away.
 */
export function writeText(key: string, text: string, failed?: (error: unknown) => void): boolean {
  if (readText(key) === text) return true;
  if (!isDriveFull()) return store(key, text, failed);
  announce('driveFull');
  failed?.(new Error('the drive is full'));
  return false;
}

export const writeJson = (key: string, value: unknown, failed?: (error: unknown) => void) =>
  writeText(key, JSON.stringify(value), failed);

/** Runs a pass once in the life of a profile. One that throws or answers false runs again at the next start. */
export function once(marker: string, pass: () => unknown) {
  if (readText(marker)) return;
  try {
    if (pass() !== false) writeText(marker, '1');
  } catch {
    // no marker yet
  }
}

/**
 * Gives the host a copy of everything but caches, once every module has marked its own.
 * A storage that is not whole still waits for what it has lost, and must not replace the copy of that.
 */
export function copyStorage() {
  const storage = pageStorage();
  if (!storage || !revisionOf(storage)) return;
  const keys = Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? '');
  startCopy(Object.fromEntries(keys.filter(key => !caches.has(key)).map(key => [key, readText(key) ?? ''])));
}
