// The Feedback & Bugs and Roadmap tabs, with the real host behind them.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { joinPath } from '../../../platform/paths.ts';
import { openHub } from '../../../tests/hub.ts';
import { openPage } from '../../../tests/page.ts';
import { logged, textOf } from '../../../tests/reading.ts';
import { until } from '../../../tests/until.ts';
import { isShown, openTab, press, SET_UP } from '../testing.ts';

/**
 * Long enough to be hidden as a saved key, and matched by none of the general secret patterns when
 * it stands in a plain sentence.
 */
const KEY = '0123456789ABCDEF0123456789ABCDEF';

test('the form loads once, when its tab shows, and the exported diagnostics hold no key', async () => {
  // The key is saved as a setting because the filter takes the literal keys to hide from the
  // settings.
  const storage = { ...SET_UP, 'zolvarin-settings-v1': { steamKey: KEY } };
  const { page, internet, platform } = await openHub({ storage, screen: { width: 1280, height: 720 } });
  // Counts GET requests alone, since building the form also sends a HEAD request to the same
  // address.
  const forms = () => internet.visits.filter(({ url, method }) => url.hostname === 'forms.invalid' && method === 'GET');
  await press(page, '#tab-library');
  await openTab(page, 'roadmap');
  // Waiting for the tenth idea proves that the roadmap has been drawn. Without it the check for no
  // visits could pass merely by coming too early.
  await page.waitForSelector('#roadmap-ideas li:nth-child(10)');
  assert.equal(forms().length, 0);

  await openTab(page, 'feedback');
  await until(() => forms().length);
  // The second opening must not load the form again. The count is checked near the end, which
  // gives a stray second request time to arrive.
  await openTab(page, 'feedback');

  // Puts the key into the page's log, so that its absence from the file proves it was removed and
  // not just never there.
  await page.evaluate(`__diagPush('steam', 'the key ${KEY} was rejected')`);
  await press(page, '#diag-export');
  await until(async () => (await textOf(page, '#diag-status')).startsWith('Saved'));
  const [fileName = ''] = /zolvarin-diagnostics-\S+\.txt/.exec(await textOf(page, '#diag-status')) ?? [];
  const saved = platform.blockingFiles.readText(joinPath(platform.app.folders.desktop, fileName));
  assert.match(saved, /\n\[app\] .* - cpu \(of one core\): browser .*ambient gate 30Hz .*backdrop live/);
  // The bracket after the main heading stands for a real host log line; the placeholder would
  // start with a round one.
  assert.match(saved, /\n\[steam\] the key \(hidden\) was rejected\n.*\n\[main\]\n\[/s);
  assert.ok(!saved.includes(KEY));

  assert.equal(forms().length, 1);
  assert.match(forms()[0]?.url.href ?? '', /\/embed\/feedback\?version=\d[^&]+&screen=library$/);
  assert.equal(await isShown(page, '#feedback-fallback'), false);
});

test('a form service that does not answer leaves the way by the browser; the board shows its lines as text', async () => {
  // The fake host notes the address it was asked to open in a global of the page, where the test
  // reads it back. Object.assign returns a truthy object, so the answer is { ok: true }.
  const desktop = () => ({
    openExternal: async (url: string) => Object.assign(globalThis, { opened: url }) && { ok: true },
    roadmapGetState: async () => ({
      ok: true,
      state: { bugs: [{ text: '<b>x</b>', done: true }], future: [], ideas: [] },
    }),
  });
  const { page } = await openPage({ desktop, storage: SET_UP, reducedMotion: true });
  await openTab(page, 'feedback');
  await page.waitForSelector('#feedback-frame.hidden');
  assert.equal(await isShown(page, '#feedback-fallback'), true);
  // A failed load can reach the fallback by several ways, yet it must be logged once.
  assert.equal((await logged(page, 'feedback form embed did not load')).length, 1);
  await page.click('#feedback-open');
  // The browser gets the "r" address instead of the "embed" one, and the version is empty because
  // this host reports none.
  assert.equal(await page.evaluate('opened'), 'https://forms.invalid/r/feedback?version=&screen=home');

  await openTab(page, 'roadmap');
  // The tags are expected literally, which shows that a roadmap entry is never parsed as markup.
  assert.equal(await textOf(page, '#roadmap-bugs .done'), '✓<b>x</b>');
  assert.equal(await textOf(page, '#roadmap-ideas'), 'Nothing here yet.');
});

test('Copy falls back to the copy command, and both buttons tell when they fail', async () => {
  const { page } = await openPage({ storage: SET_UP, reducedMotion: true });
  await openTab(page, 'feedback');
  const pressUntil = async (button: string, status: string) => {
    await page.click(button);
    await until(async () => (await textOf(page, '#diag-status')).startsWith(status));
  };
  await page.waitForSelector('#feedback-frame.hidden');
  // Refusing the clipboard call forces the older copy command. Its copy event names the field
  // being copied from, whose value is kept for the check.
  await page.evaluate(`
    navigator.clipboard.writeText = () => Promise.reject(new Error('refused'));
    addEventListener('copy', ({ target }) => { window.copied = target.value; })`);
  await pressUntil('#diag-copy', 'Copied.');
  assert.match(String(await page.evaluate('copied')), /^Zolvarin diagnostics\nApp version: web preview\n/);

  // With this, both ways of copying fail. The export fails for its own reason: this page was
  // opened without a desktop bridge.
  await page.evaluate('document.execCommand = () => false');
  await pressUntil('#diag-copy', 'Copy failed.');
  await pressUntil('#diag-export', 'Saving to the Desktop failed.');
  assert.equal((await logged(page, 'export to Desktop failed: desktop bridge unavailable')).length, 1);
});
