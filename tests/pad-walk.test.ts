// The whole hub from the sofa: every view and window is opened, used and left with a controller alone.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { madeUpLibrary } from '../platform/standin/library.ts';
import { furnish } from '../platform/standin/pc/furnished.ts';
import { type ButtonName, hopTo, plugGamepad } from './gamepad.ts';
import { type HubOptions, openHub } from './hub.ts';

declare const __padTest: { focus(): HTMLElement | null };

/** Large text on a small screen leaves the least room. Music and drifting gold only cost time here. */
const SETTINGS = { textSize: 'large', bgMotion: false, hoverMusic: false, expReset052: true };

/** Hundreds of hops each wait for frames, and without graphics hardware glass and light are most of a frame. */
const PLAIN =
  '*, ::before, ::after { backdrop-filter: none !important; filter: none !important; box-shadow: none !important; mask: none !important } .orb, canvas, video { display: none !important }';

/** What is wrong with the place of the focus; "" when it can be seen and nothing lies over it. */
function focusFault() {
  const focus = __padTest.focus();
  if (!focus) return '';
  const name = focus.id || focus.className;
  if (!focus.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return `${name} is hidden`;
  const { left, top, width, height } = focus.getBoundingClientRect();
  if (width < 2 || height < 2) return `${name} has no size`;
  // What is taller than its list shows from its top.
  const over = document.elementFromPoint(left + width / 2, top + Math.min(height / 2, 60));
  return focus.contains(over) ? '' : `${name} lies under ${over?.id || over?.className || 'the window’s edge'}`;
}

const openLayers = (page: Page) =>
  page.$$eval('[role="dialog"].open, .shop-menu.open, .launcher-menu.open', layers => layers.map(({ id }) => id));

async function sitDown(options: HubOptions) {
  const { page } = await openHub({
    screen: { width: 1280, height: 720 },
    prepare: ({ pc }) => furnish(pc),
    ...options,
  });
  await page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'reduce' }]);
  await page.addStyleTag({ content: PLAIN });
  const pad = await plugGamepad(page);
  const check = async () => assert.equal(await page.evaluate(focusFault), '');

  async function press(...buttons: ButtonName[]) {
    for (const button of buttons) {
      await pad.press(button);
      await check();
    }
  }

  async function use(control: string) {
    await hopTo(page, pad, control, check);
    await pad.press('cross');
  }

  /** Opens a layer from a control, moves about in it, and goes back to that control with Circle. */
  async function visit(control: string, layer: string, inside = () => press('down', 'right', 'down', 'up')) {
    const below = await openLayers(page);
    await use(control);
    await page.waitForSelector(`#${layer}.open`);
    await inside();
    await press('circle');
    assert.deepEqual(await openLayers(page), below, `Circle leaves ${layer}, and only that`);
    assert.ok(
      await page.evaluate(opener => __padTest.focus()?.matches(opener), control),
      `${layer} leads back to ${control}`,
    );
  }

  async function nextView(name: string, shown: string) {
    await press('r1');
    await page.waitForSelector(`#view-${name} ${shown}`, { visible: true });
  }

  return { page, pad, press, use, visit, nextView };
}

const withLibrary = { storage: { ...madeUpLibrary(), 'zolvarin-settings-v1': SETTINGS } };

test('the views, and the windows that open from them', async () => {
  const { page, press, use, visit, nextView } = await sitDown(withLibrary);
  await visit('#btn-customize', 'editor-modal');
  await visit('#btn-dice-home', 'dice-modal');
  await visit('.news-card', 'news-modal');

  await nextView('whatsnew', '.wn-card:not(.wn-skeleton)');
  await visit('.wn-card', 'news-modal');

  await nextView('collections', '.coll-group');
  await use('.coll-group');
  await visit('#lib-shelves .lib-tile', 'detail-modal');

  await nextView('library', '.lib-tile');
  await visit('#lib-grid .lib-tile', 'detail-modal', () => visit('#dt-customize', 'editor-modal'));
  await use('#lib-f-status + .dd-wrap .dd-btn');
  await press('down', 'down', 'cross');
  assert.equal(await page.$eval('#lib-f-status', list => (list as HTMLSelectElement).selectedIndex), 1);
  await visit('#btn-add-game', 'addgame-modal');

  await nextView('apps', '.app-tile');
  await visit('#btn-add-app', 'app-modal');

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

  const insideTab: Record<string, () => Promise<void>> = {
    steam: () => visit('#btn-steam-session', 'steam-login-modal'),
    import: () => visit('#btn-import-add-manual', 'manual-choice-modal'),
    about: () => visit('#btn-about-notes', 'notes-modal'),
  };
  await visit('#btn-settings', 'settings-modal', async () => {
    for (const tab of await page.$$eval('.set-tab', tabs =>
      tabs.map(one => (one as HTMLElement).dataset.setTab ?? ''),
    )) {
      await page.waitForSelector(`.set-tab[data-set-tab="${tab}"][aria-selected="true"]`);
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
    await press('down', 'down', 'circle');
    await page.waitForSelector('#view-home', { visible: true });
  }
});

test('a newcomer goes through the wizard and imports the games', async () => {
  const { page, use } = await sitDown({ firstRun: true, storage: { 'zolvarin-settings-v1': SETTINGS } });
  await page.waitForSelector('#setup-wizard.open');
  for (let step = 0; step < 3; step++) await use('#wiz-next');
  await use('#wiz2-btn-import-scan');
  await use('#wiz2-btn-import-add:enabled');
  await page.waitForFunction('document.getElementById("wiz2-import-status").textContent.startsWith("Imported")');
  for (let step = 0; step < 3; step++) await use('#wiz-next');
  assert.deepEqual(await openLayers(page), []);
});
