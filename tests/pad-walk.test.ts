// The whole hub from the sofa: every view, window and menu is opened, used and left with a controller alone.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PRETEND_LOGIN } from '../platform/standin/internet/services/steam-people/state.ts';
import { madeUpLibrary } from '../platform/standin/library.ts';
import { isSeen, showing } from './reading.ts';
import { LONG_MS, openLayers, SOFA_SETTINGS, sitDown } from './sofa.ts';
import { until } from './until.ts';

/**
 * The settings key comes after the spread, so SOFA_SETTINGS replaces whatever settings the made-up
 * library may carry under that key. The last test spreads this object again to add its own option.
 */
const withLibrary = { storage: { ...madeUpLibrary(), 'zolvarin-settings-v1': SOFA_SETTINGS } };

test('the views, and the windows that open from them', async () => {
  const { page, platform, press, use, visit, nextView, isAt } = await sitDown(withLibrary);
  await visit('#btn-customize', 'editor-modal');
  await visit('#btn-dice-home', 'dice-modal', () => use('#dice-again'));
  await visit('.news-card', 'news-modal');
  // A game that has no wiki.
  await use('.gicon:nth-child(4)');
  await visit('#btn-wiki', 'wiki-modal');

  // Cards with the wn-skeleton class do not count as arrival, so the visit below opens a card with
  // news in it.
  await nextView('whatsnew', '.wn-card:not(.wn-skeleton)');
  await visit('.wn-card', 'news-modal');

  await nextView('collections', '.coll-group');
  await use('.coll-group');
  await visit('#lib-shelves .lib-tile', 'detail-modal');
  await use('.coll-settings-btn');
  await press('down', 'down', 'cross');
  await showing(page, '#toast', 'Moved');
  await use('.coll-back');

  await nextView('library', '.lib-tile');
  await visit('#lib-grid .lib-tile', 'detail-modal', () => visit('#dt-customize', 'editor-modal'));
  await use('#lib-f-status + .dd-wrap .dd-btn');
  await press('down', 'down', 'cross');
  // Reads the select that the drop-down button stands beside, which shows that the choice reached
  // the form control itself. The index counts from 0, so 1 is the second option.
  assert.equal(await page.$eval('#lib-f-status', list => (list as HTMLSelectElement).selectedIndex), 1);
  await visit('#btn-add-game', 'addgame-modal', async () => {
    await use('#ag-platform + .dd-wrap .dd-btn');
    await press('down', 'circle');
    assert.ok(await isAt('.dd-btn[aria-expanded="false"]'), 'Circle leaves the list for its button');
  });

  await nextView('apps', '.app-tile');
  await visit('#btn-add-app', 'app-modal');
  await use('.app-tile');
  // The chip stands for the running app. Bringing the hub forward before the chip is there could
  // let the app's window come up afterwards and take the buttons again.
  await page.waitForSelector('.run-chip');
  // Until the hub is in front again, the buttons are the app's.
  const { desktop } = platform.pc;
  desktop.toFront(desktop.list().find(({ title }) => title === 'Zolvarin')?.handle ?? 0);
  // The desktop and the page are asked separately: toFront acts on the PC, and the next press has
  // to wait until the page itself reports the focus.
  await page.waitForFunction('document.hasFocus()');
  await visit('.run-chip .dots', 'run-menu', () => press('down', 'up'));
  // The visit has left the menu again, so the first Cross reopens it, and down and Cross then
  // choose the entry that ends the app.
  await press('cross', 'down', 'cross');
  await page.waitForSelector('#run-empty', { visible: true });

  await nextView('dailies', '#dailies-add-game');
  await use('#dailies-add-game');
  await page.waitForSelector('#dailies-new-game');
  await press('down', 'down', 'circle');
  await page.waitForSelector('#view-home', { visible: true });
});

