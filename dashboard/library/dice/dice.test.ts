import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage } from '../../../tests/page.ts';

/**
 * Launches nothing, but notes on window the game's name and whether the dice window was still open
 * at that moment.
 */
const desktop = () => ({
  launchGame: async (request: { name: string }) => {
    const isOpen = document.getElementById('dice-modal')?.classList.contains('open');
    Object.assign(window, { launched: `${request.name}, window ${isOpen ? 'open' : 'closed'}` });
    return { ok: true };
  },
});

const textOf = (page: Page, id: string) => page.$eval(`#${id}`, element => element.textContent);
const isSeen = (page: Page, id: string) =>
  page.$eval(`#${id}`, element => element.checkVisibility({ visibilityProperty: true }));
/**
 * The rolling class goes when the timer reveals the pick, so this waits for the end of a roll.
 */
const settled = (page: Page) => page.waitForSelector('#dice-modal.open .dice-panel:not(.rolling)');

test('the dice pick from the whole library, never the same game twice in a row', async () => {
  const { page, errors, close } = await openPage({
    reducedMotion: true,
    desktop,
    storage: {
      'zolvarin-setup-done-v1': '1',
      'zolvarin-custom-games-v1': [
        { id: 'a', name: 'amber', platform: 'epic', hours: '12.5', exe: 'C:\\a.exe' },
        { id: 'b', name: 'Birch', exe: 'C:\\b.exe', coverUrl: 'https://art.invalid/birch.jpg' },
      ],
    },
  });
  // Click and check run in one go inside the page, so the roll's timer cannot end between them.
  const hidden = page.evaluate(() => {
    document.getElementById('btn-dice-home')?.click();
    return !document.getElementById('dice-title')?.checkVisibility({ visibilityProperty: true });
  });
  assert.ok(await hidden, 'the pick hides while the dice roll');
  const picks: string[] = [];
  for (let roll = 0; roll < 4; roll++) {
    await settled(page);
    await page.waitForSelector('#dice-cover-grad', { visible: true });
    const parts = ['dice-title', 'dice-cover-grad', 'dice-meta'].map(id => textOf(page, id));
    picks.push((await Promise.all(parts)).join(' | '));
    // Also pressed after the fourth reading, which is why the roll must settle again below.
    await page.click('#dice-again');
  }
  const both = ['amber | A | 12.5 hours  •  Epic Games', 'Birch | B | Not tracked  •  Other'];
  assert.deepEqual([...new Set(picks)].sort(), both.sort());
  // With two games the picks run A, B, A, B or the reverse, so the first pair equals the second.
  assert.deepEqual(picks.slice(0, 2), picks.slice(2), 'two games take turns');

  // The keyboard stands on "Roll again"; Play is one step back.
  await settled(page);
  await page.keyboard.down('Shift');
  await page.keyboard.press('Tab');
  await page.keyboard.up('Shift');
  const picked = await textOf(page, 'dice-title');
  await page.keyboard.press('Enter');
  await page.waitForFunction(() => 'launched' in window);
  // Proves the order in playPick: the window was closed before the launch began.
  assert.equal(await page.evaluate('launched'), `${picked}, window closed`);
  assert.deepEqual(errors, []);
  await close();
});

test('without games the dice stay where they are; Escape takes them away', async () => {
  const { page, close } = await openPage({ reducedMotion: true, storage: { 'zolvarin-setup-done-v1': '1' } });
  await page.click('#btn-dice-home');
  assert.equal(await isSeen(page, 'dice-modal'), false);
  await close();

  // A single game has no other to give way to, so the second roll must pick it again.
  const one = await openPage({
    reducedMotion: true,
    storage: { 'zolvarin-custom-games-v1': [{ id: 'a', name: 'Amber' }], 'zolvarin-setup-done-v1': '1' },
  });
  await one.page.click('#btn-dice-home');
  await settled(one.page);
  await one.page.click('#dice-again');
  await settled(one.page);
  assert.equal(await textOf(one.page, 'dice-title'), 'Amber');
  await one.page.keyboard.press('Escape');
  assert.equal(await isSeen(one.page, 'dice-modal'), false);
  await one.close();
});
