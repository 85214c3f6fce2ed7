// The page with Large text on a small screen, where the page's pixels and the window's differ and room is short.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { libraryOf } from './library.ts';
import { openPage } from './page.ts';

const open = (textSize: string, games: number) =>
  openPage({
    width: 1280,
    height: 720,
    reducedMotion: true,
    storage: { ...libraryOf(games), 'zolvarin-settings-v1': { textSize, profileName: 'Kimberly' } },
  });

const boxOf = async (page: Page, selector: string) =>
  (await (await page.$(selector))?.boundingBox()) ?? assert.fail(selector);

const allInSightAreFilled = (page: Page) =>
  page.waitForFunction(() => {
    const inSight = [...document.querySelectorAll('#lib-grid .lib-tile')].filter(tile => {
      const { top, bottom } = tile.getBoundingClientRect();
      return bottom > 0 && top < innerHeight;
    });
    return inSight.length > 0 && inSight.every(tile => tile.childElementCount > 0);
  });

test('far down a long Library the tiles show, and the thumb stays under the pointer', async () => {
  const { page } = await open('large', 900);
  await page.click('#tab-library');
  await page.waitForFunction(() => document.querySelectorAll('#lib-grid .lib-tile').length === 900);
  await page.waitForFunction(() => document.getElementById('page-scroll-thumb')?.offsetHeight === 40);
  await page.mouse.move(1275, 300);
  const thumb = await boxOf(page, '#page-scroll-thumb');
  await page.mouse.move(thumb.x + thumb.width / 2, thumb.y + 10);
  await page.mouse.down();
  await page.mouse.move(thumb.x + thumb.width / 2, thumb.y + 410);
  await page.mouse.up();
  await page.waitForFunction(() => scrollY > 10_000);
  await allInSightAreFilled(page);
  assert.ok(Math.abs((await boxOf(page, '#page-scroll-thumb')).y - thumb.y - 400) < 4);

  await page.setViewport({ width: 1280, height: 2600 });
  await allInSightAreFilled(page);
});

test('Play is on the first screen, and the top bar holds all its controls', async () => {
  for (const textSize of ['standard', 'large']) {
    const { page } = await open(textSize, 30);
    const play = await boxOf(page, '#play-btn');
    assert.ok(play.y + play.height <= 720, textSize);

    await page.evaluate(() => {
      for (const control of document.querySelectorAll('.topbar :is(.tab, .round-btn)'))
        control.classList.remove('hidden');
      document.documentElement.classList.add('has-desktop');
      document.body.classList.remove('fullscreen-mode');
    });
    if (textSize === 'standard') assert.ok((await boxOf(page, '#profile-name-btn')).width > 60);
    for (const width of [1024, 1152, 1280, 1366, 1440, 1600, 1760, 1920]) {
      await page.setViewport({ width, height: 720 });
      const [bar, close, tabs, shop] = await Promise.all(
        ['.topbar', '#win-close', '#tab-dailies', '#btn-shop'].map(part => boxOf(page, part)),
      );
      assert.ok(bar && close && tabs && shop);
      assert.ok(close.x + close.width <= bar.x + bar.width && tabs.x + tabs.width <= shop.x, `${textSize} at ${width}`);
    }
  }
});

test('the actions of the detail window keep to one row', async () => {
  const { page } = await open('large', 30);
  await page.click('#tab-library');
  await page.locator('.lib-tile').click();
  await page.$eval('#dt-watch', link => link.classList.remove('hidden'));
  await page.$eval('#dt-watch-label', label => label.replaceChildren('Watch on YouTube'));
  const [panel, play, customize] = await Promise.all(
    ['.detail-panel', '#dt-play', '#dt-customize'].map(part => boxOf(page, part)),
  );
  assert.ok(panel && play && customize);
  assert.ok(customize.y < play.y + play.height && customize.x + customize.width < panel.x + panel.width - 40);
});
