/*
 * Drives the update check, the update window and the notes window in a browser page whose host is
 * scripted. The page holds two globals: `answers`, which the host replies with, and `calls`, which
 * lists what was asked of it. A step sets answers, acts as the user or runs the background poll,
 * then reads the texts and the calls. Within a test the page is not reloaded, so the versions
 * already announced, the notes already kept and the earlier answers carry over, and the order of
 * steps matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage } from '../../../tests/page.ts';
import { textOf } from '../../../tests/reading.ts';
import { isShown, openTab, press, SET_UP } from '../testing.ts';

/** A host that gives what `answers` holds, rejects with an error in it, and lists its calls. */
function scriptedHost() {
  // This body works inside the page, so it can use only its own names and the page's globals, not
  // the constants of this module.
  const [answers, calls] = [{} as Record<string, unknown>, [] as string[]];
  // The host functions below close over these same two objects. Change them in place, as `answer`
  // does; a new object put on the global would not reach the host.
  Object.assign(globalThis, { answers, calls });
  // The test runs what is due after five seconds itself, and with it the background poll.
  const due: (() => unknown)[] = [];
  // Kept from before the replacement, since other delays must still run for real, among them the
  // three-second retry of the update window.
  const later = setTimeout;
  Object.assign(globalThis, {
    // Only a delay of exactly 5000 is caught. If the page's delay changes, `due` stays empty and
    // `poll` does nothing.
    setTimeout: (job: () => void, ms: number, ...args: []) => (ms === 5000 ? due.push(job) : later(job, ms, ...args)),
    // The jobs stay in `due`, so a test can poll as often as it likes.
    poll: () => Promise.all(due.map(job => job())),
  });
  const operations = ['checkForUpdate', 'downloadUpdate', 'openReleasePage', 'getReleaseNotes', 'uninstallApp'].map(
    name => [
      name,
      async () => {
        calls.push(name);
        // The error is built by a script in the page, so it is an instance of the page's own
        // Error. An answer may also be a pending promise: the async function then settles only
        // when that does.
        if (answers[name] instanceof Error) throw answers[name];
        return answers[name];
      },
    ],
  );
  // The warning about another port would stay in the toast's place.
  const serverFixedPort = () => localStorage.getItem('other port') === null;
  const takenPort = () => ({ port: 48231, byHub: true });
  return { getVersion: () => '1.2.3', serverFixedPort, takenPort, ...Object.fromEntries(operations) };
}

/**
 * What a test stores is spread last, so it wins over SET_UP.
 */
const open = async (storage = {}) =>
  (await openPage({ desktop: scriptedHost, storage: { ...SET_UP, ...storage }, reducedMotion: true })).page;

/**
 * Empties the call list and merges the new answers into the old: an operation that is not named
 * keeps its last answer. `void` keeps the answers, perhaps an error or a pending promise, from
 * being sent back as the result.
 */
const answer = (page: Page, script: string) =>
  page.evaluate(`calls.length = 0; void Object.assign(answers, ${script})`);

const FOUND = 'checkForUpdate: { available: true, version: "2.0" }';

