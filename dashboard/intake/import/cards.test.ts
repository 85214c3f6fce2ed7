/*
 * Drives the import, launcher and key cards in a browser page and compares what the user sees with
 * what is stored. A test opens its own page, usually with the made-up desktop host and LIBRARY as
 * its start, then presses buttons and reads status lines, rows and storage. The host keeps two
 * objects on the page's global scope: `answers`, which a test changes to steer the next call, and
 * `sent`, which holds the last request under each name. Steps within a test build on each other,
 * since an import takes its rows from the scan before it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage, type PageOptions } from '../../../tests/page.ts';
import { stored, textOf, typedIn } from '../../library/testing.ts';

/** A PC with three games, three programs and three launchers. A test changes an answer through `answers`. */
const host = () => {
  // The extra fields are spread last and so override the defaults; that is how itch becomes not
  // installed.
  const launcher = (id: string, more: object) => ({ id, name: id, installed: true, exe: '', brand: '#0af', ...more });
  // Typed as unknown so that a test can put in a refusal, null or an Error.
  const answers: Record<string, unknown> = {
    scanGames: {
      ok: true,
      games: [
        { name: 'Salt <b>Road</b>', launcher: 'epic', exe: 'D:\\salt.exe', source: 'epic-manifest', epicAppName: 'sr' },
        { name: 'Orbit', launcher: 'steam', appid: 10 },
        { name: 'Kite', launcher: 'steam', appid: 20 },
      ],
      sources: { steam: 2, epic: 1 },
      errors: [],
    },
    steamMatch: { ok: true, appid: 77 },
    scanApps: {
      ok: true,
      apps: [
        { name: 'Browser', exe: 'C:\\BROWSER.exe', installDir: 'C:' },
        { name: 'mail', exe: 'C:\\browser.exe', installDir: 'C:', args: '--app=mail' },
        { name: 'Quill-Pro', exe: 'C:\\quill.exe', installDir: 'C:' },
      ],
    },
    getFileIcon: { ok: true, icon: 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7' },
    detectLaunchers: {
      ok: true,
      launchers: [
        launcher('steam', { exe: 'C:\\steam.exe', protocol: 'steam://' }),
        launcher('xbox', { aumid: 'Box!App' }),
        launcher('itch', { installed: false }),
      ],
    },
    launchLauncher: { ok: false, error: 'It is gone.' },
  };
  const sent: Record<string, unknown> = {};
  // On the global object, because the tests reach both by name from code that runs in the page.
  Object.assign(globalThis, { answers, sent });
  // The answer is looked up at the time of the call, so a change made after the page has opened
  // takes effect.
  const answering = (name: string) => async (request: unknown) => {
    // A later request under the same name replaces the earlier one.
    sent[name] = request;
    // An Error stands for a call that breaks, as opposed to one that answers with ok: false.
    if (answers[name] instanceof Error) throw answers[name];
    // A copy, so that page code which alters its answer cannot change what the next call gets.
    return structuredClone(answers[name]);
  };
  // The functions are made from the names present now; a test can change an answer later, but not
  // add a new call.
  return Object.fromEntries(Object.keys(answers).map(name => [name, answering(name)]));
};

/**
 * Orbit is in the scan's answer and Gone is not, though it is flagged as installed. The two apps
 * cover two ways of matching: by program path in another letter case, and by a name that differs
 * in its punctuation.
 */
const LIBRARY = {
  'zolvarin-steam-sync-v1': {
    added: [
      { appid: 10, title: 'Orbit' },
      { appid: 30, title: 'Gone' },
    ],
  },
  'zolvarin-installed-v1': { 30: true },
  'zolvarin-apps-v1': [{ title: 'My Browser', exe: 'C:\\browser.exe' }, { title: 'quill pro' }],
};

/**
 * Clicks from inside the page, so the button need not be in view or uncovered as it must be for
 * page.click.
 */
const press = (page: Page, selector: string) => page.$eval(selector, button => (button as HTMLElement).click());

/**
 * A given options object replaces the default as a whole: an empty one means no desktop host. Its
 * own storage likewise takes the place of LIBRARY.
 */
async function openTab(tab: string, options: PageOptions = { desktop: host }) {
  const { page } = await openPage({ reducedMotion: true, width: 1280, height: 720, storage: LIBRARY, ...options });
  await press(page, '#btn-settings');
  await press(page, `[data-set-tab="${tab}"]`);
  return page;
}

/** Presses a card's button and waits for the work that it starts. */
async function run(page: Page, card: string, button: 'scan' | 'add') {
  // The wait is for the scan button even after a press on the add button, so the status is read
  // once the card can scan again.
  await press(page, `#btn-${card}-${button}`);
  await page.waitForSelector(`#btn-${card}-scan:enabled`);
  return textOf(page, `#${card}-status`);
}

/**
 * A checkbox gives its state and any other part its text. The ?? keeps a false, so an unticked row
 * still begins with "false".
 */
const rowsOf = (page: Page, card: string) =>
  page.$$eval(`#${card}-results .imp-row`, rows =>
    rows.map(row => [...row.children].map(part => (part as HTMLInputElement).checked ?? part.textContent).join(' | ')),
  );

test('found games are ticked, imported once, and settle what is installed', async () => {
  const page = await openTab('import');
  assert.equal(await run(page, 'import', 'scan'), '');
  // The tags in the title must come out as text; read as markup they would vanish from
  // textContent.
  assert.deepEqual(await rowsOf(page, 'import'), [
    'true | Steam | Kite',
    'Steam | Orbit | already in library',
    'true | Epic Games | Salt <b>Road</b>',
  ]);
  // Orbit gains its flag and Gone loses it. Kite was found too, but is not in the library yet and
  // gets none.
  assert.deepEqual(await stored(page, 'installed'), { 10: true, 30: false });
  // The counts are a Diagnostics line: the switch reveals what the finished scan wrote, without
  // another scan.
  await press(page, '#set-diagnostics-toggle');
  assert.match(
    await textOf(page, '#import-status'),
    /^Found 3 installed games \(Steam 2, Epic 1, GOG 0, .*: 2 new, .* 1 marked installed\. 1 no longer installed was unmarked\. Diag/,
  );

  // The D-pad's place hangs on the very button.
  const uncheckAll = (await page.$('#import-results ::-p-text(Uncheck all)')) ?? assert.fail();
  await uncheckAll.click();
  assert.ok(await uncheckAll.evaluate(button => button.isConnected));
  // The selector checks the state along with the label: the button must be disabled while nothing
  // is ticked.
  assert.equal(await textOf(page, '#btn-import-add:disabled'), 'Import new games');
  assert.deepEqual((await rowsOf(page, 'import'))[0], 'false | Steam | Kite');
  await press(page, '[aria-label="Import Salt <b>Road</b>"]');
  assert.equal(await textOf(page, '#btn-import-add:enabled'), 'Import 1 selected game');
  // Salt Road is the one imported, Orbit the one skipped and Kite the one left unticked.
  assert.equal(
    await run(page, 'import', 'add'),
    'Imported 1 new game (0 from Steam, 1 from other launchers / standalone). ' +
      '1 found game was already in your library and skipped. 1 new game was left unselected.',
  );
  // No picture loads here, but the match stays.
  const [{ id, ...record }] = await stored(page, 'custom-games');
  // The id is checked by its shape and taken out of the record, which can then be compared whole.
  assert.match(id, /^import-\w+-0$/);
  // The appid 77 is the host's steamMatch answer, kept although the game comes from Epic.
  assert.deepEqual(record, {
    ...{ name: 'Salt <b>Road</b>', platform: 'epic', launcher: 'epic', exe: 'D:\\salt.exe', installDir: '' },
    ...{ epicAppName: 'sr', coverUrl: '', heroUrl: '', steamAppid: 77, importSource: 'epic-manifest', installed: true },
  });

  // A scan also brings a game that is already in the library up to date: the new launch link is
  // stored before any import.
  await page.evaluate(`answers.scanGames.games[0].launch = { url: 'epic://salt' }`);
  await run(page, 'import', 'scan');
  assert.deepEqual((await stored(page, 'custom-games'))[0].launch, { url: 'epic://salt' });
  // Kite was unticked for the first import; the new scan lists it ticked again, so it is the one
  // Steam game here.
  assert.match(await run(page, 'import', 'add'), /^Imported 1 new game \(1 from Steam, 0 from/);
  await run(page, 'import', 'scan');
  assert.equal(await textOf(page, '#toast'), 'Scan finished. Everything found is already in your library.');
  // A launcher that could not be read must be mentioned even when there is nothing new.
  await page.evaluate(`answers.scanGames.errors = ['registry: reg.exe did not answer in time.']`);
  await run(page, 'import', 'scan');
  assert.match(await textOf(page, '#toast'), /already in your library\. Some launchers could not be read/);
  // Orbit and Gone from the start, plus Salt Road and Kite.
  assert.equal(await page.$$eval('.lib-tile', tiles => tiles.length), 4);
});

test('what a full storage refuses is not reported as imported', async () => {
  const page = await openTab('import');
  await page.evaluate(() => {
    // The real setItem still serves the other keys, so the Steam game can be saved while custom
    // games and apps are refused.
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = function (key, text) {
      if (/custom-games|apps/.test(key)) throw new DOMException('Full.', 'QuotaExceededError');
      setItem.call(this, key, text);
    };
  });
  await run(page, 'import', 'scan');
  // Kite is stored under another key and succeeds; Salt Road is refused. The message must tell
  // both.
  assert.equal(
    await run(page, 'import', 'add'),
    "Import stopped part-way: 1 game from outside Steam could not be saved, because the hub's storage is full. " +
      '1 game imported before the error.',
  );
  // Orbit, Gone and Kite: the refused game must not stay on the page as if it were saved.
  assert.equal(await page.$$eval('.lib-tile', tiles => tiles.length), 3);
  await run(page, 'launcher-import', 'scan');
  assert.match(await run(page, 'launcher-import', 'add'), /^Nothing was imported: 2 launchers could not be saved/);
  // The two apps from LIBRARY; the refused launchers leave no tiles.
  assert.equal(await page.$$eval('#apps-row .app-tile', tiles => tiles.length), 2);
});

test('a scan that fails says why and changes no flag', async () => {
  const page = await openTab('import');
  // A refusal without a reason, a thrown error, a refusal with a reason, and no answer at all.
  const cases = [
    ['import', 'scanGames = { ok: false }', 'Game Import failed: unknown error'],
    ['import', 'scanGames = new Error("Gone")', 'Scan failed: Gone'],
    ['app-import', 'scanApps = { ok: false, error: "Denied" }', 'App scan failed: Denied'],
    ['launcher-import', 'detectLaunchers = null', 'Launcher detection failed: unknown error'],
  ] as const;
  for (const [card, change, status] of cases) {
    // The void keeps evaluate from handing the assigned value back to the test.
    await page.evaluate(`void (answers.${change})`);
    assert.equal(await run(page, card, 'scan'), status);
    assert.ok(await page.$(`#btn-${card}-add:disabled`));
  }
  // Gone keeps its flag: a failed scan says nothing about what is installed.
  assert.deepEqual(await stored(page, 'installed'), { 30: true });
});

test('apps keep their arguments, and a launcher without a program gets its link', async () => {
  const page = await openTab('import');
  // The game scan goes first because the app scan sends its finds along as known games.
  await run(page, 'import', 'scan');
  await run(page, 'app-import', 'scan');
  const knownGames = await page.evaluate('sent.scanApps.knownGames.map(game => game.name)');
  // The three found games come first, then the installed ones of the library. Orbit is in both and
  // stays twice; Gone was unmarked by the scan and is missing.
  assert.deepEqual(knownGames, ['Kite', 'Orbit', 'Salt <b>Road</b>', 'Orbit']);
  // Mail runs the same program as My Browser but with arguments, so it is new. Browser matches by
  // path and Quill-Pro by name.
  assert.equal(
    await run(page, 'app-import', 'add'),
    'Imported 1 new app into your Apps. 2 found apps were already in your Apps and skipped.',
  );
  await run(page, 'launcher-import', 'scan');
  // A launcher that is not installed has no checkbox, so its row begins with the name.
  assert.deepEqual(await rowsOf(page, 'launcher-import'), ['true | steam', 'true | xbox', 'itch | not installed']);
  assert.equal(await run(page, 'launcher-import', 'add'), 'Imported 2 new launchers into your Apps.');

  // Skips the two apps that were there before the imports.
  const apps: Record<string, string>[] = (await stored(page, 'apps')).slice(2);
  // Xbox has just an aumid, so it is saved as a link, and without a file to read it keeps its
  // letter.
  assert.deepEqual(
    apps.map(({ icon, sub, args, url, iconData }) => [icon, sub, args ?? url, Boolean(iconData)]),
    [
      ['M', 'Desktop app', '--app=mail', true],
      ['S', 'Game launcher', undefined, true],
      ['X', 'Game launcher', 'shell:AppsFolder\\Box!App', false],
    ],
  );
  const pictured = await page.$$eval('.app-tile:has(.mark:not(.hidden)) b', names =>
    names.map(name => name.textContent),
  );
  assert.deepEqual(pictured, ['mail', 'steam'], 'the cards show the icons');
  assert.match(await run(page, 'launcher-import', 'scan'), /: 0 new, 2 already in your Apps, 1 not installed\.$/);
});

test('an app from the Store comes once, by its link, with its picture', async () => {
  const store = 'C:\\Program Files\\WindowsApps';
  const link = (name: string) => `shell:AppsFolder\\${name}_zpdnekdrzrea0!App`;
  // The title differs from the found name, so the match can come only from the package in the
  // path.
  const moved = { title: 'My radio', exe: `${store}\\Radio_1.0.0.0_x64__zpdnekdrzrea0\\Radio.exe` };
  const page = await openTab('import', { desktop: host, storage: { 'zolvarin-apps-v1': [moved] } });
  const found = ['Radio', 'Mail', 'Box'].map(name => ({
    ...{ name, exe: '', installDir: `${store}\\${name}`, url: link(name), picture: `${store}\\${name}.png` },
  }));
  // JSON.stringify escapes the backslashes, so the paths survive as script source.
  await page.evaluate(`answers.scanApps.apps = ${JSON.stringify(found)}`);
  // The launcher now has the same link as the found app Box, under another name.
  await page.evaluate(`answers.detectLaunchers.launchers[1].aumid = 'Box_zpdnekdrzrea0!App'`);

  await run(page, 'app-import', 'scan');
  // The scan alone has turned the saved Radio path into a link, so it counts as a duplicate.
  assert.deepEqual(await rowsOf(page, 'app-import'), ['true | Box', 'true | Mail', 'Radio | already in Apps']);
  // Scanned before the apps are added, so xbox is listed as new and is overtaken by the import
  // that follows.
  await run(page, 'launcher-import', 'scan');
  await run(page, 'app-import', 'add');
  // Box is asked for first and Mail last, so Mail's request remains. The path is the picture's,
  // since these apps have no program path.
  assert.deepEqual(await page.evaluate('sent.getFileIcon'), { path: `${store}\\Mail.png` });
  const apps: Record<string, string>[] = await stored(page, 'apps');
  // Radio has its lasting link but no icon, because icons are fetched for newly imported entries.
  assert.deepEqual(
    apps.map(({ title, exe, url, iconData }) => [title, exe, url, Boolean(iconData)]),
    [
      ['My radio', '', link('Radio'), false],
      ['Box', '', link('Box'), true],
      ['Mail', '', link('Mail'), true],
    ],
  );
  const status = await run(page, 'launcher-import', 'add');
  // The whole sentence is compared, so a remark about an unselected launcher would fail the test.
  assert.equal(status, 'Imported 1 new launcher into your Apps.', 'Box came with the apps and was not left out');
  await run(page, 'launcher-import', 'scan');
  assert.deepEqual((await rowsOf(page, 'launcher-import'))[1], 'xbox | already in Apps');
});

test('the Launchers menu opens what is installed, and looks again each time', async () => {
  const { page } = await openPage({ reducedMotion: true, desktop: host });
  await page.click('#btn-shop');
  await page.click('#btn-launchers');
  // Opening the Launchers menu closes the shop menu it was opened from.
  assert.equal(await page.$('#shop-menu.open'), null);
  await page.click('#launcher-menu .not-installed');
  assert.equal(await textOf(page, '#toast'), 'itch is not installed on this PC.');
  await page.keyboard.press('Escape');

  // The entry must turn into one that opens on the next look, which shows that the first answer
  // was not kept.
  await page.evaluate('answers.detectLaunchers.launchers[2].installed = true');
  await page.click('#btn-launchers');
  await page.click('[title="Open itch"]');
  assert.equal(await textOf(page, '#toast'), 'Could not open itch: It is gone.');
  // The menu closes even when the launch fails; the toast carries the reason.
  assert.equal(await page.$('#launcher-menu.open'), null);
});

test('the key cards store what is typed, and show it again', async () => {
  // Without a desktop host the key can be saved but no library can be loaded, which the status has
  // to say.
  const page = await openTab('steam', {});
  await page.type('#steam-key', ' abc ');
  await page.type('#steam-profile', 'mara');
  await press(page, '#steam-save');
  assert.match(await textOf(page, '#steam-status'), /With your API key: Steam library loading is not available/);
  await press(page, '#set-diagnostics-toggle');
  assert.match(await textOf(page, '#steam-status'), /did not finish/);

  await press(page, '#sgdb-save');
  // Saving with nothing typed must not count as having a key of one's own.
  assert.equal((await stored(page, 'settings')).sgdbKeySet, false);
  await page.type('#sgdb-key', 'own');
  await press(page, '#sgdb-save');
  // Starts at the button and reads its whole card, leaving out hidden paragraphs, so the text is
  // what the user sees.
  const shown = await page.$eval('#sgdb-save', save => {
    const parts = save.closest('.set-card')?.querySelectorAll('p:not(.hidden), button') ?? [];
    return [...parts].map(part => part.textContent).join('|');
  });
  assert.match(shown, /Remove my key\|Your SteamGridDB key is saved/);
  assert.doesNotMatch(shown, /built-in/, 'this build has none');
  // After a reload the fields can be filled only from storage. The Steam key comes back without
  // the spaces typed around it.
  await page.reload();
  await press(page, '#btn-settings');
  assert.deepEqual([await typedIn(page, '#steam-key'), await typedIn(page, '#sgdb-key')], ['abc', 'own']);

  await press(page, '#steam-clear');
  await press(page, '#sgdb-clear');
  assert.equal(await textOf(page, '#steam-status'), 'No key saved yet.');
  assert.equal(await textOf(page, '#toast'), 'SteamGridDB art is off. Steam art still works as usual.');
  const { steamKey, steamProfile, sgdbKey, sgdbKeySet } = await stored(page, 'settings');
  // Clearing removes the key but keeps the profile name, so the user need not type it again.
  assert.deepEqual([steamKey, steamProfile, sgdbKey, sgdbKeySet], ['', 'mara', '', false]);
});
