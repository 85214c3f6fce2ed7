/*
 * Checks how importOldStorage and renameOldKeys settle what a page storage holds at a start. Each
 * test builds a storage with storageOf, hands it over with a fake host whose snapshot is fixed,
 * and compares the result through contentsOf, which gives JSON texts back as values. A snapshot
 * that carries STORAGE_REVISION is treated as the hub's own copy; one without it is what an older
 * version stored.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { STORAGE_REVISION } from '../../../bridge/host.ts';
import { contentsOf, storageOf } from '../../../tests/storage.ts';
import { STORAGE_IS_WHOLE } from './copy.ts';
import { importOldStorage, renameOldKeys } from './migration.ts';

/** What a storage holds besides, after so many changes. */
const whole = (revision: number) => ({ [STORAGE_REVISION]: revision, [STORAGE_IS_WHOLE]: 1 });
/** Once it has taken over what there was. */
const used = whole(1);

/**
 * The snapshot comes back whatever revision the import passes in, so a test alone decides what the
 * host offers. Null plays a host that has nothing to give or could not read it.
 */
const hostWith = (snapshot: Record<string, string> | null) => {
  const host = {
    acknowledged: 0,
    getMigratedStore: () => snapshot,
    ackMigratedStore: async () => {
      host.acknowledged += 1;
      return { ok: true as const };
    },
  };
  return host;
};

test('the old storage comes over whole, but never over what the user already has', () => {
  const old = { 'game-dashboard-pins-v1': '["570"]', 'zolvarin-setup-done-v1': '1' };

  const empty = storageOf({});
  const host = hostWith(old);
  importOldStorage(empty, 'http:', host);
  assert.deepEqual(contentsOf(empty), { 'game-dashboard-pins-v1': ['570'], 'zolvarin-setup-done-v1': 1, ...used });
  assert.equal(host.acknowledged, 1);

  // Pins are no library, but the storage is not empty and the old one holds no games either, so
  // nothing is taken. It is still marked and acknowledged, which ends the hand-off.
  const filled = storageOf({ 'zolvarin-pins-v1': ['10'] });
  importOldStorage(filled, 'https:', host);
  assert.deepEqual(contentsOf(filled), { 'zolvarin-pins-v1': ['10'], ...used });
  assert.equal(host.acknowledged, 2);
});

test('a library that could not be read at the first start comes over at a later one, while there is none yet', () => {
  const stores = {
    'custom-games-v1': [{ id: 'a', name: 'Lantern' }],
    'apps-v1': [{ title: 'Player' }],
    'steam-sync-v1': { hours: {}, added: [{ title: 'Orbit', appid: 570 }] },
  };
  // The empty app list and the sync without `added` do not count as a library, so old games may
  // still replace them.
  const since = { 'zolvarin-settings-v1': { uiVolume: 1 }, 'zolvarin-apps-v1': [], 'zolvarin-steam-sync-v1': {} };
  for (const [name, games] of Object.entries(stores)) {
    for (const prefix of ['game-dashboard-', 'zolvarin-']) {
      const old = { [prefix + name]: JSON.stringify(games), [`${prefix}settings-v1`]: '{"uiVolume":0.2}' };
      const storage = storageOf(since);
      // This start gets no snapshot and finds no library, so it returns before marking. Were the
      // storage marked here, revisionOf would no longer give 0 and the second import would take
      // nothing.
      importOldStorage(storage, 'http:', hostWith(null));
      const host = hostWith(old);
      importOldStorage(storage, 'http:', host);
      renameOldKeys(storage);
      assert.deepEqual(contentsOf(storage)[`zolvarin-${name}`], games, prefix);
      // Under the old prefix this needs takeOldStorage to drop the current settings first;
      // otherwise renameOldKeys would keep uiVolume 1.
      assert.deepEqual(contentsOf(storage)['zolvarin-settings-v1'], { uiVolume: 0.2 });
      assert.equal(host.acknowledged, 1);

      const filled = storageOf({ [prefix + name]: games, 'zolvarin-pins-v1': ['570'] });
      importOldStorage(filled, 'http:', hostWith({ ...old, 'zolvarin-pins-v1': '[]' }));
      assert.deepEqual(contentsOf(filled)['zolvarin-pins-v1'], ['570']);
    }
  }
  const alone = storageOf(since);
  importOldStorage(alone, 'http:', hostWith({ 'zolvarin-settings-v1': '{"uiVolume":0.2}' }));
  assert.deepEqual(contentsOf(alone), { ...since, ...used }, 'without a library, the settings chosen since then stand');
});

