// Keeps the art, trailer and theme preview of the pinned games on this PC. The page decides what a game shows
// and always sends the whole pin list; this store owns the bytes, and captures one game at a time.
import { setImmediate } from 'node:timers/promises';
import type { PinStoreDiag, PinStoreState } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { attempt } from '../../../common/attempt.ts';
import { diagErrText } from '../../../common/diag.ts';
import { fieldsOf, itemsOf, numberOf, textOf } from '../../../common/records.ts';
import { MIB } from '../../../common/units.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { BlockingFiles, Clock, Fetch, Files } from '../../../platform/platform.ts';
import { createRing } from '../ring.ts';
import { createWriter, readStore, writeStore } from '../store-file.ts';
import { type Capture, captureArtSlot, captureMusicSlot } from './capture.ts';
import { fetchBytes, withSecondTry } from './download.ts';
import { openGameFolder } from './folder.ts';
import {
  FILE_RE,
  isComplete,
  type PinManifest,
  publicEntry,
  restoreManifest,
  stateLine,
  validKey,
} from './manifest.ts';
import { captureTrailerSlot } from './trailer.ts';

export const STORE_DIR_NAME = 'pin-store-v1';
const MANIFEST_FILE = 'manifest.json';
/** Binds trailers only, and nothing that is held makes way. */
const MAX_TOTAL_BYTES = 1024 * MIB;
const MAX_TRAILER_BYTES = 80 * MIB;

export interface PinStoreOptions {
  /** The data folder. */
  dir: string;
  files: Files;
  blockingFiles: BlockingFiles;
  fetchFn: Fetch;
  copyFromArtCache?(url: string): Promise<Uint8Array | null>;
  onDiag?(message: string): void;
  clock: Clock;
  maxTotalBytes?: number;
  maxTrailerBytes?: number;
}

