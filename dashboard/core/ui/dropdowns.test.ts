import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { type OpenedPage, openPage } from '../../../tests/page.ts';

interface State {
  value: string;
  label: string;
  open: boolean;
}

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ reducedMotion: true });
  await opened.page.click('#tab-library');
  await opened.page.evaluate(() => {
    const log: string[] = [];
    Object.assign(window, { log });
    const list = document.getElementById('lib-sort');
    for (const event of ['input', 'change']) list?.addEventListener(event, () => log.push(event));
  });
});

const BUTTON = '#lib-sort + .dd-wrap .dd-btn';

const state = () =>
  opened.page.evaluate(() => {
    const page = window as unknown as { __ddTest: { rec(id: string): State }; log: string[] };
    const { value, label, open } = page.__ddTest.rec('lib-sort');
    return { value, label, open, events: page.log.splice(0) };
  });

test('by mouse: a new choice fires the select’s events once, the same choice none', async () => {
  const { page } = opened;
  await page.click(BUTTON);
  await page.click('#dd-layer .dd-opt:nth-child(3)');
  assert.deepEqual(await state(), { value: 'name', label: 'Name A–Z', open: false, events: ['input', 'change'] });

  await page.click(BUTTON);
  await page.click('#dd-layer .dd-opt:nth-child(3)');
  assert.deepEqual(await state(), { value: 'name', label: 'Name A–Z', open: false, events: [] });

  await page.click(BUTTON);
  await page.click('h1 ::-p-text(All games)');
  assert.equal((await state()).open, false);
});

test('by keyboard: arrows choose, and Escape closes the menu only', async () => {
  const { page } = opened;
  await page.focus(BUTTON);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  assert.deepEqual(await state(), {
    value: 'rating',
    label: 'Highest rated',
    open: false,
    events: ['input', 'change'],
  });

  await page.keyboard.press('Enter');
  assert.equal((await state()).open, true);
  await page.keyboard.press('Escape');
  assert.equal((await state()).open, false);
  assert.ok(await page.$eval('#view-library', view => view.checkVisibility()));
  assert.ok(await page.$eval(BUTTON, button => button === document.activeElement));
});

test('the menu stays inside the window and follows a list that code rebuilds', async () => {
  const { page } = opened;
  const resized = page.evaluate(() =>
    new Promise(done => addEventListener('resize', done, { once: true })).then(() => 0),
  );
  await page.setViewport({ width: 1280, height: 380 });
  await resized;
  await page.click(BUTTON);
  const inside = await page.$eval('#dd-layer .dd-menu', menu => {
    const { left, right, top, bottom } = menu.getBoundingClientRect();
    // Eight pixels, less what rounding takes.
    return left > 7 && right < innerWidth - 7 && top > 7 && bottom < innerHeight - 7;
  });
  assert.ok(inside);

  await page.evaluate(() => {
    document.getElementById('lib-f-collection')?.append(new Option('Cozy games', 'c1', false, true));
  });
  assert.equal(await page.$eval('#lib-f-collection + .dd-wrap .dd-label', label => label.textContent), 'Cozy games');
});
