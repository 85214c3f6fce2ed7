// Tells when what a page has stored is on the disk: Chromium forgets what is not yet written when it ends.
// The page makes one last change under a key of chance. Changes are written in order, so once that key
// shows in the storage's journal, all before it is there too.
import { randomUUID } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { CDPSession } from 'puppeteer-core';
import { attempt } from '../../../common/attempt.ts';

/** A full storage takes no mark, and a journal may be folded away unseen. By this time Chromium has written anyway. */
const LIMIT_MS = 3_000;
const LOOK_EVERY_MS = 40;

/** True unless the page has no storage at all. It leaves nothing behind. */
const marking = (key: string) => `(() => {
  try { localStorage.length; } catch { return false; }
  try { localStorage.setItem('${key}', ''); localStorage.removeItem('${key}'); } catch {}
  return true;
})()`;

export type StorageWatch = ReturnType<typeof createStorageWatch>;

export function createStorageWatch(profileDir: string) {
  const folder = join(profileDir, 'Default', 'Local Storage', 'leveldb');
  const waits: Promise<void>[] = [];

  const readJournals = () =>
    attempt(() => {
      const names = readdirSync(folder).filter(name => name.endsWith('.log'));
      return Buffer.concat(names.map(name => readFileSync(join(folder, name))));
    }, Buffer.alloc(0));

  /** The mark may lie in the middle of a large write, so the journal must also have stopped growing. */
  async function seen(key: string) {
    const deadline = Date.now() + LIMIT_MS;
    for (let lengthBefore = -1; Date.now() < deadline; await sleep(LOOK_EVERY_MS)) {
      const journals = readJournals();
      if (journals.length === lengthBefore) return;
      if (journals.includes(key)) lengthBefore = journals.length;
    }
  }

  return {
    /** Right before the page is left. */
    async mark(session: CDPSession) {
      const key = randomUUID();
      const asked = session.send('Runtime.evaluate', { expression: marking(key) }, { timeout: LIMIT_MS });
      const marked = asked.then(({ result }) => result.value === true).catch(() => false);
      waits.push(marked.then(isMarked => (isMarked ? seen(key) : undefined)));
      await marked;
    },
    /** Settles once all that the marked pages have stored is on the disk. */
    async written() {
      await Promise.all(waits);
    },
  };
}
