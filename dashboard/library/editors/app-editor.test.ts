/*
 * Checks the App editor in a browser page, from the fields and pictures it shows to the entry that
 * ends up in storage. Every test opens its own page with the same two apps and a host whose icons
 * wait for a signal. That makes the order of late and timely answers something a test can decide.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage } from '../../../tests/page.ts';
import { choose, sizeOf, stored, textOf, typedIn } from '../testing.ts';

/**
 * Larkpost comes with a picked background, so a test can see it kept or dropped. Wavelorn has the
 * line "Custom app", which gives way to a better one on save if its field is empty.
 */
const PROGRAMS = {
  'zolvarin-apps-v1': [
    { title: 'Larkpost', sub: 'Mail', exe: 'C:\\Larkpost.exe', heroPick: 'https://art.invalid/mine.jpg' },
    { title: 'Wavelorn', sub: 'Custom app' },
  ],
  'zolvarin-settings-v1': { sgdbKey: 'made-up', sgdbKeySet: true },
};

/** Programs give their icon when the test says so; SteamGridDB knows one picture of everything. */
const slowIcons = () => {
  // A queue: each request for an icon waits at its end, and `giveIcon` answers the one that has
  // waited longest.
  const waiting: ((icon: string) => void)[] = [];
  const brand = { name: 'Wavelorn Pro', publisher: 'Tideglass', homepage: 'https://wavelorn.example' };
  const picture = { id: 1, url: 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=' };
  Object.assign(globalThis, { giveIcon: (icon: string) => waiting.shift()?.(icon) });
  return {
    isDesktop: true,
    getFileIcon: () => new Promise(resolve => waiting.push(icon => resolve({ ok: true, icon }))),
    lookupAppBrand: async () => ({ ok: true, ...brand }),
    sgdbApi: async (path: string) => {
      // The search returns a game with the very name that was looked for, so there is always a
      // match. Any other path gets the one picture.
      const data = path.startsWith('/search')
        ? [{ id: 7, name: decodeURIComponent(path.split('/').at(-1) ?? '') }]
        : [picture];
      return { ok: true, body: { success: true, data } };
    },
  };
};

const ICON = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

/**
 * Positions count from 1, as `nth-child` does.
 */
const editApp = (page: Page, position: number) => page.click(`#apps-row > :nth-child(${position}) .dots`);

test('an app is filled in from its program, and only by the newest answer', async () => {
  const { page, close, errors } = await openPage({ reducedMotion: true, storage: PROGRAMS, desktop: slowIcons });
  await page.click('#tab-apps');
  await editApp(page, 1);
  await page.click('#app-f-exe-autofill');
  // Closes the editor with the request for Larkpost's icon still waiting in the queue.
  await page.keyboard.press('Escape');

  await editApp(page, 2);
  await page.type('#app-f-exe', '"D:\\Wavelorn\\wavelorn.exe"');
  await page.click('#app-f-exe-autofill');
  // The first icon goes to the request made for Larkpost and must end up nowhere. The second goes
  // to Wavelorn, whose editor is open.
  await page.evaluate(`giveIcon('data:image/png;base64,late'); giveIcon('${ICON}')`);
  await page.waitForFunction(() => document.querySelector('#app-f-exe-note')?.textContent?.includes('Tideglass'));
  assert.equal(await typedIn(page, '#app-f-name'), 'Wavelorn', 'a name of the user stays');
  // With the line emptied, saving chooses one. "Custom app" doesn't count as the user's own, and
  // the catalog has filled in a link, so "Custom link" is expected.
  await page.$eval('#app-f-sub', field => Object.assign(field, { value: '' }));
  await page.click('#app-f-save');

  const [larkpost, { heroAuto, logoAuto, sgdbArtTried, ...wavelorn }] = await stored(page, 'apps');
  // Nothing of the late icon may have reached the app whose editor was closed.
  assert.equal(larkpost.iconData, undefined);
  assert.deepEqual(wavelorn, {
    title: 'Wavelorn',
    sub: 'Custom link',
    iconData: ICON,
    exe: 'D:\\Wavelorn\\wavelorn.exe',
    url: 'https://wavelorn.example',
  });
  assert.deepEqual(errors, []);
  await close();
});

test('a picture of an app’s card counts once the app is saved', async () => {
  const { page, close } = await openPage({ reducedMotion: true, storage: PROGRAMS, desktop: slowIcons });
  const picks = async () => {
    const [{ heroPick, logoPick }] = await stored(page, 'apps');
    return [heroPick, logoPick];
  };
  await page.click('#tab-apps');
  await editApp(page, 1);
  assert.equal(await textOf(page, '#app-ed-hero-current'), 'Current: your pick.');
  // Nobody clicks Search: opening a stored app with a key in the settings starts it.
  const thumb = await page.waitForSelector('#app-ed-logo-grid button');
  assert.equal(await textOf(page, '#app-ed-logo-note'), '1 result — click one to use it.');
  await thumb?.evaluate(button => button.click());
  assert.equal(await textOf(page, '#app-ed-logo-current'), 'On save: your pick will be used.');
  await page.keyboard.press('Escape');
  // Escape drops the staged logo, and the stored background is as before.
  assert.deepEqual(await picks(), ['https://art.invalid/mine.jpg', undefined]);

  await editApp(page, 1);
  await choose(page, '#app-ed-logo-file', async () => {
    // 300×200 already fits the box of 512×512, so the size is expected to stay.
    const logo = new OffscreenCanvas(300, 200);
    logo.getContext('2d')?.fillRect(0, 0, 9, 9);
    // Without a type, `convertToBlob` gives a PNG.
    return new File([await logo.convertToBlob()], 'logo.png');
  });
  // The upload is staged only after it has been shrunk; saving sooner would leave it out.
  await page.waitForFunction(() => document.querySelector('#app-ed-logo-current')?.textContent?.startsWith('On save'));
  await page.click('#app-ed-hero-reset');
  await page.click('#app-f-save');
  const [hero, logo] = await picks();
  // Going back to automatic removes the stored pick rather than keeping an empty one.
  assert.equal(hero, undefined);
  assert.equal(await sizeOf(page, logo), '300×200 image/png');

  await editApp(page, 1);
  await page.click('#app-f-delete');
  assert.deepEqual(
    (await stored(page, 'apps')).map(({ title }: { title: string }) => title),
    ['Wavelorn'],
  );
  await close();
});

test('the preview shows the letter of a name that came from the program', async () => {
  const { page } = await openPage({ reducedMotion: true, storage: PROGRAMS, desktop: slowIcons });
  await page.click('#tab-apps');
  await editApp(page, 1);
  await page.focus('#app-f-name');
  // Selecting and deleting with a key fires the input event that redraws the preview; setting the
  // value from code would not.
  await page.$eval('#app-f-name', field => (field as HTMLInputElement).select());
  await page.keyboard.press('Backspace');
  assert.equal(await textOf(page, '#app-f-preview-letter'), '?');
  await page.click('#app-f-exe-autofill');
  // No icon is given in this test. The name Larkpost is taken from the path before the icon is
  // waited for, so the letter must show while that request is still open.
  assert.equal(await textOf(page, '#app-f-preview-letter'), 'L');
});
