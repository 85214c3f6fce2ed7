/*
 * Checks the shop menu and the single web view in a browser page. The first test opens the menu
 * and ends it in different ways, by mouse and by keyboard. The second is one long story: store
 * picks, pop-ups and a community page load into the same view, and each step starts from the
 * address that the last one left. The scripted desktop puts the page's pop-up handler on the
 * window as `popup`, so that the test can play the host.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { type OpenedPage, openPage } from '../../tests/page.ts';

/**
 * Gives a boolean only where the menu's class and the button's aria-expanded agree. Otherwise it
 * gives a text, which equals neither true nor false and so fails either expectation.
 */
const isMenuOpen = (page: Page) =>
  page.$eval('#btn-shop', button => {
    // A menu that is not in the page counts as closed.
    const open = document.getElementById('shop-menu')?.classList.contains('open') ?? false;
    return open === (button.getAttribute('aria-expanded') === 'true') ? open : 'menu and button disagree';
  });

async function pick(page: Page, key: string) {
  await page.click('#btn-shop');
  await page.locator(`[data-shop=${key}]`).click();
}

test('the menu closes with the next thing the user does', async () => {
  const { page, close } = await openPage({ reducedMotion: true });
  const open = async () => {
    await page.click('#btn-shop');
    assert.equal(await isMenuOpen(page), true);
  };
  // Each way must leave the menu closed, since the next round opens it with a click on the same
  // button, which toggles.
  const ends: Record<string, () => Promise<unknown>> = {
    'the button again': () => page.click('#btn-shop'),
    // The blur event in the last entry stands in for the focus moving into the web view, where the
    // page would not hear the click itself.
    Escape: () => page.keyboard.press('Escape'),
    'another view': () => page.click('#tab-library'),
    'the shown store takes the focus': () => page.evaluate(() => dispatchEvent(new Event('blur'))),
  };
  for (const [name, end] of Object.entries(ends)) {
    await open();
    await end();
    assert.equal(await isMenuOpen(page), false, name);
  }
  assert.equal(await page.$eval('#tab-library', tab => tab.className), 'tab active');

  await open();
  const item = await page.locator('[data-shop=epic]').waitHandle();
  const box = await item.boundingBox();
  assert.ok(box);
  // Pressed five pixels inside the item and released 300 below its top: neither closes the menu.
  await page.mouse.move(box.x + 5, box.y + 5);
  await page.mouse.down();
  await page.mouse.move(box.x, box.y + 300);
  await page.mouse.up();
  assert.equal(await isMenuOpen(page), true, 'a press that began inside');

  await page.keyboard.press('Escape');
  await page.focus('#btn-shop');
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  assert.equal(await page.evaluate(() => (document.activeElement as HTMLElement).dataset.shop), 'xbox');
  await page.keyboard.press('Escape');
  // Escape must give the focus back to the button, or keyboard users would lose their place.
  assert.equal(await page.evaluate(() => document.activeElement?.id), 'btn-shop');
  await close();
});

/** What the view holds: its address, the colour behind the top bar, whether the shop button is lit. */
const shown = ({ page }: OpenedPage) =>
  page.evaluate(() => [
    document.getElementById('shop-webview')?.getAttribute('src'),
    document.getElementById('shop-top-fill')?.style.background,
    document.getElementById('btn-shop')?.classList.contains('on'),
  ]);

test('a store keeps the page browsed to, until another feature opens one', async () => {
  const opened = await openPage({
    reducedMotion: true,
    storage: {
      'zolvarin-steam-sync-v1': { added: [{ title: 'Ember Tide', appid: 570, hours: '' }] },
      'zolvarin-pins-v1': ['570'],
    },
    desktop: () => ({
      onShopWebviewOpen: (popup: (url: string) => void) => Object.assign(window, { popup }),
    }),
  });
  const { page } = opened;
  // JSON.stringify turns the address into a quoted literal, so it can stand in the script.
  const popup = (url: string) => page.evaluate(`popup(${JSON.stringify(url)})`);
  // The browser reports colours in decimal: #171d29 from SHOPS is 23, 29, 41, and #1b2838 from
  // COMMUNITY_TOP is 27, 40, 56.
  const [steamTop, communityTop] = ['rgb(23, 29, 41)', 'rgb(27, 40, 56)'];

  // No view exists yet, and a pop-up does not make one: loadInShop then does nothing.
  await popup('https://early.example/');
  assert.equal(await page.$('#shop-webview'), null);

  await pick(page, 'steam');
  assert.deepEqual(await shown(opened), ['https://store.steampowered.com', steamTop, true]);
  await popup('http://store.example/offer');
  // None of these is https after shopHttps, so each must leave the offer page in place.
  for (const refused of ['', 'about:blank', 'file:///C:/secret.txt', 'javascript:alert(1)', 'steam://run/1']) {
    await popup(refused);
  }
  await page.click('#tab-home');
  assert.equal(await page.$eval('#shop-webview', view => (view as HTMLElement).style.visibility), 'hidden');
  // currentShop is still steam, so the pick shows the view without loading: the offer stays, with
  // http raised to https.
  await pick(page, 'steam');
  assert.deepEqual(await shown(opened), ['https://store.example/offer', steamTop, true]);

  await page.click('#tab-home');
  await page.locator('#hub-community').click();
  assert.deepEqual(await shown(opened), ['https://steamcommunity.com/app/570', communityTop, false]);
  // openCommunity set currentShop to null, so the same pick now loads the store's home.
  await pick(page, 'steam');
  assert.deepEqual(await shown(opened), ['https://store.steampowered.com', steamTop, true]);

  await page.setViewport({ width: 1280, height: 720 });
  // The height is innerHeight less the top, so the bottom edge meets 720 once the resize has been
  // laid out.
  await page.waitForFunction(() => document.getElementById('shop-webview')?.getBoundingClientRect().bottom === 720);
  const box = await page.$eval('#shop-webview', view => view.getBoundingClientRect().toJSON());
  const bar = await page.$eval('.topbar', view => view.getBoundingClientRect().bottom);
  assert.deepEqual([box.left, box.top, box.width], [0, Math.round(bar), 1280]);
  assert.deepEqual(opened.errors, []);
  await opened.close();
});