test('a page from disk leaves the hand-off alone, and one without a snapshot asks again until it has games', () => {
  const host = hostWith({ any: 'text' });
  const storage = storageOf({});
  importOldStorage(storage, 'file:', host);
  assert.equal(storage.length + host.acknowledged, 0);

  const unread = hostWith(null);
  importOldStorage(storage, 'http:', unread);
  assert.deepEqual([storage.length, unread.acknowledged], [0, 0]);
  // With an app in place there is nothing left to wait for, so even a null snapshot is
  // acknowledged.
  importOldStorage(storageOf({ 'zolvarin-apps-v1': [{ title: 'Player' }] }), 'http:', unread);
  assert.equal(unread.acknowledged, 1);
  importOldStorage(storage, 'http:', undefined);
});

test('an entry too large for the storage does not hold back the others', () => {
  const storage = storageOf({}, 100);
  importOldStorage(storage, 'http:', hostWith({ pictures: 'x'.repeat(500), pins: '["570"]' }));
  assert.deepEqual(contentsOf(storage), { pins: ['570'], ...used });
});

test('a storage that has missed changes holds what its copy does, and nothing else', () => {
  const copy = { 'zolvarin-pins-v1': '["570"]', [STORAGE_REVISION]: '7' };
  // An empty storage, an unmarked one and one at 6 of 7 all lose to the copy; takeCopy clears
  // first, so `news` goes too.
  for (const found of [{}, { 'zolvarin-custom-games-v1': [{ id: 'b' }], news: 'new' }, whole(6)]) {
    const storage = storageOf(found);
    importOldStorage(storage, 'http:', hostWith(copy));
    assert.deepEqual(contentsOf(storage), { 'zolvarin-pins-v1': ['570'], ...whole(7) });
  }
});

test('a storage of a version that marked none as whole stands only against a copy that lags behind', () => {
  const copy = { 'zolvarin-pins-v1': '["570"]', [STORAGE_REVISION]: '7' };
  // The found storage has no whole mark. At 9 against 7 it stands and keeps 9; a tie at 7 goes to
  // the copy, and so does 9 once the copy itself is marked whole.
  const cases: [found: number, copy: Record<string, string>, pins: string[], revision: number][] = [
    [9, copy, ['620'], 9],
    [7, copy, ['570'], 7],
    [6, copy, ['570'], 7],
    [9, { ...copy, [STORAGE_IS_WHOLE]: '1' }, ['570'], 7],
  ];
  for (const [found, left, pins, revision] of cases) {
    const storage = storageOf({ 'zolvarin-pins-v1': ['620'], [STORAGE_REVISION]: found });
    importOldStorage(storage, 'http:', hostWith(left));
    assert.deepEqual(contentsOf(storage), { 'zolvarin-pins-v1': pins, ...whole(revision) }, `${found}`);
  }
});

test('a library that the user has emptied stays empty, whatever an older version has stored', () => {
  // Revision 7 shows that the hub has used this storage, so a snapshot without a revision is
  // acknowledged but not taken.
  const emptied = { 'zolvarin-custom-games-v1': [], ...whole(7) };
  const storage = storageOf(emptied);
  importOldStorage(storage, 'http:', hostWith({ 'zolvarin-custom-games-v1': '[{"id":"a"}]' }));
  assert.deepEqual(contentsOf(storage), emptied);
});

test('a lost storage whose copy cannot be read now is not taken for a new one', () => {
  const storage = storageOf({});
  importOldStorage(storage, 'http:', hostWith(null));
  assert.equal(storage.getItem(STORAGE_REVISION), null);
});

test('old key names move once, and the current value wins', () => {
  const storage = storageOf({
    'game-dashboard-pins-v1': '["570"]',
    'game-dashboard-friend-pins-v1': '',
    'game-dashboard-clock-24h-v1': '1',
    'zolvarin-clock-24h-v1': '0',
    'game-dashboard-unknown': 'stays',
  });
  renameOldKeys(storage);
  const moved = {
    'zolvarin-pins-v1': ['570'],
    'zolvarin-friend-pins-v1': '',
    'zolvarin-clock-24h-v1': 0,
    'game-dashboard-unknown': 'stays',
  };
  assert.deepEqual(contentsOf(storage), moved);
  renameOldKeys(storage);
  assert.deepEqual(contentsOf(storage), moved);
});

test('a value that does not fit twice moves all the same, and a refused one stays', () => {
  const large = 'x'.repeat(80);
  // Two copies of the value alone need 160 characters, over the 120 given, so the old entry must
  // go before the new one is written.
  const full = storageOf({ 'game-dashboard-custom-games-v1': large }, 120);
  renameOldKeys(full);
  assert.deepEqual(contentsOf(full), { 'zolvarin-custom-games-v1': large });

  const refusing = storageOf({ 'game-dashboard-custom-games-v1': large });
  const { setItem } = refusing;
  refusing.setItem = (key, text) => {
    // Only new names are refused, so copyOrMove can put the old entry back after its second try
    // fails.
    if (key.startsWith('zolvarin-')) throw new Error('refused');
    setItem(key, text);
  };
  renameOldKeys(refusing);
  assert.deepEqual(contentsOf(refusing), { 'game-dashboard-custom-games-v1': large });
});
