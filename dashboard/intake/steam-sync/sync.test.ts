/*
 * Runs the import, merge and installed-flag code against a pretend page, host, storage and clock.
 * The host has to stand before the modules are loaded, which is why they come in by dynamic import
 * further down. A test swaps a reply, starts a run, and then reads the status lines, the shelf and
 * the log of host calls. `beforeEach` resets storage, settings, sync times and page, but not the
 * flags private to `auto-import.ts`, so those carry over from one test to the next.
 */
import assert from 'node:assert/strict';
import { beforeEach, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import type { SteamStatus } from '../../../bridge/steam.ts';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { pretend, pretendElement } from '../../core/testing.ts';

type Reply = () => unknown;

const replies = {} as Record<'key' | 'session' | 'installed', Reply>;
const asked: string[] = [];
/**
 * Looks the reply up at call time, so a test can replace it after the modules have taken hold of
 * the host. The call is logged even when the reply rejects.
 */
const answering = (name: keyof typeof replies) => async () => {
  asked.push(name);
  return replies[name]();
};

/** The page's lines of text, by id. */
const lines = new Map<string, ReturnType<typeof pretendElement>>();
/**
 * Creates a line on first request and answers the same one afterwards, so `getElementById` never
 * finds nothing here. After `lines.clear()` the ids start again with fresh elements.
 */
const lineOf = (id: string) => {
  const line = lines.get(id) ?? pretendElement();
  lines.set(id, line);
  return line;
};
const textOf = (id: string) => lineOf(id).textContent;

const window = new EventTarget();
// `addEventListener` is bound because an EventTarget method fails without its target as `this`.
Object.assign(globalThis, {
  desktop: {
    fetchSteamLibrary: answering('key'),
    steamSessionLibrary: answering('session'),
    steamInstalledAppids: answering('installed'),
  },
  addEventListener: window.addEventListener.bind(window),
});
mock.method(console, 'info', () => {});
// The date is built in local time (month 3 is April), and the sync stamp is local as well, so the
// expected text holds in any time zone.
mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: new Date(2026, 3, 5, 10).getTime() });

// The page finds its host when its modules load.
const { announce, on } = await import('../../core/events.ts');
const { customGames, GAMES, restoreGames, syncStore } = await import('../../core/stores/library.ts');
const { settings, takeSettings } = await import('../../core/stores/settings.ts');
const { steamSync } = await import('../../core/stores/steam-sync.ts');
const { steam } = await import('../../steam/api.ts');
const { NO_PAGE, wizard } = await import('../wizard/place.ts');
const { autoImportSteamLibrary, startSteamSyncSchedule } = await import('./auto-import.ts');
const { refreshSteamInstalled } = await import('./installed.ts');
Object.assign(globalThis, { document: { getElementById: lineOf } });

let loggedIn = false;
pretend(steam, { status: () => ({ loggedIn }) as SteamStatus });
/**
 * Counts both events together, so one batch that announced twice would show as 2.
 */
let paints = 0;
const paint = () => paints++;
on('libraryChanged', paint);
on('gameChanged', paint);

/**
 * Three Steam games and one added by hand make a shelf of 4. Game 30 is borrowed and has no hours;
 * only game 10 is flagged as installed.
 */
const STORED = {
  'zolvarin-steam-sync-v1': {
    hours: { 10: '12 hrs', 20: '1 hrs' },
    added: [
      { appid: 10, title: 'Orbit', hours: '' },
      { appid: 20, title: 'Salt Road', hours: '' },
      { appid: 30, title: 'Borrowed', hours: '', steamLocalOnly: true },
    ],
  },
  'zolvarin-custom-games-v1': [{ id: 'a', name: 'By Hand' }],
  'zolvarin-installed-v1': { 10: true },
};

function restart() {
  // Emptied in place, because the modules share these very arrays; `restoreGames` then fills them
  // from storage.
  GAMES.length = 0;
  customGames.length = 0;
  restoreGames();
}

const owning = (...games: [appid: number | string, name: string, minutes?: number][]) => ({
  ok: true,
  games: games.map(([appid, name, playtime_forever = 0]) => ({ appid, name, playtime_forever })),
});
const refusing = (error: string) => () => ({ ok: false, error });
const shelf = () =>
  GAMES.map(game => [game.title, game.hours, game.steamLocalOnly && 'borrowed'].filter(Boolean).join(', ')).sort();
