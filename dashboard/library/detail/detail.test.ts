/*
 * Drives the detail window in a browser page, from a stored library to what is shown and stored
 * afterwards. Each test opens a page of its own with its own storage, so none depends on what
 * another left behind. The first walks through the controls for a Steam game, the second shows
 * what changes for a game from elsewhere, and the third cuts and restores the network to see
 * pictures loaded again. Within a test the steps build on each other, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage } from '../../../tests/page.ts';
import { showing } from '../../../tests/reading.ts';
import { isSeen, stored, textOf } from '../testing.ts';

/**
 * Game 70 has no hours in its own record and takes them from the hours map. Its title contains
 * markup, which has to show up as plain text. The custom game x1 gets the key "custom-x1" in the
 * page.
 */
const LIBRARY = {
  'zolvarin-steam-sync-v1': {
    hours: { 70: '1,204.5 hrs' },
    added: [
      { appid: 70, title: 'Orbit <b>Nine</b>', hours: '' },
      { appid: 80, title: 'Salt Road', hours: '' },
    ],
  },
  'zolvarin-custom-games-v1': [{ id: 'x1', name: 'Paper Moon', platform: 'epic', hours: '0.5' }],
  'zolvarin-collections-v1': [{ id: 'coll-a', name: 'Evenings', games: ['80'], sort: 'name' }],
  'zolvarin-setup-done-v1': '1',
};

const toastOf = (page: Page) => textOf(page, '#toast');

test('a tile opens its game, whose window keeps what the user says of it', async () => {
  const { page, close, errors } = await openPage({ reducedMotion: true, storage: LIBRARY });
  await page.click('#tab-library');
  await page.waitForSelector('.lib-tile[data-game-key="70"]');
  await page.focus('.lib-tile[data-game-key="70"]');
  // Opened by keyboard on purpose: the focus on this tile is what closing the window has to
  // restore at the end.
  await page.keyboard.press('Enter');

  assert.equal(await textOf(page, '#dt-title'), 'Orbit <b>Nine</b>');
  assert.equal(await textOf(page, '#dt-hours'), '1,204.5 hours');
  assert.equal(await textOf(page, '#dt-platform'), 'Steam');
  assert.ok(await isSeen(page, '#dt-community'));
  // The news answer comes later than the rest of the window, so this waits for the note instead of
  // reading it once.
  await showing(page, '#dt-news-empty', 'News & events could not be loaded just now.');

  await page.click('#dt-inst');
  // Stored values are checked beside the visible ones, since a control could repaint without
  // saving.
  assert.equal((await stored(page, 'installed'))['70'], true);
  assert.equal(await page.$eval('#dt-inst', button => button.getAttribute('aria-pressed')), 'true');
  await page.click('#dt-pin');
  assert.deepEqual(await stored(page, 'pins'), ['70']);
  assert.equal(await textOf(page, '#dt-pin-label'), 'Unpin from Home');
  await page.click('#dt-stars [aria-label="Rate 4 stars"]');
  assert.deepEqual(await stored(page, 'ratings'), { 70: 4 });
  assert.equal((await page.$$('#dt-stars .on')).length, 4);

  // The first option is still selected and has an empty value, so the press must only bring up the
  // hint.
  await page.click('#dt-coll-add');
  assert.equal(await toastOf(page), 'Choose a collection first.');
  // The native select is worked through the drop-down that stands right after it.
  await page.click('#dt-coll-select + .dd-wrap .dd-btn');
  // The options are the prompt and "Evenings", so the last one is the collection.
  await page.locator('#detail-modal .dd-menu:not(.hidden) .dd-opt:last-child').click();
  await page.click('#dt-coll-add');
  // The new game goes to the end: the collection held 80 and now holds 80, 70.
  assert.deepEqual((await stored(page, 'collections'))[0].games, ['80', '70']);
  assert.equal(await textOf(page, '#dt-coll-select + .dd-wrap .dd-label'), 'Already in every collection');
  // The only chip belongs to "Evenings", so its button undoes the step above and leaves 80 alone.
  await page.click('#dt-coll-chips button');
  assert.deepEqual((await stored(page, 'collections'))[0].games, ['80']);

  await page.keyboard.press('Escape');
  assert.equal(await isSeen(page, '#detail-modal'), false);
  // The installed, pin and rating changes may have rebuilt the tile, so the focus is checked by
  // game key and not by element.
  assert.equal(await page.evaluate(() => (document.activeElement as HTMLElement).dataset.gameKey), '70');
  assert.deepEqual(errors, []);
  await close();
});

