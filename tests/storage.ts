// Page storage for tests without a page, and the disk below it.
import type { Platform } from '../platform/platform.ts';

/** With `room`, the number of characters it takes, like the real one when it fills up. */
export function storageOf(entries: Record<string, unknown>, room = Number.POSITIVE_INFINITY): Storage {
  const texts = new Map(
    Object.entries(entries).map(([key, value]) => [key, typeof value === 'string' ? value : JSON.stringify(value)]),
  );
  const used = () => [...texts].reduce((sum, [key, text]) => sum + key.length + text.length, 0);
  return {
    get length() {
      return texts.size;
    },
    key: index => [...texts.keys()][index] ?? null,
    getItem: key => texts.get(key) ?? null,
    setItem(key, text) {
      const more = key.length + String(text).length - (texts.has(key) ? key.length + (texts.get(key) ?? '').length : 0);
      if (used() + more > room) throw new DOMException('The quota has been exceeded.', 'QuotaExceededError');
      texts.set(key, String(text));
    },
    removeItem: key => void texts.delete(key),
    clear: () => texts.clear(),
  };
}

/** Everything a storage holds, JSON read back. */
export function contentsOf(storage: Storage): Record<string, unknown> {
  const keys = Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? '');
  const read = (text: string) => {
    try {
      return JSON.parse(text);
    } catch {
      return text;
    }
  };
  return Object.fromEntries(keys.map(key => [key, read(storage.getItem(key) ?? '')]));
}

/** Puts a storage in the place where page code looks for it. */
export const useStorage = (storage: Storage) =>
  Object.defineProperty(globalThis, 'localStorage', { value: storage, configurable: true });

/** Without waiting for the disk, every write that is due has ended a moment later, however busy the machine is. */
export const writeAtOnce = ({ files, blockingFiles }: Platform) =>
  Object.assign(files, {
    makeDir: async path => blockingFiles.makeDir(path),
    write: async (path, data) => blockingFiles.write(path, data),
    rename: async (from, to) => blockingFiles.rename(from, to),
    remove: async path => blockingFiles.remove(path),
  } satisfies Partial<Platform['files']>);

/** How a write fails on a full drive. */
export function noSpace(): never {
  throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
}
