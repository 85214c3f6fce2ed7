// Hands the served page what an empty storage of its own should hold: the copy of a storage that was lost, or else what
// early versions stored. They loaded the dashboard from disk, and the user's data stayed in the storage of that origin.
// Until the served page has taken it over once, each start reads it through a hidden window.
import type { HostHandlers } from '../../bridge/desktop.ts';
import type { TakenPort } from '../../bridge/host.ts';
import { attempt } from '../../common/attempt.ts';
import { diagReason } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { ShellWindow } from '../../platform/platform.ts';
import type { HostParts } from '../parts.ts';
import { createStorageCopy, type Snapshot } from './copy.ts';
import { DASHBOARD_FILE } from './server.ts';

const DUMP_LIMIT_MS = 20_000;
/** The page counts as loaded only with its pictures, which a silent network holds back for a minute. */
const READ_ANYWAY_MS = 15_000;
/** The engine writes page storage to the disk a second or two after a change. */
const STORAGE_WRITTEN_MS = 5000;

const READ_STORAGE = `(() => {
  const stored = {};
  try {
    for (let i = 0; i < localStorage.length; i++) {
      const key = localStorage.key(i);
      stored[key] = localStorage.getItem(key);
    }
  } catch { return null; }
  return stored;
})()`;

/** A page without the user's storage knows another library, or none: its lists must not touch the media kept now. */
const OLD_PAGE_ANSWERS: Record<string, unknown> = {
  artEnsure: { ok: true },
  artPaintError: { ok: true },
  artWarm: { ok: true, warmed: 0 },
  artReferenced: { ok: true, kept: 0 },
  copyStorage: { ok: true },
  fetchTrailer: { ok: false, error: 'Steam trailer lookup not settled.', settled: false },
  trailerEnsure: { ok: true },
  pinStoreSync: { ok: true, games: 0 },
  pinStoreSuspect: { ok: true },
};

/** Where the dashboard was loaded from. Each origin has a storage of its own. */
type PageOrigin = 'usual port' | 'other port' | 'disk';

export type StorageHandOff = ReturnType<typeof createStorageHandOff>;

export function createStorageHandOff({ platform, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) {
  const { app, blockingFiles, windows } = platform;
  const copy = createStorageCopy({ platform, mainDiag });
  const marker = () => joinPath(app.profileDir(), 'localstorage-migrated-v023.txt');
  let migratedStore: Snapshot | null = null;
  let origin: PageOrigin = 'usual port';
  let takenPort: TakenPort | null = null;
  const oldPages = new WeakSet<ShellWindow>();

  function migrationDone() {
    try {
      return blockingFiles.exists(marker());
    } catch {
      return false;
    }
  }

  function markMigrationDone() {
    // Without the marker the next start reads the old storage once more.
    attempt(() => {
      blockingFiles.makeDir(app.profileDir());
      blockingFiles.write(marker(), `${new Date().toISOString()}\n`);
    });
  }

  /** Marked at once, a crash in the next second would leave an empty storage that is never filled again. */
  function markOnceStored() {
    if (!Object.keys(migratedStore ?? {}).length) return markMigrationDone();
    const timer = setTimeout(markMigrationDone, STORAGE_WRITTEN_MS).unref();
    // A quit writes the storage out.
    app.on('beforeQuit', () => {
      clearTimeout(timer);
      if (!migrationDone()) markMigrationDone();
    });
  }

  /** Runs the whole dashboard from disk, unseen; null when that fails, takes too long or the hub is closed. */
  async function dumpFileOriginStore(mainWindow: ShellWindow): Promise<Snapshot | null> {
    const page = windows.open({ title: 'Zolvarin', width: 800, height: 600, show: false, pageApi: 'desktop' });
    oldPages.add(page);
    const found = await new Promise<unknown>(resolve => {
      const giveUp = () => resolve(null);
      const read = () => page.isDestroyed() || page.runScript(READ_STORAGE).then(resolve, giveUp);
      setTimeout(read, READ_ANYWAY_MS).unref();
      setTimeout(giveUp, DUMP_LIMIT_MS).unref();
      mainWindow.on('closed', giveUp);
      page.on('loadFailed', giveUp);
      page.on('crashed', giveUp);
      page.on('loaded', read);
      page.loadFile(DASHBOARD_FILE).catch(giveUp);
    });
    if (!page.isDestroyed()) page.destroy();
    return found && typeof found === 'object' ? (found as Snapshot) : null;
  }

  const handlers: Pick<HostHandlers, 'getMigratedStore' | 'ackMigratedStore' | 'serverFixedPort' | 'takenPort'> &
    typeof copy.handlers = {
    ...copy.handlers,
    /** Null when the next start must ask again: what there may be could not be read, or would come to another port. */
    getMigratedStore({ revision }) {
      if (origin !== 'usual port') return null;
      return copy.newerThan(revision) ?? (revision ? {} : migratedStore);
    },
    serverFixedPort: () => origin !== 'other port',
    takenPort: () => takenPort,
    ackMigratedStore() {
      // On another port the page has taken the data into a storage that the next start does not open.
      if (origin === 'usual port' && !migrationDone()) markOnceStored();
      // A page that loads once more must not take over again what the user has changed since.
      migratedStore = null;
      return { ok: true };
    },
  };

  return {
    handlers,
    async readOldStorage(mainWindow: ShellWindow) {
      migratedStore = migrationDone() ? {} : await dumpFileOriginStore(mainWindow).catch(() => null);
      const entries = Object.keys(migratedStore ?? {}).length;
      if (entries) console.log(`[brisvalegamehub] ${entries} entries taken from the previous file origin`);
      await copy.read().catch(error => {
        mainDiag('app', `the copy of page storage could not be read: ${diagReason(error)}`);
        migratedStore = null;
      });
    },
    /** Whether a served page has ever run on this profile. */
    migrationDone,
    setOrigin(loadedFrom: PageOrigin, taken: TakenPort | null = null) {
      origin = loadedFrom;
      takenPort = taken;
    },
    pageHasUserStorage: () => origin === 'usual port',
    /** The answer to a call that must do nothing because it comes from the hidden page, or from another port. */
    answerInstead: (name: string, from: ShellWindow) =>
      oldPages.has(from) || origin === 'other port' ? OLD_PAGE_ANSWERS[name] : undefined,
  };
}
