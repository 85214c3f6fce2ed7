// Keeps a copy of page storage. On a full drive the engine forgets changes without a word, and after some it throws
// the whole storage away, as it does when it finds a file of it damaged. The next page takes everything back from here.
import type { HostHandlers } from '../../bridge/desktop.ts';
import { STORAGE_REVISION } from '../../bridge/host.ts';
import { attempt } from '../../common/attempt.ts';
import { fieldsOf, parsedJson } from '../../common/records.ts';
import { messageOf } from '../../common/words.ts';
import { readIfThere } from '../../platform/held-file.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { replaceContent, replaceText } from '../../platform/replace-file.ts';

/** Between two writes. What changes meanwhile waits for the next one, or for the end of the hub. */
const PAUSE_MS = 60_000;
/** A download can fill this much within the pause, and then nothing can be written any more: no change waits so long. */
const ROOM_TO_WAIT = 10 * 2 ** 30;
/** A slider changes the settings many times a second. */
const SHORTEST_PAUSE_MS = 1000;
/** With less than this, the engine's next write may be the one that fails. */
const ROOM_NEEDED = 32 * 2 ** 20;

export type Snapshot = Record<string, string>;

export function createStorageCopy({ app, files, blockingFiles }: Platform) {
  const file = () => joinPath(app.profileDir(), 'page-storage.json');
  let entries = new Map<string, string>();
  /** Whether the page has told us all that it stores: nothing is written before. */
  let isComplete = false;
  let wasDriveFull = false;
  let changes = 0;
  let savedChanges = 0;
  let isBusy = false;
  let pause: ReturnType<typeof setTimeout> | undefined;

  const freeSpace = () => blockingFiles.freeSpace(app.profileDir()) ?? Number.POSITIVE_INFINITY;

  const revision = () => Number(entries.get(STORAGE_REVISION) ?? 0);

  /** What the engine could not write it never writes again: after a full drive, the next start goes by the copy. */
  const content = () =>
    JSON.stringify({
      ...Object.fromEntries(entries),
      ...(wasDriveFull && { [STORAGE_REVISION]: String(revision() + 1) }),
    });

  const isSaved = () => !isComplete || changes === savedChanges;

  function saveAtOnce() {
    // A write that is under way holds less than this one, and would end after it.
    attempt(() => blockingFiles.remove(`${file()}.tmp`));
    attempt(() => {
      replaceText(blockingFiles, file(), content(), `${file()}.last.tmp`);
      savedChanges = changes;
    });
  }

  async function save() {
    if (isBusy || isSaved() || (pause && freeSpace() > ROOM_TO_WAIT)) return;
    clearTimeout(pause);
    pause = setTimeout(() => {
      pause = undefined;
      void save();
    }, PAUSE_MS).unref();
    isBusy = true;
    const upTo = changes;
    try {
      await replaceContent(files, file(), content());
      // The end of the hub has saved more meanwhile, and this came over it.
      if (savedChanges > upTo) saveAtOnce();
      else savedChanges = upTo;
    } catch (error) {
      console.warn(`[brisvalegamehub] the copy of page storage could not be written: ${messageOf(error)}`);
    }
    setTimeout(() => {
      isBusy = false;
      // A pause that ended meanwhile calls nobody again.
      if (changes > upTo || !pause) void save();
    }, SHORTEST_PAUSE_MS).unref();
  }

  function noteChange() {
    changes += 1;
    void save();
  }

  app.on('beforeQuit', () => {
    if (!isSaved()) saveAtOnce();
  });

  const handlers: Pick<HostHandlers, 'copyStorage' | 'isDriveFull'> = {
    copyStorage({ entries: told, isWhole }) {
      const before = entries;
      entries = new Map(isWhole ? [] : before);
      for (const [key, text] of Object.entries(told)) {
        if (text === null) entries.delete(key);
        else entries.set(key, text);
      }
      isComplete ||= isWhole;
      const isSame = entries.size === before.size && [...entries].every(([key, text]) => before.get(key) === text);
      if (isSame) void save();
      else noteChange();
      return { ok: true };
    },
    isDriveFull() {
      const isFull = freeSpace() < ROOM_NEEDED;
      if (isFull && !wasDriveFull) {
        wasDriveFull = true;
        noteChange();
      }
      return isFull;
    },
  };

  return {
    handlers,
    /** Before the page starts. Throws when there is a copy that cannot be read now. */
    async read() {
      entries = new Map(Object.entries(fieldsOf(parsedJson(await readIfThere(files, file()))) as Snapshot));
    },
    newerThan: (other: number): Snapshot | null => (revision() > other ? Object.fromEntries(entries) : null),
  };
}
