import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { libraryOf } from '../../../tests/library.ts';
import { application, openPage } from '../../../tests/page.ts';

const APPS = ['Larkpost', 'Quillmoor', 'Wavelorn'].map(title => ({ title, sub: 'Notes and MERE drafts' }));

/** What the user sees of the current view. */
const shown = () => {
  const visible = [...document.querySelectorAll<HTMLElement>('[id^="view-"]')].filter(view => view.offsetHeight > 0);
  const bubble = document.getElementById('tab-bubble')?.getBoundingClientRect();
  const tab = document.querySelector('.tab.active')?.getBoundingClientRect();
  return {
    views: visible.map(view => view.id),
    tab: document.querySelector('[aria-selected="true"]')?.id,
    bubbleIsUnderTab: (['left', 'right'] as const).every(
      side => Math.abs((bubble?.[side] ?? 0) - (tab?.[side] ?? 99)) < 1,
    ),
  };
};

test('a tab shows its view, and Escape goes back to Home', async () => {
  const { page, close, errors } = await openPage({ reducedMotion: true });
  assert.deepEqual(await page.evaluate(shown), { views: ['view-home'], tab: 'tab-home', bubbleIsUnderTab: true });

  await page.click('#tab-library');
  await page.click('#tab-collections');
  assert.deepEqual(await page.evaluate(shown), {
    views: ['view-collections'],
    tab: 'tab-collections',
    bubbleIsUnderTab: true,
  });

  await page.keyboard.press('Escape');
  assert.deepEqual((await page.evaluate(shown)).views, ['view-home']);

  await page.setViewport({ width: 1280, height: 720 });
  await page.click('#btn-settings');
  await page.click('[data-set-tab="appearance"]');
  await page.click('#set-text-large');
  await page.waitForSelector('.text-large');
  await page.evaluate(() => new Promise(requestAnimationFrame).then(() => new Promise(requestAnimationFrame)));
  assert.equal((await page.evaluate(shown)).bubbleIsUnderTab, true, 'also with another text size');
  assert.deepEqual(errors, []);
  await close();
});

test('a late render is dropped when the user has left its view', async () => {
  const { page } = await openPage({ reducedMotion: true, storage: libraryOf(3) });
  await page.waitForSelector('#lib-grid .lib-tile');
  const visit = (...tabs: string[]) =>
    page.evaluate(async ids => {
      const count = document.getElementById('lib-count') as HTMLElement;
      count.textContent = '';
      for (const id of ids) document.getElementById(id)?.click();
      await new Promise(requestAnimationFrame);
      return count.textContent !== '';
    }, tabs);
  assert.equal(await visit('tab-library', 'tab-home'), false);
  assert.equal(await visit('tab-library'), true);
});

test('the search finds apps, hands its text to the Library and closes one level at a time', async () => {
  const { page, close } = await openPage({ reducedMotion: true, storage: { 'zolvarin-apps-v1': APPS } });
  await page.click('#btn-search');
  await page.waitForFunction(() => document.activeElement?.id === 'search');
  assert.match(await page.$eval('#o-stats', line => line.textContent ?? ''), /0 games.*3 apps/);

  await page.keyboard.type('mere');
  assert.equal((await page.$$('.o-app-row')).length, 3);

  // Tab stays within the window on top
  await page.keyboard.down('Shift');
  await page.keyboard.press('Tab');
  await page.keyboard.up('Shift');
  assert.ok(await page.evaluate(() => document.activeElement?.matches('#overlay .o-app-row:last-child')));

  await page.keyboard.press('Escape');
  assert.deepEqual((await page.evaluate(shown)).views, ['view-library']);
  assert.equal(await page.$eval('#lib-search', field => (field as HTMLInputElement).value), 'mere');
  await page.keyboard.press('Escape');
  assert.deepEqual((await page.evaluate(shown)).views, ['view-home']);
  await close();
});

test('an app that the search has found opens, and the Library shows all games as before', async () => {
  const { page } = await openPage({ reducedMotion: true, storage: { ...libraryOf(3), 'zolvarin-apps-v1': APPS } });
  await page.keyboard.press('/');
  await page.keyboard.type('quill');
  await page.click('.o-app-row');
  assert.deepEqual((await page.evaluate(shown)).views, ['view-home']);
  await page.click('#tab-library');
  await page.waitForSelector('#lib-grid .lib-tile', { visible: true });
  assert.match(await page.$eval('#lib-count', line => line.textContent ?? ''), /^3 games shown/);
  assert.equal(await page.$eval('#lib-search', field => (field as HTMLInputElement).value), '');
});

test('with "All" lit the search finds every game, however the Library was left, and says where Enter leads', async () => {
  const left = { status: 'installed', rating: '5', collection: 'coll-0' };
  const { page, close } = await openPage({
    reducedMotion: true,
    storage: { ...libraryOf(12), 'zolvarin-lib-filters-v1': left },
  });
  const hint = () => page.$eval('.o-hint', line => line.textContent);
  await page.keyboard.press('/');
  assert.equal(await hint(), 'Press Esc or Enter to go back to the home screen.');
  await page.keyboard.type('lantern winter');
  assert.equal(await hint(), 'Press Esc or Enter to see the games in the Library.');
  await page.keyboard.press('Enter');
  await page.waitForSelector('#lib-grid .lib-tile', { visible: true });
  assert.match(await page.$eval('#lib-count', line => line.textContent ?? ''), /^1 game shown/);
  await close();
});

test('a filter chip writes the Library’s lists and opens it', async () => {
  const { page, close } = await openPage({ reducedMotion: true });
  await page.click('#btn-search');
  await page.click('.chip[data-filter="steam"]');
  assert.deepEqual((await page.evaluate(shown)).views, ['view-library']);
  assert.equal(await page.$eval('#lib-f-platform + .dd-wrap .dd-label', label => label.textContent), 'Steam');
  await close();
});

test('the search works without a mouse', async () => {
  const { page, close } = await openPage({ reducedMotion: true, storage: { 'zolvarin-apps-v1': APPS } });
  await page.keyboard.press('/');
  await page.waitForFunction(() => document.activeElement?.id === 'search');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  assert.deepEqual((await page.evaluate(shown)).views, ['view-library']);
  assert.equal(await page.$eval('#lib-f-status', list => (list as HTMLSelectElement).value), 'installed');
  await close();
});

test('the page also starts from disk, with its styles, fonts and icons', async () => {
  const { page, close, errors } = await openPage();
  await page.goto(pathToFileURL(`${application}/app/dashboard.html`).href);
  await page.evaluate(() => document.fonts.ready);
  const seen = await page.evaluate(() => ({
    font: document.fonts.check('20px "Mona Sans"') && [...document.fonts].some(font => font.status === 'loaded'),
    logo: document.querySelector<HTMLImageElement>('.brand img')?.naturalWidth,
    icon: document.querySelector<SVGUseElement>('#btn-search use')?.getBBox().width,
  }));
  assert.ok(seen.font && seen.logo && seen.icon, JSON.stringify(seen));
  assert.deepEqual(errors, []);
  await close();
});