const installed = () => GAMES.filter(game => game.installed).map(game => game.title);
const imports = () => asked.filter(name => name !== 'installed');

beforeEach(async () => {
  // A merge starts an installed look that it does not wait for. This lets such leftovers finish
  // before the state is reset; `setImmediate` is not among the mocked timers.
  await settled();
  useStorage(storageOf(STORED));
  restart();
  Object.assign(settings, takeSettings({ steamKey: ' key ' }));
  Object.assign(steamSync, { steamLastSyncAt: 0, steamInstalledRefreshAt: 0 });
  Object.assign(replies, { key: () => owning([10, 'Orbit']), session: refusing('No.'), installed: refusing('No.') });
  wizard.wizStep = NO_PAGE;
  [loggedIn, paints, asked.length] = [false, 0, 0];
  lines.clear();
});

test('the owned games are merged once, painted once, and are the same after a restart', async () => {
  // Game 10 reports 0 minutes and keeps its 12 hrs; "20" matches as a number and 90 minutes become
  // 1.5 hrs; 30 is now owned and loses its borrowed mark. Game 40 is added once and takes its
  // hours from the second entry, while 50 is unknown and nameless and is skipped.
  replies.key = () =>
    owning([10, 'Orbit', 0], ['20', '', 90], [30, 'Borrowed', 3], [40, 'New'], [40, 'New', 60_000], [50, '', 60]);
  await autoImportSteamLibrary('key');

  const merged = ['Borrowed, 0.1 hrs', 'By Hand', 'New, 1,000 hrs', 'Orbit, 12 hrs', 'Salt Road, 1.5 hrs'];
  assert.deepEqual(shelf(), merged);
  assert.equal(paints, 1);
  assert.match(textOf('steam-status'), /^Imported 6 games from Steam \(1 new to your library\)\. Steam does not pass/);
  assert.equal(textOf('toast'), 'Steam library synced.');
  assert.equal(settings.steamLastSync, '2026-04-05 10:00:00');

  restart();
  assert.deepEqual(shelf(), merged);
  await autoImportSteamLibrary('key');
  assert.deepEqual(shelf(), merged);
  // Still 1 from the first run: merging the same list again changes nothing, so nothing repaints.
  assert.equal(paints, 1);
  assert.match(textOf('steam-status'), /^Imported 6 games from Steam\. /);
});

test('a list that cannot be stored changes nothing, says so, and does not block the next run', async () => {
  useStorage(storageOf(STORED, 0));
  // A deep copy, since the live objects would change along with any faulty merge and compare
  // equal.
  const before = structuredClone({ GAMES, syncStore, stored: contentsOf(localStorage) });
  replies.key = () => owning([10, 'Orbit', 6000], [30, 'Borrowed'], [40, 'New']);
  await autoImportSteamLibrary('key');
  assert.deepEqual({ GAMES, syncStore, stored: contentsOf(localStorage) }, before);
  assert.match(textOf('steam-status'), /did not finish\. Your Steam games and hours could not be saved/);
  assert.deepEqual([textOf('toast'), settings.steamLastSync], ['', '']);

  useStorage(storageOf(STORED));
  await autoImportSteamLibrary('key');
  // The four stored games plus New. The run gets this far only because the failed one released the
  // in-flight flag.
  assert.equal(GAMES.length, 5);
});

/**
 * A null stands for a way that is not set up. `owning` itself serves as a reply: called without
 * games, it answers ok with an empty list.
 */
const ROUTES: Record<string, [key: Reply | null, session: Reply | null, status: RegExp]> = {
  'neither way is set up': [null, null, /^$/],
  'the sign-in stands in for a refused key': [refusing('Bad key.'), () => owning([10, 'Orbit']), /^Imported 1 games /],
  'an empty library is a failure for a key': [
    owning,
    null,
    /finish\. With your API key: Steam returned an empty .*\.$/,
  ],
  'and a success for a sign-in': [null, owning, /^Imported 0 games from Steam\. /],
  'each way names its own failure': [
    () => Promise.reject(new Error('Gone.')),
    refusing(''),
    /finish\. With your API key: Gone\. Through your sign-in: Steam could not load the library\.$/,
  ],
};
for (const [name, [key, session, status]] of Object.entries(ROUTES)) {
  test(name, async () => {
    Object.assign(replies, { key, session });
    settings.steamKey = key ? 'key' : '';
    loggedIn = session !== null;
    await autoImportSteamLibrary('key');
    assert.match(textOf('steam-status'), status);
    // No case adds a game: Orbit is already on the shelf.
    assert.equal(GAMES.length, 4);
  });
}

