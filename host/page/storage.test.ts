import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { type MadeUpOptions, makeUpPlatform } from '../../tests/made-up-platform.ts';
import { createStorageHandOff } from './storage.ts';

/** A start of the hub up to the point where its page may load. */
async function readOldStorage(t: TestContext, options: MadeUpOptions, ending: 'loaded' | 'loadFailed' = 'loaded') {
  const { platform, windows } = makeUpPlatform(t, options);
  const handOff = createStorageHandOff({ platform, mainDiag() {} });
  const hub = platform.windows.open({ title: 'hub', width: 1, height: 1 });
  const reading = handOff.readOldStorage(hub);
  windows[1]?.emit(ending, '');
  await reading;
  return { handOff, platform, hub, windows };
}

test('the old storage is handed over until a served page has taken it and the engine has written it', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const stored = { 'zolvarin-pins-v1': '["steam:70"]', note: '' };
  const { handOff, hub, windows, platform } = await readOldStorage(t, { runScript: async () => stored });
  assert.deepEqual(handOff.handlers.getMigratedStore({ revision: 0 }), stored);

  handOff.handlers.ackMigratedStore({});
  assert.equal(handOff.handlers.getMigratedStore({ revision: 0 }), null, 'a page that loads once more finds it taken');
  t.mock.timers.tick(2000);
  assert.equal(handOff.migrationDone(), false, 'a crash now may still lose what the page took');
  t.mock.timers.tick(3000);
  await handOff.readOldStorage(hub);
  assert.equal(windows.length, 2);
  const nextStart = createStorageHandOff({ platform, mainDiag() {} });
  await nextStart.readOldStorage(hub);
  assert.equal(windows.length, 2);
  assert.deepEqual(nextStart.handlers.getMigratedStore({ revision: 0 }), {});
});

test('an old page whose pictures never arrive is read all the same', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { platform } = makeUpPlatform(t, { runScript: async () => ({ note: 'old' }) });
  const handOff = createStorageHandOff({ platform, mainDiag() {} });
  const reading = handOff.readOldStorage(platform.windows.open({ title: 'hub', width: 1, height: 1 }));
  t.mock.timers.tick(15_000);
  await setImmediate();
  t.mock.timers.tick(5000);
  await reading;
  assert.deepEqual(handOff.handlers.getMigratedStore({ revision: 0 }), { note: 'old' });
});

test('a page on another port loses its storage, so the old one is kept for the next start', async t => {
  const { handOff, hub, windows, platform } = await readOldStorage(t, {});
  handOff.setOrigin('other port');
  assert.deepEqual(handOff.handlers.ackMigratedStore({}), { ok: true });
  assert.equal(handOff.handlers.serverFixedPort({}), false);
  assert.equal(handOff.pageHasUserStorage(), false);

  const reading = createStorageHandOff({ platform, mainDiag() {} }).readOldStorage(hub);
  windows[2]?.emit('loaded', '');
  await reading;
  assert.equal(windows.length, 3);
});

test('neither the hidden page nor one on another port can change the stored media', async t => {
  const { handOff, hub, windows } = await readOldStorage(t, {});
  const [, oldPage] = windows;
  assert.ok(oldPage);
  assert.deepEqual(handOff.answerInstead('pinStoreSync', oldPage), { ok: true, games: 0 });
  assert.equal(handOff.answerInstead('pinStoreSync', hub), undefined);
  assert.equal(handOff.answerInstead('getVersion', oldPage), undefined);
  handOff.setOrigin('other port');
  for (const name of ['artEnsure', 'artPaintError', 'pinStoreSync', 'pinStoreSuspect']) {
    assert.ok(handOff.answerInstead(name, hub) && handOff.answerInstead(name, oldPage), name);
  }
});

test('a page that fails hands over nothing, and the hub goes on', async t => {
  const failing = async () => {
    throw new Error('the page is gone');
  };
  const cases = [
    await readOldStorage(t, { runScript: failing }),
    await readOldStorage(t, { runScript: async () => 'odd' }),
    await readOldStorage(t, {}, 'loadFailed'),
  ];
  for (const { handOff, windows } of cases) {
    assert.equal(handOff.handlers.getMigratedStore({ revision: 0 }), null);
    assert.ok(windows[1]?.isDestroyed());
  }
});
