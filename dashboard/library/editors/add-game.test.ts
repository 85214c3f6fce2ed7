import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage } from '../../../tests/page.ts';
import { choose, isSeen, sizeOf, stored, textOf, typedIn } from '../testing.ts';

/** Only "Browse…" answers, and only when the test says which file was picked. */
const slowPicker = () => ({
  isDesktop: true,
  // The promise stays open until the page calls `pick`, which lets a test close the window while
  // the picker is still up. A further click on Browse replaces `pick`, so it answers the latest
  // request.
  pickExe: () =>
    new Promise(resolve => {
      Object.assign(globalThis, { pick: (path: string) => resolve({ ok: true, path }) });
    }),
});

let page: Page;
let errors: string[];

before(async () => {
  ({ page, errors } = await openPage({ reducedMotion: true, desktop: slowPicker }));
  await page.click('#tab-library');
});

async function openAddGame() {
  await page.click('#btn-add-game');
  // The window focuses the name field from a timer, 40 ms after opening. Keys sent earlier would
  // miss the field.
  await page.waitForFunction(() => document.activeElement?.id === 'ag-name');
}

const says = (words: string) =>
  page.waitForFunction(text => document.querySelector('#ag-status')?.textContent?.includes(text), {}, words);

const newest = async () => (await stored(page, 'custom-games')).at(-1);

test('a game added by hand joins the Library', async () => {
  await openAddGame();
  // Blanks count as no name. That also leaves the name to be filled in from the picked program
  // further down.
  await page.keyboard.type('   ');
  await page.click('#ag-save');
  await says('Give the game a name first.');

  await page.click('#ag-exe-browse');
  // The backslashes are unescaped twice, once here and once in the page, so four of them end up as
  // one.
  await page.evaluate("pick('D:\\\\Games\\\\Wanderer\\\\Wanderer-Win64-Shipping.exe')");
  await says('Executable picked.');
  await page.type('#ag-hours', '12.5');
  await page.click('#ag-save');
  assert.equal(await isSeen(page, '#addgame-modal'), false);
  await page.waitForSelector('.lib-tile');
  assert.match(await textOf(page, '.lib-tile'), /Wanderer.*12\.5 hours/);
  // The id is made from the clock and a random number, so it is blanked before comparing.
  assert.deepEqual(
    { ...(await newest()), id: '' },
    {
      id: '',
      name: 'Wanderer',
      platform: 'other',
      launchUrl: '',
      exe: 'D:\\Games\\Wanderer\\Wanderer-Win64-Shipping.exe',
      installDir: 'D:\\Games\\Wanderer',
      steamAppid: null,
      installed: true,
      hours: '12.5',
      coverUrl: '',
      grad: 'grad-gold',
    },
  );

  // a whole drive is no install folder: everything on it would count as the game
  await openAddGame();
  await page.type('#ag-name', 'Rooted');
  // The quotes must go before the folder is worked out: C:\rooted.exe lies directly on the drive,
  // which gives an empty installDir.
  await page.type('#ag-exe', '"C:\\rooted.exe"');
  await page.click('#ag-save');
  const { exe, installDir } = await newest();
  assert.deepEqual([exe, installDir], ['C:\\rooted.exe', '']);
});

test('a file picked for an earlier opening does not reach the next one', async () => {
  await openAddGame();
  await page.click('#ag-exe-browse');
  await page.keyboard.press('Escape');
  await openAddGame();
  // This answers the request of the first opening. Closing and opening again have raised the
  // counter by two since then, so the path is dropped.
  await page.evaluate("pick('D:\\\\Old\\\\Old.exe')");
  assert.deepEqual([await typedIn(page, '#ag-exe'), await typedIn(page, '#ag-name')], ['', '']);
  await page.keyboard.press('Escape');
});

test('a picked picture is made small, or refused in words', async () => {
  await openAddGame();
  await page.keyboard.type('Photo');
  await choose(page, '#ag-file', async () => new File(['GIF89a and then nothing'], 'broken.gif'));
  await says("can't be shown");

  await choose(page, '#ag-file', async () => {
    const twoFrames =
      'R0lGODlhAQABAIAAAAAAAP///yH/C05FVFNDQVBFMi4wAwEAAAAh+QQAZAAAACwAAAAAAQABAAACAkQBACH5BABkAAAALAAAAAABAAEAAAICTAEAOw==';
    return new File([Uint8Array.from(atob(twoFrames), letter => letter.charCodeAt(0))], 'animated.gif');
  });
  await says('Cover uploaded.');

  await choose(page, '#ag-file', async () => {
    // 5774 × 8660 is about 50 million pixels. Fitted into a square of 720, the height shrinks to
    // 720 and the width to 5774 × 720 / 8660, about 480.
    const megapixels50 = new OffscreenCanvas(5774, 8660);
    megapixels50.getContext('2d')?.fillRect(0, 0, 4000, 4000);
    return new File([await megapixels50.convertToBlob({ type: 'image/jpeg' })], 'photo.jpg');
  });
  // The status line can't be waited for here, since it still says "Cover uploaded." from the file
  // before.
  await page.waitForFunction(
    () => (document.querySelector('#ag-preview-img') as HTMLImageElement | null)?.naturalHeight === 720,
  );
  await page.click('#ag-save');
  assert.equal(await sizeOf(page, (await newest()).coverUrl), '480×720 image/jpeg');
});

test('what was typed survives a full storage and a reload', async () => {
  await openAddGame();
  await page.keyboard.type('Paper Moon');
  await page.click('#ag-installed');
  await page.evaluate(() => {
    // Fills the storage with ever smaller pieces: each failed write halves the size, from
    // 4,000,000 letters down to 15, so that even a short record no longer fits.
    for (let size = 4_000_000; size > 10; size /= 2) {
      try {
        for (;;) localStorage.setItem(`filler-${Math.random()}`, 'x'.repeat(size));
      } catch {}
    }
  });
  await page.click('#ag-save');
  await says('could not be saved');
  // The failed save must leave the list as it was, with the game of the test before at its end.
  assert.equal((await newest()).name, 'Photo');

  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith('filler')) localStorage.removeItem(key);
  });
  assert.equal(await typedIn(page, '#ag-name'), 'Paper Moon');
  await page.click('#ag-save');
  const { name, installed } = await newest();
  assert.deepEqual([name, installed], ['Paper Moon', false]);
  // The errors were gathered since the page was opened, so this speaks for the earlier tests too.
  assert.deepEqual(errors, []);
});