test('the top bar’s menus and windows, and every tab of Settings', async () => {
  const { page, press, use, visit } = await sitDown(withLibrary);
  await visit('#btn-search', 'overlay');
  await visit('#btn-friends', 'friends-modal');
  await visit('#btn-launchers', 'launcher-menu', () => press('down'));
  await visit('#btn-shop', 'shop-menu', () => press('down', 'down'));

  // Keyed by the tab's data-set-tab value. A tab without an entry here gets a plain walk downwards
  // instead.
  const insideTab: Record<string, () => Promise<void>> = {
    steam: () => visit('#btn-steam-session', 'steam-login-modal'),
    import: () => visit('#btn-import-add-manual', 'manual-choice-modal'),
    about: () => visit('#btn-about-notes', 'notes-modal'),
  };
  await visit('#btn-settings', 'settings-modal', async () => {
    // The tabs are read from the page, so a new one is walked without a change here. The loop
    // relies on the first tab being selected at the start and on R1 following document order.
    for (const tab of await page.$$eval('.set-tab', tabs =>
      tabs.map(one => (one as HTMLElement).dataset.setTab ?? ''),
    )) {
      await page.waitForSelector(`.set-tab[data-set-tab="${tab}"][aria-selected="true"]`);
      // A called entry answers a promise, which is never nullish, so the presses on the right
      // happen only for a tab without an entry. For "steam" the login window is visited and
      // nothing else is pressed.
      await (insideTab[tab]?.() ?? press('down', 'down'));
      await press('r1');
    }
  });

  for (const [entry, shown] of [
    ['#shop-deals-btn', '.deal-row'],
    ['.shop-item[data-shop]', '#view-shop'],
  ] as const) {
    await use('#btn-shop');
    await use(entry);
    await page.waitForSelector(shown, { visible: true });
    // Circle has to lead back to Home from both places, because the second pass starts from the
    // top bar again.
    await press('down', 'down', 'circle');
    await page.waitForSelector('#view-home', { visible: true });
  }
});

test('the update’s window, the friends with their menu, card, game night and requests, and the way to the uninstaller', async () => {
  const { page, pad, press, goTo, use, visit, isAt, platform } = await sitDown({ ...withLibrary, installed: true });
  // Nothing has been pressed yet: this window opens by itself.
  await page.waitForSelector('#update-modal.open');
  await press('down', 'right', 'left', 'circle');
  // An empty list means that the one Circle closed the window and left no other layer open.
  assert.deepEqual(await openLayers(page), []);

  // Signs in through the bridge instead of the login window. Each evaluate waits for the promise
  // it gets, so the code is sent only after the credentials have been dealt with.
  await page.evaluate(`desktop.steamLoginCredentials(${JSON.stringify(PRETEND_LOGIN)})`);
  await page.evaluate(`desktop.steamLoginGuard({ code: '${PRETEND_LOGIN.guardCode}' })`);
  await visit('#btn-friends', 'friends-modal', async () => {
    await use('.friend-row');
    await use('#fc-pin');
    await use('#fc-close');
    await goTo('.friend-row');
    // Right reaches the dots, left returns to the row and right reaches the dots again, so the way
    // is tried in both directions.
    await press('right', 'left', 'right');
    assert.ok(await isAt('.f-dots'));
    await visit('.f-dots', 'friend-menu', () => press('down'));

    await use('#gn-toggle');
    await use('.friend-row');
    await use('#gn-done');
    await use('#gn-side-end');
    assert.equal(await isSeen(page, '#gn-side'), false);

    await press('r1');
    await use('.request-row button');
    await showing(page, '#requests-badge', '1');
    // Undoes the R1 above, since the friend rows used next belong to the first tab.
    await press('l1');
    // The card is a part of this window and closes with it.
    await use('.friend-row');
  });

  // The uninstaller's own window is for the mouse and the keyboard.
  await press('circle', 'l1', 'l1', 'l1');
  await goTo('#btn-uninstall');
  await pad.leaveBy('cross');
  // Looks at the PC's processes and not at the page, so the check does not depend on the hub still
  // being open.
  await until(() => platform.pc.processes.list().some(({ args }) => args?.includes('--brisvale-uninstall')), LONG_MS);
});