// Two games are pinned, each with a song of its own, so the song named at the end tells whose
// music is set.
test('a game from elsewhere offers nothing of Steam, and keeps its music when it is unpinned', async () => {
  const { page, close } = await openPage({
    reducedMotion: true,
    storage: {
      ...LIBRARY,
      'zolvarin-collections-v1': [],
      'zolvarin-pins-v1': ['custom-x1', '80'],
      'zolvarin-settings-v1': { hoverMusic: false },
      'zolvarin-overrides-v1': {
        'custom-x1': { musicYt: 'v1', musicYtName: 'Moon' },
        80: { musicYt: 'v2', musicYtName: 'Salt' },
      },
    },
  });
  await page.click('#tab-library');
  await page.locator('.lib-tile[data-game-key="custom-x1"]').click();
  assert.equal(await textOf(page, '#dt-platform'), 'Epic Games');
  assert.equal(await isSeen(page, '#dt-community'), false);
  assert.equal(await textOf(page, '#dt-ach-note'), 'Achievements are only available for Steam games.');
  assert.match(await textOf(page, '#dt-news-empty'), /isn't on Steam/);
  assert.ok(await isSeen(page, '#dt-news-empty'));
  assert.match(await textOf(page, '#dt-coll-hint'), /^No collections yet/);
  assert.equal(await isSeen(page, '#dt-coll-add'), false);
  // Unpinning custom-x1 leaves 80 as the only pin. "Moon" must still be named, not "Salt", since
  // the window is still open on the first game.
  await page.click('#dt-pin');
  assert.deepEqual(await stored(page, 'pins'), ['80']);
  assert.equal(await textOf(page, '#music-track'), 'Moon');
  await close();
});

test("a game's pictures that could not be loaded are tried again when its window opens or the network returns", async () => {
  const pictured = (id: string) => ({
    id,
    name: `Game ${id}`,
    heroUrl: `https://${id}.example/hero.svg`,
    logoUrl: `https://${id}.example/logo.svg`,
  });
  const { page, close } = await openPage({
    reducedMotion: true,
    storage: { ...LIBRARY, 'zolvarin-custom-games-v1': ['x1', 'x2'].map(pictured) },
  });
  // Read anew at each request, so flipping it switches the network on or off in the middle of the
  // test.
  let isOnline = false;
  await page.setRequestInterception(true);
  page.on('request', request => {
    const body = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="3"/>';
    void (isOnline ? request.respond({ contentType: 'image/svg+xml', body }) : request.abort());
  });
  const open = (id: string) => page.locator(`.lib-tile[data-game-key="custom-${id}"]`).click();
  // Both pictures hidden means that hero and logo have each run out of addresses.
  const failed = () => page.waitForSelector('.dt-scroll:has(#dt-hero-img.hidden):has(#dt-logo.hidden)');
  // The width of 9 is that of the SVG served above, which proves that the picture really loaded
  // and is not just visible.
  const areShown = () =>
    page.waitForFunction(
      "[...document.querySelectorAll('#dt-hero-img, #dt-logo')].every(image => image.checkVisibility() && image.naturalWidth === 9)",
    );
  await page.click('#tab-library');
  await open('x1');
  await failed();
  await page.keyboard.press('Escape');
  isOnline = true;
  // First way back: the same game is opened again, with the same addresses as before, so an
  // unchanged src must not prevent a new load.
  await open('x1');
  await areShown();
  await page.keyboard.press('Escape');

  // Second way back needs x2, whose pictures have not been loaded yet. The window stays open and
  // only the online event may bring them.
  isOnline = false;
  await open('x2');
  await failed();
  isOnline = true;
  await page.evaluate(() => dispatchEvent(new Event('online')));
  await areShown();
  await close();
});
