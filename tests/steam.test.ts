// The Steam account from the page to the pretend Steam and back.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { PRETEND_LOGIN, pretendSteam } from '../platform/standin/internet/services/steam-people/state.ts';
import { madeUpLibrary } from '../platform/standin/library.ts';
import { openHub } from './hub.ts';
import { showing, stored, textOf } from './reading.ts';
import { until } from './until.ts';

const SCREEN = { width: 1280, height: 720 };

const press = (page: Page, selector: string) => page.$eval(selector, button => (button as HTMLElement).click());
const hasAchievements = (page: Page) => page.waitForSelector('#hub-ach .ach-tile');

test('a sign-in by password brings achievements, friends and requests, leaks nothing and outlives a restart', async () => {
  const { accountName, password, guardCode } = PRETEND_LOGIN;
  const first = await openHub({ storage: madeUpLibrary(), screen: SCREEN });
  const { page, internet, platform } = first;
  await showing(page, '#hub-ach-note', 'Sign in to Steam');
  await press(page, '#btn-steam-session');
  await page.keyboard.type(accountName);
  await page.type('#sl-pass', `${password}\n`);
  await page.waitForSelector('#sl-code:focus');
  await page.keyboard.type(`${guardCode}\n`);
  await page.waitForSelector('#steam-login-modal:not(.open)');
  await showing(page, '#steam-account-name', 'Mara');
  await hasAchievements(page);

  await press(page, '#btn-friends');
  await showing(page, '#friends-count', '7 of 10 online');
  await press(page, '.friend-row');
  await press(page, '#fc-join');
  await until(() => platform.pc.opened.some(link => link.startsWith('steam://joinlobby/')));
  await press(page, '#fc-close');
  await showing(page, '#requests-badge', '2');
  await press(page, '.request-row button');
  await showing(page, '#requests-badge', '1');
  assert.ok(internet.remembered(pretendSteam).friends.some(({ name }) => name === 'Anouk'));
  await press(page, '#friends-close');

  await page.waitForSelector('.lib-tile');
  await page.$$eval('.lib-tile', tiles =>
    (tiles.find(tile => tile.ariaLabel?.startsWith('Orrery Drift')) as HTMLElement).click(),
  );
  await showing(page, '#dt-friends-names', 'Juno, Tobias');

  await page.evaluate('navigator.clipboard.writeText = async text => void (globalThis.copied = text)');
  await press(page, '#diag-copy');
  await page.waitForFunction('globalThis.copied');
  const all = await page.evaluate('[copied, __playbackDiag(), JSON.stringify(localStorage), document.body.innerHTML]');
  assert.doesNotMatch(
    String(all),
    new RegExp(`${password}|${guardCode}|ey[\\w-]{10,}\\.[\\w-]{10,}\\.|steamLoginSecure`),
  );
  await first.close({ keepPc: true });

  const again = (await openHub({ pcFolder: first.pcFolder, screen: SCREEN })).page;
  await hasAchievements(again);
  await press(again, '#btn-steam-session');
  await showing(again, '#btn-steam-session', 'Log in to Steam');
});

test("a newcomer's QR sign-in in the wizard imports the library with its hours", async () => {
  const { page, internet } = await openHub({ firstRun: true, screen: SCREEN });
  internet.remembered(pretendSteam).phoneApprovesAfterMs = 0;
  await page.waitForSelector('#setup-wizard.open');
  for (const control of ['#wiz-next', '#wiz2-btn-steam-session', '#sl-tab-qr']) await press(page, control);
  await showing(page, '#wiz-autoimport-status', 'Imported 14 games from Steam');
  await page.waitForSelector('#steam-login-modal:not(.open)');
  assert.equal(await textOf(page, '#wiz2-btn-steam-session'), 'Log out');
  assert.match(JSON.stringify(await stored(page, 'steam-sync')), /\d hrs/);
});
