// Page storage and the host's copy of it together, on an engine that forgets.
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import type { Desktop } from '../bridge/desktop.ts';
import { createStorageHandOff } from '../host/page/storage.ts';
import { makeUpPlatform } from './made-up-platform.ts';
import { noSpace, storageOf, useStorage, writeAtOnce } from './storage.ts';

// The page knows its host from the first moment, so the host must be there before any page code loads.
const desktop: Partial<Desktop> = {};
Object.assign(globalThis, { desktop });

const { isDriveFull } = await import('../dashboard/core/stores/copy.ts');
const { importOldStorage } = await import('../dashboard/core/stores/migration.ts');
const { copyStorage, readText, writeText } = await import('../dashboard/core/stores/storage.ts');

/** Goes on from test to test, as the page's code does. */
let now = 0;

/** Writes a second after a change. What finds no room then is never written again. */
function engineOn(disk: Map<string, string>, room: () => number) {
  const storage = storageOf(Object.fromEntries(disk));
  const unwritten = new Map<string, string | null>();
  const { setItem, removeItem, clear } = storage;
  Object.assign(storage, {
    setItem(key: string, text: string) {
      setItem(key, text);
      unwritten.set(key, text);
    },
    removeItem(key: string) {
      removeItem(key);
      unwritten.set(key, null);
    },
    clear() {
      for (const key of disk.keys()) unwritten.set(key, null);
      clear();
    },
  });
  function write() {
    for (const [key, text] of room() ? unwritten : []) {
      if (text === null) disk.delete(key);
      else disk.set(key, text);
    }
    unwritten.clear();
  }
  return { storage, write };
}

function hubOf(t: TestContext) {
  const { platform } = makeUpPlatform(t);
  const { blockingFiles } = platform;
  const { write } = blockingFiles;
  let room = 2 ** 40;
  blockingFiles.freeSpace = () => room;
  blockingFiles.write = (path, data) => {
    if (!room) noSpace();
    write(path, data);
  };
  writeAtOnce(platform);
  t.mock.method(performance, 'now', () => now);
  t.mock.method(console, 'info', () => {});

  function leave(bytes: number) {
    room = bytes;
  }

  const disk = new Map<string, string>();
  let engine = engineOn(disk, () => room);
  const last = { games: '', pins: '' };
  let count = 0;
  function change(key: keyof typeof last) {
    count += 1;
    last[key] = String(count);
    assert.ok(writeText(key, last[key]));
  }
  async function pass(seconds: number) {
    await setImmediate();
    for (let second = 0; second < seconds; second++) {
      now += 1000;
      t.mock.timers.tick(1000);
      await setImmediate();
      engine.write();
    }
  }

  const steps = {
    /** Whatever ran before has ended without a word. */
    async start() {
      t.mock.timers.reset();
      t.mock.timers.enable({ apis: ['setTimeout'] });
      const { handlers, readOldStorage } = createStorageHandOff({ platform, mainDiag() {} });
      handlers.ackMigratedStore({});
      await readOldStorage(platform.windows.open({ title: 'hub', width: 1, height: 1 }));
      Object.assign(desktop, {
        getMigratedStore: revision => handlers.getMigratedStore({ revision }),
        ackMigratedStore: async () => ({ ok: true }),
        isDriveFull: () => handlers.isDriveFull({}),
        copyStorage: async (entries, isWhole = false) => handlers.copyStorage({ entries, isWhole }),
      } satisfies Partial<Desktop>);
      engine = engineOn(disk, () => room);
      useStorage(engine.storage);
      importOldStorage(engine.storage, 'http:', desktop);
      now += 1000;
      isDriveFull();
      copyStorage();
    },
    /** As the engine does with a damaged file, or after some writes that have failed. */
    'lose all': () => disk.clear(),
    'no room': () => leave(0),
    /** Less than a download may take within a minute. */
    'room for now': () => leave(2 ** 30),
    room: () => leave(2 ** 40),
    'add games': () => change('games'),
    pin: () => change('pins'),
    second: () => pass(1),
    minute: () => pass(60),
  };
  return { steps, last };
}

/** What happens to a hub with games and a pin, in this order. Afterwards it still has the newest of both. */
const ORDERS = {
  'what came back found no room, and later changes did':
    'lose all, no room, start, second, room, second, pin, second, start',
  'the engine threw all away while the hub ran': 'lose all, pin, minute, start',
  'the drive was full for a moment after a change':
    'room for now, add games, no room, second, room, pin, second, start',
  'the copy is older than a storage that goes on from it':
    'no room, start, second, room, minute, start, minute, pin, second, add games, second, start',
};

for (const [name, order] of Object.entries(ORDERS)) {
  test(`nothing is lost where ${name}`, async t => {
    const { steps, last } = hubOf(t);
    for (const step of `start, add games, pin, minute, ${order}`.split(', ')) await steps[step as keyof typeof steps]();
    assert.deepEqual({ games: readText('games'), pins: readText('pins') }, last);
  });
}
