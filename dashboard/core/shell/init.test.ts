import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { pretend, pretendElement } from '../testing.ts';

// The page knows its host from the first moment, so the host must be there before any page code loads.
const paths = { Discord: 'C:\\Discord\\Update.exe', Chrome: 'C:\\Chrome\\chrome.exe' };
const host = {
  checkForUpdate: async () => ({ available: true, version: '1.2.3' }),
  detectAppPaths: async () => ({ ok: true, paths, args: { Discord: '--processStart Discord.exe' } }),
  fetchSteamLibrary: async () => ({ ok: calls.push('hours asked') > 0, games: [] }),
  serverFixedPort: () => true,
  takenPort: () => ({ port: 48231, byHub: false }),
  isDriveFull: () => false,
};
const notice = pretendElement();
Object.assign(globalThis, {
  desktop: host,
  document: { getElementById: () => notice },
  addEventListener() {},
});

const { art } = await import('../../art/api.ts');
const { home } = await import('../../home/api.ts');
const { intake } = await import('../../intake/api.ts');
const { library } = await import('../../library/api.ts');
const { settingsPanel } = await import('../../settings/api.ts');
const { announce } = await import('../events.ts');
const { initPage, SETUP_WIZ_KEY } = await import('./init.ts');
const { APPS } = await import('../stores/library.ts');
const { settings } = await import('../stores/settings.ts');

const { findAppPaths } = await import('../../home/apps/paths.ts');
const { syncPlaytimeIfStale } = await import('../../library/playtime.ts');
const { pollForUpdates } = await import('../../settings/updates/poll.ts');
pretend(home, { findAppPaths });
pretend(settingsPanel, { pollForUpdates });

const calls: string[] = [];
const note = (name: string) => () => void calls.push(name);
const times = (name: string) => calls.filter(call => call === name).length;

/** Runs the block and lets `ms` pass. */
function start(entries: Record<string, unknown>, ms: number) {
  const storage = storageOf(entries);
  useStorage(storage);
  calls.length = 0;
  mock.timers.reset();
  mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: 1e12 });
  initPage();
  mock.timers.tick(ms);
  return storage;
}

test('the first-run wizard opens for an empty library only', () => {
  pretend(intake, { openWizard: note('wizard') });
  start({}, 599);
  assert.equal(times('wizard'), 0);
  mock.timers.tick(1);
  assert.equal(times('wizard'), 1);

  start({ [SETUP_WIZ_KEY]: '1' }, 5000);
  assert.equal(times('wizard'), 0);

  settings.steamKey = 'key';
  start({}, 5000);
  assert.equal(times('wizard'), 0);
  settings.steamKey = '';
});

test('background work comes in its order, and a failing feature stops none of it', () => {
  pretend(home, {
    buildApps: () => {
      throw new Error('no row');
    },
    centerStrip: note('center'),
  });
  pretend(intake, { refreshSteamInstalled: note('installed') });
  pretend(library, { renderLibrary: note('library'), syncPlaytimeFromSteam: async () => note('playtime')() ?? true });
  pretend(art, { artSyncGames: note('art'), resolveSteamArt: note('steam art'), repairMissingArt: note('repair') });
  start({ [SETUP_WIZ_KEY]: '1' }, 13_000);
  assert.deepEqual(calls, ['art', 'library', 'center', 'installed', 'playtime', 'steam art', 'repair']);
});

test('returning to the window syncs the hours at most every five minutes', async () => {
  pretend(library, { syncPlaytimeIfStale });
  settings.steamKey = 'key';
  start({}, 0);
  for (const [minutesAway, syncs] of [
    [0, 1],
    [4, 1],
    [1, 2],
  ] as const) {
    mock.timers.setTime(Date.now() + minutesAway * 60_000);
    announce('userBack');
    await new Promise(setImmediate);
    assert.equal(times('hours asked'), syncs);
  }
  settings.steamKey = '';
});

test('apps learn where they are, but one that opens a link keeps it', async () => {
  APPS.push(
    { title: 'Discord' },
    { title: 'Chrome', url: 'https://mail.example' },
    { title: 'Discord', exe: 'D:\\d.exe' },
  );
  const storage = start({}, 0);
  await new Promise(setImmediate);
  const expected = [
    { title: 'Discord', exe: paths.Discord, args: '--processStart Discord.exe' },
    { title: 'Chrome', url: 'https://mail.example' },
    { title: 'Discord', exe: 'D:\\d.exe' },
  ];
  assert.deepEqual(APPS, expected);
  assert.deepEqual(contentsOf(storage)['zolvarin-apps-v1'], expected);
});

test('a full drive is told until there is room again', t => {
  const time = t.mock.method(performance, 'now', () => 1e9);
  const isShown = () => notice.classList.contains('show');
  host.isDriveFull = () => true;
  start({}, 60_000);
  assert.match(notice.textContent ?? '', /drive .* is full/);
  assert.ok(isShown());
  host.isDriveFull = () => false;
  time.mock.mockImplementation(() => 2e9);
  mock.timers.tick(5000);
  assert.equal(isShown(), false);
});

test('an update and a random port are told', async () => {
  const told: string[] = [];
  pretend(settingsPanel, {
    markUpdateAvailable: version => void told.push(version),
    showUpdateStatus: text => void told.push(text),
  });
  host.serverFixedPort = () => false;
  start({}, 5000);
  await new Promise(setImmediate);
  assert.equal(notice.textContent, told[0]);
  assert.equal(times('wizard'), 0, 'the empty library is not a first run');
  assert.match(told[0] ?? '', /port 48231 of this PC is taken.*restart the PC/);
  assert.deepEqual(told.slice(1), ['1.2.3']);
});
