// What the user sees of a storage that is full or holds odd things.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { libraryOf } from './library.ts';
import { openPage } from './page.ts';

test('a pin that finds no room is not shown as made', async () => {
  const storage = libraryOf(3);
  const { page } = await openPage({ storage, reducedMotion: true });
  await page.click('#tab-library');
  await page.locator('.lib-tile[data-game-key="1002"]').hover();
  await page.evaluate(own => {
    // A cache would make room, and the page has had time to write some.
    for (const key of Object.keys(localStorage)) if (!own.includes(key)) localStorage.removeItem(key);
    for (let size = 2 ** 22, filler = ''; size >= 1; size /= 2) {
      try {
        localStorage.setItem('filler', filler + 'x'.repeat(size));
        filler += 'x'.repeat(size);
      } catch {
        // a smaller piece may still fit
      }
    }
  }, Object.keys(storage));
  await page.locator('[data-pin-key="1002"]').click();
  const shown = await page.evaluate(() =>
    ['#toast', '[data-pin-key="1002"]'].map(part => document.querySelector(part)?.textContent),
  );
  assert.deepEqual(shown, ["This could not be saved: the hub's storage is full.", 'Pin']);
});

test('a collection opens and closes whatever its id holds', async () => {
  const storage = { ...libraryOf(3), 'zolvarin-collections-v1': [{ id: 'a"]b', name: 'Odd', games: [] }] };
  const { page } = await openPage({ storage, reducedMotion: true });
  await page.click('#tab-collections');
  await page.locator('.coll-group').click();
  await page.locator('.coll-back').click();
  await page.waitForSelector('.coll-group:focus');
});
