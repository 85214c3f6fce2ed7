/*
 * Checks in two ways that closing always takes the topmost thing first. The first tests run the
 * Escape handler alone on pretended features and compare the order of the close calls. The others
 * open the whole page, stack each pair of windows by clicks, and ask the painted page, the D-pad
 * and Circle which of the two is on top.
 */
import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { plugGamepad } from '../../../tests/gamepad.ts';
import { libraryOf } from '../../../tests/library.ts';
import { type OpenedPage, openPage } from '../../../tests/page.ts';

/** Every feature is pretended: the menus and windows in `open` are open, `log` holds what was asked to close. */
const CODE = `
  import { pretend } from './dashboard/core/testing.ts';
  import { home } from './dashboard/home/api.ts';
  import { library } from './dashboard/library/api.ts';
  import { settingsPanel } from './dashboard/settings/api.ts';
  import { shop } from './dashboard/shop/api.ts';
  import { startEscape } from './dashboard/core/shell/escape.ts';

  const open = new Set();
  const log = [];
  const setOpen = (name, isOpen) => {
    open[isOpen ? 'add' : 'delete'](name);
    document.getElementById(name)?.classList.toggle('open', isOpen);
  };
  const close = name => () => { log.push(name); setOpen(name, false); };
  for (const id of ['detail-modal', 'settings-modal', 'update-modal']) {
    document.body.append(Object.assign(document.createElement('div'), { id, className: 'modal' }));
  }
  pretend(home, { launchActive: () => open.has('launch') });
  pretend(shop, { shopMenuOpen: () => open.has('shop menu'), closeShopMenu: close('shop menu') });
  pretend(library, { closeDetail: close('detail-modal') });
  pretend(settingsPanel, {
    closeSettings: close('settings-modal'), closeUpdatePopup: close('update-modal'),
    openSettings: () => log.push('settings opens'),
  });
  startEscape();

  window.pressWith = names => {
    log.length = 0;
    for (const name of names) setOpen(name, true);
    for (let press = 0; press < names.length; press++) {
      document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
    }
    for (const name of names) setOpen(name, false);
    return log;
  };
`;

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ code: CODE });
});

/**
 * Opens the named things, presses Escape once for each of them, and returns what was asked to
 * close, in order. Whatever is still open is put away afterwards, so no call leaves anything to
 * the next.
 */
const press = (...names: string[]) =>
  opened.page.evaluate(open => (window as unknown as { pressWith(names: string[]): unknown[] }).pressWith(open), names);

test('Escape closes the one thing on top, then the next', async () => {
  const update = 'update-modal';
  // Two windows are told apart by which one lies on top, whereas a menu goes by its place among
  // the layers: before the ordinary windows, but after the update's window.
  assert.deepEqual(await press('detail-modal', 'settings-modal'), ['settings-modal', 'detail-modal']);
  assert.deepEqual(await press('shop menu', 'settings-modal'), ['shop menu', 'settings-modal']);
  assert.deepEqual(await press('shop menu', update), [update, 'shop menu'], 'this one comes up by itself');
});

test('a launch keeps its own Escape', async () => {
  // The empty log also shows that the key did not fall through to the step that opens the settings
  // from Home, which would have been logged.
  assert.deepEqual(await press('launch'), []);
});

/** It learns of an update when the test calls `updateCame`. */
const HOST = () => ({
  // The answer stays open until the test asks for it. An update that came earlier would put its
  // window over another pair and spoil the list of open windows.
  checkForUpdate: () =>
    new Promise(resolve =>
      Object.assign(globalThis, { updateCame: () => resolve({ available: true, version: '9.9.9' }) }),
    ),
  steamLoginStatus: async () => ({ ok: false }),
  // One item is enough to give the detail window the news card that the `news-modal` pair clicks.
  fetchNews: async () => ({
    ok: true,
    items: [{ t: 'News', u: 'https://news.invalid/1', d: 1, s: '', c: '', img: '' }],
  }),
});

const IMPORT = '[data-set-tab="import"]';

