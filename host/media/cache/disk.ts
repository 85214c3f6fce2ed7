// The cache's folder: one file for each address, and an index of their sizes and last uses.
// The index is bookkeeping only. A file that it has lost is adopted at its next use.
import { createHash } from 'node:crypto';
import { numberOf, textOf } from '../../../common/records.ts';
import { DAY_MS } from '../../../common/units.ts';
import { extForUrl, hostOf } from '../../../common/urls.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { BlockingFiles, Files } from '../../../platform/platform.ts';
import { looksLikeHtmlDocument } from '../pictures.ts';
import { createDelayedSave, createWriter, readStore, recordsOf, writeStore } from '../store-file.ts';

export const CACHE_DIR_NAME = 'art-cache-v2';
export const INDEX_FILE = 'art-store-index.json';
const TTL_MS = 30 * DAY_MS;
const INDEX_SAVE_DELAY_MS = 2000;
/** A name from the index is deleted some day, so it must not lead out of the folder. */
const PLAIN_NAME = /^\w[\w.-]*$/;

/** File name, size, and the time of the last access. */
interface ArtStoreIndexEntry {
  f: string;
  s: number;
  a: number;
}

interface StoredPicture {
  bytes: Uint8Array;
  /** An older one stands in only while its address cannot be loaded. */
  isFresh: boolean;
}

export interface DiskOptions {
  dir: string;
  files: Files;
  blockingFiles: BlockingFiles;
  now(): number;
  report(text: string): void;
}

export const fileFor = (url: string) => createHash('sha256').update(url).digest('hex') + extForUrl(url);

export function createCacheDisk({ dir, files, blockingFiles, now, report }: DiskOptions) {
  const pathOf = (name: string) => joinPath(dir, name);
  const { write } = createWriter(files);
  const index = new Map<string, ArtStoreIndexEntry>();
  for (const [url, { f, s, a }] of recordsOf(readStore(blockingFiles, pathOf(INDEX_FILE)))) {
    if (PLAIN_NAME.test(textOf(f))) index.set(url, { f: textOf(f), s: numberOf(s), a: numberOf(a) });
  }
  /** Served or stored since the start. */
  const touched = new Set<string>();
  const saving = createDelayedSave(
    () => writeStore(blockingFiles, pathOf(INDEX_FILE), JSON.stringify(Object.fromEntries(index))),
    INDEX_SAVE_DELAY_MS,
  );

  function noteAccess(url: string, name: string, size: number) {
    touched.add(url);
    index.set(url, { f: name, s: size, a: now() });
    saving.request();
  }

  function forget(url: string) {
    if (index.delete(url)) saving.request();
  }

  /** Says whether the file is gone. */
  const remove = (name: string) =>
    files.remove(pathOf(name)).then(
      () => true,
      () => false,
    );

  /** The stored picture; null when there is none, or it cannot be read. */
  async function read(url: string): Promise<StoredPicture | null> {
    const name = fileFor(url);
    const info = await files.stat(pathOf(name)).catch(() => null);
    if (info?.kind !== 'file') return null;
    const bytes = await files.readBytes(pathOf(name)).catch(() => null);
    if (!bytes?.length) return null;
    if (looksLikeHtmlDocument(bytes)) {
      await remove(name);
      forget(url);
      report(`store dropped a non-image entry for ${hostOf(url)} (healing)`);
      return null;
    }
    noteAccess(url, name, bytes.length);
    return { bytes, isFresh: now() - info.modifiedMs <= TTL_MS };
  }

  async function store(url: string, bytes: Uint8Array) {
    const name = fileFor(url);
    await write(pathOf(name), bytes);
    noteAccess(url, name, bytes.length);
  }

  return { index, touched, pathOf, read, store, forget, remove, saveIndex: saving.flush };
}

export type CacheDisk = ReturnType<typeof createCacheDisk>;