test('a check ends with what happened, and with the release page where the app cannot download', async () => {
  const page = await open({ 'other port': 'yes' });
  await openTab(page, 'about');
  assert.equal(await textOf(page, '#about-version'), 'v1.2.3');
  await press(page, '#set-diagnostics-toggle');
  assert.match(await textOf(page, '#update-status'), /another Windows account\. Close it there/);

  // The rows build on each other. The last two name only downloadUpdate and still find version
  // 2.0, because FOUND was merged in by the row before them. A row moved above that one would take
  // another path.
  const cases: [answers: string, status: RegExp, afterwards: string[]][] = [
    ['checkForUpdate: { version: "1.2.3" }', /^You're up to date \(v1\.2\.3\)\.$/, []],
    ['checkForUpdate: null', /^You're up to date\.$/, []],
    [
      'checkForUpdate: { error: "raw", detail: "no route" }',
      /^Update check failed.*again\. Diagnostics: no route$/,
      [],
    ],
    ['checkForUpdate: new Error("gone")', /^Update check failed.*try again\.$/, []],
    ['checkForUpdate: { needsToken: true }', /^The app couldn't download the update itself/, ['openReleasePage']],
    [`${FOUND}, downloadUpdate: { ok: true }`, /^Update downloaded — installing now/, ['downloadUpdate']],
    [
      'downloadUpdate: { ok: false, detail: "sum" }',
      /instead\. Diagnostics: sum$/,
      ['downloadUpdate', 'openReleasePage'],
    ],
    ['downloadUpdate: new Error("gone")', /instead\. Diagnostics: gone$/, ['downloadUpdate', 'openReleasePage']],
  ];
  for (const [answers, status, afterwards] of cases) {
    await answer(page, `{ ${answers} }`);
    await press(page, '#btn-check-update');
    // The button is disabled while the check or download runs, so its return marks the end of the
    // run.
    await page.waitForSelector('#btn-check-update:enabled');
    assert.match(await textOf(page, '#update-status'), status);
    // The whole list is compared, so a call too many, or one in another order, fails as well.
    assert.deepEqual(await page.evaluate('calls'), ['checkForUpdate', ...afterwards], answers);
  }
  // Three of the rows found an update, but through the user's own check, which passes by
  // maybeShowUpdatePopup.
  assert.equal(await isShown(page, '#update-modal'), false);
});

test('the poll raises the window once for a version, and not over the first-run wizard', async () => {
  const page = await open();
  await answer(page, `{ ${FOUND}, downloadUpdate: { ok: true } }`);
  // The page may have no wizard element, so one is made if needed; only its id and its `open`
  // class count. The poll comes last, so that the evaluation waits for it.
  await page.evaluate(`
    window.wizard = document.getElementById('setup-wizard') ?? document.body.appendChild(document.createElement('div'));
    wizard.id = 'setup-wizard';
    wizard.classList.add('open');
    poll()`);
  await page.waitForSelector('#btn-settings.has-update');
  assert.equal(await textOf(page, '#toast'), 'A Zolvarin update is available.');
  // The glow and the toast do not wait for the wizard; only the window does.
  assert.equal(await isShown(page, '#update-modal'), false);

  await page.evaluate("wizard.classList.remove('open')");
  // Nothing polls again here: the window comes from the retry timer, up to three seconds after the
  // wizard closes.
  await page.waitForSelector('#update-modal.open');
  assert.match(await textOf(page, '#update-modal-msg'), /^Zolvarin v2\.0 is ready to download\./);
  await page.keyboard.press('Escape');
  // Version 2.0 again, which updatePopupShownFor already holds, so the closed window stays closed.
  await page.evaluate('poll()');
  assert.equal(await isShown(page, '#update-modal'), false);

  // 2.1 differs from the remembered 2.0 and raises the window again. Both downloads below start
  // from it.
  await answer(page, '{ checkForUpdate: { available: true, version: "2.1" } }');
  await page.evaluate('poll()');
  for (const [answers, progress] of [
    ['{ downloadUpdate: { ok: false } }', /couldn't be downloaded in the app/],
    ['{ downloadUpdate: { ok: true } }', /^Update downloaded — installing now/],
  ] as const) {
    await answer(page, answers);
    await page.click('#btn-update-now');
    // `answer` has just emptied the list, so this call belongs to the present round. Waiting for
    // the enabled button alone could be met by its state before the click.
    await page.waitForFunction("calls.includes('downloadUpdate')");
    await page.waitForSelector('#btn-update-now:enabled');
    assert.match(await textOf(page, '#update-modal-msg'), progress);
    assert.equal(await isShown(page, '#update-modal'), true);
  }

  // Holds the download open until the page calls `done`, so that a poll can arrive in the middle
  // of it.
  await answer(page, '{ downloadUpdate: new Promise(done => Object.assign(window, { done })) }');
  await page.click('#btn-update-now');
  await page.waitForFunction("calls.includes('downloadUpdate')");
  await page.click('#btn-update-later');
  await answer(page, '{ checkForUpdate: { available: true, version: "2.2" } }');
  await page.evaluate('poll()');
  assert.equal(await isShown(page, '#update-modal'), false);
  // While busy, markUpdateAvailable returns before it writes anything, so the progress text is
  // still there.
  assert.match(await textOf(page, '#update-status'), /downloading…$/);
  await page.evaluate('done()');
  await page.waitForSelector('#btn-check-update:enabled');
  // The refused poll did not record 2.2 as shown, so the same answer raises the window once the
  // download has ended.
  await page.evaluate('poll()');
  assert.equal(await isShown(page, '#update-modal'), true);
});

test('release notes enter as text, and only a good answer is kept', async () => {
  const page = await open();
  await openTab(page, 'about');
  // Each call opens the window anew and closes it with Escape, so two calls are two openings.
  const readNotes = async () => {
    await page.click('#btn-about-notes');
    const body = await page.$eval('#notes-body', notes => notes.innerHTML);
    await page.keyboard.press('Escape');
    return body;
  };
  // This failure must leave the cache empty, or the good answer below would never be asked for.
  await answer(page, '{ getReleaseNotes: { ok: false, error: "http-404" } }');
  assert.match(await readNotes(), /^<p>Couldn't load the update notes\./);

  await answer(
    page,
    '{ getReleaseNotes: { ok: true, version: "1.2.3", body: "- **New** <img src=x>", published_at: "2026-03-03T12:00:00Z" } }',
  );
  // The dash opens the list, the starred word becomes the strong element, and the rest stays a
  // string, which innerHTML shows with its angle brackets escaped.
  const shown = '<ul><li><strong>New</strong> &lt;img src=x&gt;</li></ul>';
  assert.deepEqual([await readNotes(), await readNotes()], [shown, shown]);
  // Two openings but one call: the second was painted from notesCache.
  assert.deepEqual(await page.evaluate('calls'), ['getReleaseNotes']);
  assert.equal(await textOf(page, '#notes-title'), 'What’s new in v1.2.3');
  // The date's form depends on the locale, so only the first word and the year are checked.
  assert.match(await textOf(page, '#notes-date'), /^Released .*2026/);
  // The Escape presses closed the notes window alone, not the settings beneath it.
  assert.equal(await isShown(page, '#settings-modal'), true);

  await answer(page, '{ uninstallApp: { ok: false, error: "It is in use." } }');
  await page.click('#btn-uninstall');
  assert.equal(await textOf(page, '#toast'), 'It is in use.');
});
