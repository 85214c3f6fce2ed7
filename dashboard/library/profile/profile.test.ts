/*
 * Drives the profile card and the chip in the top bar through a real page. The first test saves a
 * name and an uploaded picture, removes the picture and abandons an edit, and each step relies on
 * what the one before it stored. The second opens a page with a saved key and profile name and
 * follows the chip to its address.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';
import { choose, isSeen, sizeOf, stored, textOf, typedIn } from '../testing.ts';

test('the name and picture that the user saves show in the top bar', async () => {
  const { page, close, errors } = await openPage({ reducedMotion: true });
  assert.match(await textOf(page, '#profile-wrap'), /^\s*User\s+U\s*$/);
  await page.click('#btn-settings');
  await page.click('[data-set-tab="profile"]');
  await page.type('#profile-name', ' mara ');

  // the picture comes while the name is typed but not saved
  await choose(page, '#profile-pic-file', async () => {
    const picture = new OffscreenCanvas(1024, 512);
    picture.getContext('2d')?.fillRect(0, 0, 9, 9);
    return new File([await picture.convertToBlob()], 'me.png');
  });
  // The picture is shrunk asynchronously, so a click on Save before this message would store the
  // name without it.
  await page.waitForFunction(() => document.querySelector('#profile-status')?.textContent?.startsWith('Picture ready'));
  // Choosing a picture stores nothing, and neither does the name typed before it.
  assert.equal((await stored(page, 'settings')).profileName, undefined);
  await page.click('#profile-save');

  assert.equal(await textOf(page, '#profile-name-display'), 'mara');
  // The 1024×512 picture is scaled to fit 256×256 with its proportions kept, and the PNG has
  // become a JPEG.
  assert.equal(await sizeOf(page, (await stored(page, 'settings')).profilePic), '256×128 image/jpeg');

  // Chrome tells nothing when the file that a picker still holds is chosen again.
  assert.equal(await page.$eval('#profile-pic-file', picker => (picker as HTMLInputElement).value), '');
  await page.click('#profile-pic-remove');
  assert.equal((await stored(page, 'settings')).profilePic, '');
  assert.equal(await isSeen(page, '#avatar-img'), false);
  assert.equal(await textOf(page, '#avatar-letter'), 'M');

  // An edit that was not saved is gone when Settings opens again, and the field holds the stored
  // name.
  await page.type('#profile-name', 'not saved');
  await page.click('#profile-pic-url');
  await page.keyboard.press('Escape');
  await page.locator('#btn-settings').click();
  assert.equal(await typedIn(page, '#profile-name'), 'mara');
  assert.deepEqual(errors, []);
  await close();
});

test('the chip leads to the Steam profile, once one is known', async () => {
  const { page, close } = await openPage({
    reducedMotion: true,
    storage: { 'zolvarin-settings-v1': { steamKey: 'made-up', steamProfile: 'mara & co' } },
  });
  assert.ok(await page.$eval('#profile-wrap', chip => chip.classList.contains('link')));
  await page.click('#profile-pic-btn');
  const address = await page.$eval('webview', view => view.getAttribute('src'));
  // The typed text is neither an address nor a SteamID64, so it is taken as the name in an /id/
  // address, with its spaces and its ampersand encoded.
  assert.equal(address, 'https://steamcommunity.com/id/mara%20%26%20co');
  await close();
});