test('a background run keeps quiet; starts during it become one more run, which speaks', async () => {
  replies.key = refusing('Down.');
  await autoImportSteamLibrary('timer');
  // The failure is not reported, so the line keeps the text from the start of the run.
  assert.equal(textOf('steam-status'), 'Importing your Steam library…');
  replies.key = () => owning([10, 'Orbit']);
  await autoImportSteamLibrary('focus');
  assert.equal(textOf('toast'), '');

  asked.length = 0;
  // The first call takes the in-flight flag before it yields, so the other two only ask for a
  // rerun and are folded into one. That run's reason is 'queued', not a background one, hence the
  // toast.
  await Promise.all((['timer', 'key', 'key'] as const).map(autoImportSteamLibrary));
  assert.deepEqual(imports(), ['key', 'key']);
  assert.equal(textOf('toast'), 'Steam library synced.');
});

test('the wizard shows the result only on the page where the import was started', async () => {
  wizard.wizStep = 5;
  await autoImportSteamLibrary('key');
  assert.match(textOf('wiz-autoimport-status'), /^Imported 1 games/);

  const running = autoImportSteamLibrary('key');
  wizard.wizStep = 6;
  // Drops the starting text written on page 5, so that whatever stands there afterwards must come
  // from the result.
  lines.clear();
  await running;
  assert.equal(textOf('wiz-autoimport-status'), '');
  assert.match(textOf('steam-status'), /^Imported 1 games/);
});

test('installed flags follow Steam’s files; unowned games come in only with a way to the account', async () => {
  const games = [
    { appid: 20, name: 'Salt Road' },
    { appid: 60, name: 'Free Weekend' },
  ];
  await refreshSteamInstalled(true);
  // A refused look leaves the flags alone. By Hand counts as installed and is not touched by
  // Steam's files.
  assert.deepEqual(installed(), ['Orbit', 'By Hand']);

  replies.installed = () => ({ ok: true, appids: [20, 60], games });
  settings.steamKey = '';
  await refreshSteamInstalled(true);
  // The flags move from Orbit to Salt Road, but without a key or sign-in game 60 is not taken in.
  assert.deepEqual(installed(), ['Salt Road', 'By Hand']);

  loggedIn = true;
  await refreshSteamInstalled();
  assert.equal(asked.length, 2, 'too soon for an unforced look');
  mock.timers.tick(20_000);
  // Exactly 20 seconds on, the unforced look is allowed again. It is still waiting when the forced
  // one comes, which `force` does not let through.
  await Promise.all([refreshSteamInstalled(), refreshSteamInstalled(true)]);
  assert.equal(asked.length, 3, 'one look at a time');
  restart();
  assert.deepEqual(installed(), ['Salt Road', 'Free Weekend', 'By Hand']);
  assert.ok(shelf().includes('Free Weekend, borrowed'));
});

test('the schedule syncs after the start, every half hour, and on a return after a quarter', async () => {
  const runsAfter = async (ms: number, isReturn = false) => {
    asked.length = 0;
    mock.timers.tick(ms);
    if (isReturn) announce('userBack');
    await settled();
    return imports().length;
  };
  // Needs the boot flag still unset: an earlier test that imported with 'signin' or 'boot' would
  // cancel the run expected at 4000 ms.
  startSteamSyncSchedule();
  assert.equal(await runsAfter(3999), 0);
  assert.equal(await runsAfter(1), 1);
  // After a restart only the saved text tells when that was.
  steamSync.steamLastSyncAt = 0;
  assert.equal(await runsAfter(10 * 60_000, true), 0);
  // 16 minutes after the boot sync, past the limit of 15; the return before it came after 10.
  assert.equal(await runsAfter(6 * 60_000, true), 1);
  // 4 seconds, 16 minutes and 14 minutes add up to just over the half hour, so this run is the
  // timer's.
  assert.equal(await runsAfter(14 * 60_000), 1);
});
