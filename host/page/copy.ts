// Keeps a copy of page storage. The engine throws its own away, without a word, when the drive is full for a while
// or when it finds a file of it damaged. A page that starts on a lost storage takes everything back from here.
import type { HostHandlers } from '../../bridge/desktop.ts';
import { attempt } from '../../common/attempt.ts';
import { fieldsOf, parsedJson } from '../../common/records.ts';
import { messageOf } from '../../common/words.ts';
import { readIfThere } from '../../platform/held-file.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { replaceContent, replaceText } from '../../platform/replace-file.ts';

/** Between two writes. What changes meanwhile waits for the next one, or for the end of the hub. */
const PAUSE_MS = 60_000;
/** With less than this, the engine's next write may be the one that fails. */
const ROOM_NEEDED = 32 * 2 ** 20;

export type Snapshot = Record<string, string>;

export function createStorageCopy({ app, files, blockingFiles }: Platform) {
  const file = () => joinPath(app.profileDir(), 'page-storage.json');
  let entries = new Map<string, string>();
  let changes = 0;
  let savedChanges = 0;
  let isPausing = false;

  const snapshot = () => Object.fromEntries(entries);

  async function save() {
    if (isPausing || changes === savedChanges) return;
    isPausing = true;
    setTimeout(() => {
      isPausing = false;
      void save();
    }, PAUSE_MS).unref();
    const upTo = changes;
    try {
      await replaceContent(files, file(), JSON.stringify(snapshot()));
      savedChanges = upTo;
    } catch (error) {
      console.warn(`[brisvalegamehub] the copy of page storage could not be written: ${messageOf(error)}`);
    }
  }

  app.on('beforeQuit', () => {
    if (changes === savedChanges) return;
    // A write that is under way holds less than this one, and would end after it.
    attempt(() => blockingFiles.remove(`${file()}.tmp`));
    attempt(() => replaceText(blockingFiles, file(), JSON.stringify(snapshot()), `${file()}.last.tmp`));
    savedChanges = changes;
  });

  const handlers: Pick<HostHandlers, 'copyStorage' | 'isDriveFull'> = {
    copyStorage({ entries: told, isWhole }) {
      const before = entries;
      entries = new Map(isWhole ? [] : before);
      for (const [key, text] of Object.entries(told)) {
        if (text === null) entries.delete(key);
        else entries.set(key, text);
      }
      const isSame = entries.size === before.size && [...entries].every(([key, text]) => before.get(key) === text);
      if (!isSame) changes += 1;
      void save();
      return { ok: true };
    },
    isDriveFull: () => (blockingFiles.freeSpace(app.profileDir()) ?? ROOM_NEEDED) < ROOM_NEEDED,
  };

  return {
    handlers,
    /** Before the page starts. Throws when there is a copy that cannot be read now. */
    async read() {
      entries = new Map(Object.entries(fieldsOf(parsedJson(await readIfThere(files, file()))) as Snapshot));
    },
    /** Null when there is none. */
    snapshot: () => (entries.size ? snapshot() : null),
  };
}