/** Every two windows that can be open together: the lower one, the upper one, and the clicks that lead up. */
const PAIRS = {
  withGames: [
    ['settings-modal', 'notes-modal', '#set-tab-about', '#btn-about-notes'],
    ['settings-modal', 'steam-login-modal', '[data-set-tab="steam"]', '#btn-steam-session'],
    ['settings-modal', 'manual-choice-modal', IMPORT, '#btn-import-add-manual'],
    ['settings-modal', 'addgame-modal', IMPORT, '#btn-import-add-manual', '#manual-choice-browse'],
    ['settings-modal', 'app-modal', IMPORT, '#btn-app-import-add-manual', '#manual-choice-browse'],
    ['detail-modal', 'editor-modal', '#dt-customize'],
    ['detail-modal', 'news-modal', '#dt-news-row .news-card'],
    ['detail-modal', 'update-modal'],
  ],
  firstRun: [
    ['setup-wizard', 'steam-login-modal', '#wiz2-btn-steam-session'],
    ['setup-wizard', 'manual-choice-modal', '#wiz2-btn-import-add-manual'],
    ['setup-wizard', 'addgame-modal', '#wiz2-btn-import-add-manual', '#manual-choice-browse'],
    ['setup-wizard', 'app-modal', '#wiz2-btn-app-import-add-manual', '#manual-choice-browse'],
  ],
} as const;

/** How the lower ones open; the wizard comes by itself. */
const OPENERS: Record<string, string> = { 'settings-modal': '#btn-settings', 'detail-modal': '#lib-grid .lib-tile' };

// Each start has one page for all its pairs, taken in order, so a pair begins with whatever the
// one before it left open.
for (const [start, pairs] of Object.entries(PAIRS)) {
  test(`of two open windows one lies on top, for the eyes, the keys and the controller (${start})`, async () => {
    const firstRun = start === 'firstRun';
    const storage = firstRun ? {} : libraryOf(12);
    const { page } = await openPage({
      storage,
      firstRun,
      desktop: HOST,
      reducedMotion: true,
      width: 1280,
      height: 720,
    });
    const pad = await plugGamepad(page);
    // The click goes straight to the element, wherever it is scrolled and whatever lies over it.
    // What is really on top is checked separately below.
    const click = async (selector: string) =>
      (await page.waitForSelector(selector))?.evaluate(button => (button as HTMLElement).click());
    // The ids come in document order, so comparing them with `[lower, upper]` also requires the
    // lower window to stand first in the document.
    const open = () => page.$$eval('.modal.open', windows => windows.map(({ id }) => id));
    await click('#tab-library');

    for (const [lower, upper, ...clicks] of pairs) {
      const opener = OPENERS[lower];
      // Neighbouring pairs often share their lower window, which Circle has left open. Only when
      // another one is needed, as from the settings to the detail window, is everything closed
      // first. The wizard has no opener and stays open throughout.
      if (opener && !(await open()).includes(lower)) {
        while ((await open()).length > 0) await pad.press('circle');
        await click(opener);
      }
      for (const selector of clicks) await click(selector);
      // `updateCame` exists only once the page has asked for updates; calling it sooner would
      // throw.
      if (upper === 'update-modal')
        await page.waitForFunction('window.updateCame').then(() => page.evaluate('updateCame()'));
      await page.waitForSelector(`#${upper}.open`);
      // Where the clicks lead through `manual-choice-modal` to a further window, this also proves
      // that the choice has closed behind them.
      assert.deepEqual(await open(), [lower, upper]);
      // A point 2 px below the top edge, in the middle, has to hit the upper window's own area, so
      // the lower one cannot be painted over it there.
      assert.equal(await page.evaluate('document.elementFromPoint(innerWidth / 2, 2).closest(".modal").id'), upper);
      await pad.press('down');
      // The selector matches only what is inside the window, so a focus left in the lower window
      // or on the page behind fails.
      assert.ok(await page.evaluate(`__padTest.focus().matches('#${upper} *')`), `the D-pad moves in ${upper}`);
      if (upper === 'steam-login-modal') {
        await pad.press('r1');
        assert.ok(await page.$('#sl-tab-qr[aria-selected="true"]'), 'the bumpers turn its tabs');
      }
      await pad.press('circle');
      assert.deepEqual(await open(), [lower], `Circle closes ${upper}, and only that`);
    }
  });
}
