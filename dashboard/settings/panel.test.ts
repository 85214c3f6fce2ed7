import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { type OpenedPage, openPage } from '../../tests/page.ts';

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ reducedMotion: true });
});

const saved = () => opened.page.evaluate(() => JSON.parse(localStorage.getItem('zolvarin-settings-v1') ?? '{}'));
const isOpen = () => opened.page.$eval('#settings-modal', panel => panel.checkVisibility());

test('Escape on Home opens Settings, and closes it again', async () => {
  await opened.page.keyboard.press('Escape');
  assert.equal(await isOpen(), true);
  await opened.page.keyboard.press('Escape');
  assert.equal(await isOpen(), false);
});

test('a theme is chosen with the keyboard alone, applies at once and stays', async () => {
  const { page } = opened;
  await page.click('#btn-settings');
  await page.focus('[data-set-tab="appearance"]');
  await page.keyboard.press('Enter');
  await page.focus('#set-theme + .dd-wrap .dd-btn');
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.waitForFunction(() => document.body.dataset.aurora === 'white');
  assert.equal((await saved()).auroraTheme, 'white');

  await page.click('#set-text-large');
  assert.ok(await page.$eval('body', body => body.classList.contains('text-large')));
  await page.click('#set-text-standard');
});

test('a processor switch saves, shows its new face and says what it does', async () => {
  const { page } = opened;
  await page.click('[data-set-tab="experimental"]');
  await page.click('#set-idle-toggle');
  assert.equal((await saved()).idleSettle, true);
  assert.equal(await page.$eval('#set-idle-toggle', face => face.getAttribute('aria-pressed')), 'true');
  assert.match(await page.$eval('#toast', notice => notice.textContent ?? ''), /^Idle CPU settle on\./);
  assert.deepEqual(opened.errors, []);
});