export function createPinStore(options: PinStoreOptions) {
  const { blockingFiles, fetchFn, onDiag, clock, copyFromArtCache = async () => null } = options;
  const { maxTotalBytes = MAX_TOTAL_BYTES, maxTrailerBytes = MAX_TRAILER_BYTES } = options;
  const rootDir = joinPath(options.dir, STORE_DIR_NAME);
  const ring = createRing('pinstore', 200);
  const writer = createWriter(options.files);
  const manifests = new Map<string, PinManifest>();
  /** The latest descriptor of each game that waits. */
  const pending = new Map<string, Record<string, unknown>>();
  /** The descriptor by which each game was last captured. */
  const captured = new Map<string, Record<string, unknown>>();
  let pumping = false;
  let onUpdate: ((state: PinStoreState) => void) | undefined;

  const folderOf = (key: string) => openGameFolder(blockingFiles, writer, joinPath(rootDir, key));
  const pushUpdate = () => void attempt(() => onUpdate?.(getState()));

  function log(message: string) {
    ring.log(message);
    attempt(() => onDiag?.(message));
  }

  /** The folders on disk, then the games that have none yet. */
  function storedKeys(): string[] {
    const names = attempt(() => blockingFiles.list(rootDir), []).map(({ name }) => name);
    return [...new Set([...names.filter(validKey), ...manifests.keys()])];
  }

  /** For whoever only asks: a key without a stored set must not become a game of the store. */
  const peekManifest = (key: string) =>
    manifests.get(key) ?? restoreManifest(key, readStore(blockingFiles, folderOf(key).pathOf(MANIFEST_FILE)));

  function loadManifest(key: string): PinManifest {
    const manifest = peekManifest(key);
    manifests.set(key, manifest);
    return manifest;
  }

  function saveManifest(manifest: PinManifest) {
    manifest.updatedAt = clock.now();
    const file = folderOf(manifest.key).pathOf(MANIFEST_FILE);
    try {
      writeStore(blockingFiles, file, JSON.stringify(manifest, null, 1), writer.nextTempName(file));
    } catch (error) {
      log(`manifest write failed for ${manifest.key}: ${diagErrText(error)}`);
    }
  }

  function gameBytes({ key, art, trailer, music }: PinManifest): number {
    const { sizeOf } = folderOf(key);
    return [...Object.values(art), music].reduce((sum, held) => sum + sizeOf(held?.file), numberOf(trailer?.bytes));
  }

  const totalBytes = () => [...manifests.values()].reduce((sum, manifest) => sum + gameBytes(manifest), 0);

  /** In one step, so that no state request can load the manifest of a half-deleted folder. */
  function removeGame(key: string) {
    manifests.delete(key);
    captured.delete(key);
    attempt(() => blockingFiles.remove(joinPath(rootDir, key)));
  }

  /**
   * A field that the descriptor leaves out is undecided: what is held for it stays.
   * What has failed would only fail again, so it waits for another wish, for a `retry`, or for the next start.
   */
  async function captureGame(key: string, wanted: Record<string, unknown>) {
    const manifest = loadManifest(key);
    const before = fieldsOf(captured.get(key));
    captured.set(key, wanted);
    const isDue = (held: { state: string } | null | undefined, wish: unknown, earlierWish: unknown) =>
      wish !== undefined && (held?.state !== 'pending' || JSON.stringify(wish) !== JSON.stringify(earlierWish));
    const isUnpinned = () => manifests.get(key) !== manifest;
    const downloadOnce = (url: string, cap: number) =>
      isUnpinned() ? Promise.reject(new Error('unpinned')) : fetchBytes(fetchFn, url, cap);
    const capture: Capture = {
      manifest,
      folder: folderOf(key),
      download: (url, cap) => withSecondTry(() => downloadOnce(url, cap), clock),
      copyFromArtCache,
      log: message => void (isUnpinned() || log(message)),
    };
    manifest.appid = numberOf(wanted.appid);
    manifest.title = textOf(wanted.title) || manifest.title;
    const room = { maxTotalBytes, maxTrailerBytes, measureOthers: () => totalBytes() - gameBytes(manifest) };

    const [art, artBefore] = [fieldsOf(wanted.art), fieldsOf(before.art)];
    for (const slot of ART_SLOTS) {
      if (isDue(manifest.art[slot], art[slot], artBefore[slot])) await captureArtSlot(capture, slot, art[slot]);
    }
    if (isDue(manifest.trailer, wanted.trailer, before.trailer)) {
      await captureTrailerSlot(capture, wanted.trailer, room);
    }
    if (isDue(manifest.music, wanted.music, before.music)) await captureMusicSlot(capture, wanted.music);
    if (isUnpinned()) removeGame(key);
    else saveManifest(manifest);
    pushUpdate();
  }

  async function pump() {
    if (pumping) return;
    pumping = true;
    // A map's iterator also visits what is added meanwhile.
    for (const [key, wanted] of pending) {
      pending.delete(key);
      await captureGame(key, wanted).catch(error => log(`capture failed for ${key}: ${diagErrText(error)}`));
      // A game that holds everything already awaits nothing real: a long list would block the host throughout.
      await setImmediate();
    }
    pumping = false;
  }

  /** With `retry` also what has failed is tried again. */
  function sync(descriptors: unknown, retry = false) {
    if (retry) captured.clear();
    const list = itemsOf(descriptors)
      .map(fieldsOf)
      .filter(({ key }) => validKey(key));
    const listed = new Map(list.map(wanted => [textOf(wanted.key), wanted]));
    for (const key of pending.keys()) if (!listed.has(key)) pending.delete(key);
    for (const key of storedKeys().filter(stored => !listed.has(stored))) {
      removeGame(key);
      log(`removed the stored set for ${key} (no longer pinned)`);
      pushUpdate();
    }
    for (const [key, wanted] of listed) pending.set(key, wanted);
    void pump();
    return { ok: true, games: list.length } as const;
  }

  function captureAgain(key: string) {
    const wanted = captured.get(key);
    if (wanted && !pending.has(key)) pending.set(key, wanted);
    void pump();
  }

  /**
   * A stored trailer failed to play: it is dropped and captured again.
   * Should that copy be no better, it is this PC that cannot play it, and no third one is downloaded.
   */
  function suspect(key: unknown) {
    if (!validKey(key)) return { ok: false };
    const held = peekManifest(key).trailer;
    if (held?.source !== 'steam' || !isComplete(held)) return { ok: true };
    const manifest = loadManifest(key);
    const { bytes: _bytes, rungs: _rungs, ...decision } = held;
    folderOf(key).clearTrailerFiles();
    const state = held.isSecondCopy ? 'unstorable' : 'suspect';
    manifest.trailer = { ...decision, state, reason: 'local playback failed' };
    saveManifest(manifest);
    log(`stored trailer for ${key} marked ${state} after a local playback failure`);
    pushUpdate();
    captureAgain(key);
    return { ok: true };
  }

  /**
   * A stored picture could not be shown: the page goes back to its address, from which it is loaded anew.
   * Should that copy be no better, the address holds no picture at all.
   */
  function suspectArt(key: string, slotName: string) {
    const slot = ART_SLOTS.find(name => name === slotName);
    const held = slot && validKey(key) ? peekManifest(key).art[slot] : undefined;
    if (!slot || !held || !isComplete(held)) return;
    const manifest = loadManifest(key);
    folderOf(key).remove(held.file);
    manifest.art[slot] = { url: held.url, state: held.isSecondCopy ? 'unstorable' : 'suspect' };
    saveManifest(manifest);
    log(`stored ${slot} for ${key} could not be shown${held.isSecondCopy ? ' again' : '; it will re-capture'}`);
    pushUpdate();
    captureAgain(key);
  }

  function getState(): PinStoreState {
    const entries = storedKeys()
      .map(loadManifest)
      .map(manifest => publicEntry(manifest, gameBytes(manifest)));
    return {
      games: Object.fromEntries(entries.map(entry => [entry.key, entry])),
      totalBytes: entries.reduce((sum, { bytes }) => sum + bytes, 0),
      capBytes: maxTotalBytes,
    };
  }

  function getDiag(): PinStoreDiag {
    const games = storedKeys()
      .map(loadManifest)
      .map(game => ({ key: game.key, title: game.title, bytes: gameBytes(game), state: stateLine(game) }));
    return { games, totalBytes: totalBytes(), capBytes: maxTotalBytes, log: ring.lines() };
  }

  /** Only what the manifest holds complete, so half a capture is never served. */
  function resolveFile(key: string, file: string): { path: string; size: number } | null {
    if (!validKey(key) || !FILE_RE.test(file)) return null;
    const { art, trailer, music } = peekManifest(key);
    const held = file.startsWith('trailer') ? trailer : [...Object.values(art), music].find(one => one?.file === file);
    const folder = folderOf(key);
    const size = isComplete(held) ? folder.sizeOf(file) : 0;
    return size ? { path: folder.pathOf(file), size } : null;
  }

  function setOnUpdate(callback: typeof onUpdate) {
    onUpdate = callback;
  }

  return { sync, suspect, suspectArt, getState, getDiag, resolveFile, setOnUpdate, rootDir };
}

export type PinStore = ReturnType<typeof createPinStore>;
