import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { libraryOf } from '../../../tests/library.ts';
import { type OpenedPage, openPage } from '../../../tests/page.ts';

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ storage: libraryOf(40), reducedMotion: true, width: 1280, height: 720 });
});

test('the page keeps its place behind a window', async () => {
  const { page } = opened;
  await page.click('#tab-library');
  await page.waitForSelector('.lib-tile');
  await page.evaluate(() => scrollTo(0, 200));
  await page.click('#btn-settings');
  await page.mouse.move(640, 400);
  await page.mouse.wheel({ deltaY: 400 });
  await page.keyboard.press('PageDown');
  await page.evaluate(async () => {
    for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame);
  });
  assert.equal(await page.evaluate(() => scrollY), 200);
  await page.keyboard.press('Escape');
});

test('of two open windows the later one in the page lies on top', async () => {
  const hidden = await opened.page.evaluate(() => {
    const windows = [...document.querySelectorAll<HTMLElement>('.modal')];
    for (const dialog of windows) dialog.classList.add('open');
    const isOnTop = (dialog: HTMLElement) => dialog.contains(document.elementFromPoint(innerWidth / 2, 2));
    const beneathOthers = windows.reverse().filter(dialog => {
      const onTop = isOnTop(dialog);
      dialog.classList.remove('open');
      return !onTop;
    });
    return beneathOthers.map(({ id }) => id);
  });
  assert.deepEqual(hidden, []);
});

test('the keys scroll a freshly opened window', async () => {
  const { page } = opened;
  for (const [openers, key] of [
    [['#tab-home', '#btn-settings', '[data-set-tab="appearance"]'], 'PageDown'],
    [['#tab-home', '#btn-customize'], 'ArrowDown'],
    [['#tab-library', '.lib-tile'], 'ArrowDown'],
  ] as const) {
    for (const opener of openers) await page.locator(opener).click();
    await page.keyboard.press(key);
    await page.waitForFunction(
      `[...document.querySelectorAll('[role="dialog"].open *')].some(part => part.scrollTop > 20)`,
    );
    await page.keyboard.press('Escape');
  }
});

/** The tab and the control that each window opens from. */
const WINDOWS = {
  'settings-modal': ['home', '#btn-settings'],
  overlay: ['home', '#btn-search'],
  'dice-modal': ['home', '#btn-dice-home'],
  'detail-modal': ['library', '.lib-tile'],
  'addgame-modal': ['library', '#btn-add-game'],
  'app-modal': ['apps', '#btn-add-app'],
} as const;

test('every window takes the keyboard in, keeps it, and gives it back where it was', async () => {
  const { page } = opened;
  const isAt = (selector: string) => page.evaluate(at => document.activeElement?.matches(at) ?? false, selector);
  for (const [id, [view, opener]] of Object.entries(WINDOWS)) {
    await page.click(`#tab-${view}`);
    await page.waitForSelector(opener, { visible: true });
    await page.focus(opener);
    await page.keyboard.press('Space');
    await page.waitForFunction(at => document.querySelector(`#${at}.open`)?.contains(document.activeElement), {}, id);

    const { name, modal } = (await page.accessibility.snapshot({ root: (await page.$(`#${id}`)) ?? undefined })) ?? {};
    assert.ok(name && modal, `${id} has a name and is modal`);
    await page.keyboard.down('Shift');
    await page.keyboard.press('Tab');
    await page.keyboard.up('Shift');
    assert.ok(await isAt(`#${id} *`), `the way back from the first control stays within ${id}`);
    await page.keyboard.press('Tab');
    assert.ok(await isAt(`#${id} *`), `the way on from the last control stays within ${id}`);

    await page.keyboard.press('Escape');
    assert.equal(await page.$(`#${id}.open`), null);
    assert.ok(await isAt(opener), `the keyboard is back at ${opener}`);
  }
  assert.deepEqual(opened.errors, []);
});

test('a double click does once what one click does', async () => {
  const quests = ['a', 'b', 'c'].map(t => ({ t }));
  const { page } = await openPage({
    storage: { ...libraryOf(40), 'zolvarin-dailies-custom-v1': [{ game: 'G', quests }] },
    reducedMotion: true,
  });
  const doubleClick = async (selector: string) => {
    await page.waitForSelector(selector, { visible: true });
    await page.click(selector, { count: 2 });
  };
  await page.evaluate(`clicksInside = 0;
    for (const dialog of document.querySelectorAll('[role="dialog"]')) dialog.addEventListener('click', () => clicksInside++)`);
  for (const [id, [view, opener]] of Object.entries(WINDOWS)) {
    await page.click(`#tab-${view}`);
    await doubleClick(opener);
    assert.ok(await page.$(`#${id}.open`), id);
    await page.keyboard.press('Escape');
  }
  assert.equal(await page.evaluate('clicksInside'), 0);

  await page.click('#tab-dailies');
  await page.click('#dailies-edit');
  await doubleClick('.dq-row .dq-del');
  assert.equal((await page.$$('.dq-row')).length, 2);
  await page.click('#tab-collections');
  await doubleClick('.coll-group');
  await page.click('.coll-settings-btn');
  await doubleClick('.coll-menu .danger');
  assert.equal(await page.$eval('.coll-menu .danger', button => button.textContent), 'Sure? Delete');
});
