// An evening in the hub, once by mouse and once by keyboard: the places where one feature leads into another.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { KeyInput } from 'puppeteer-core';
import { GAMES } from '../platform/standin/catalog.ts';
import { PRETEND_LOGIN, pretendSteam } from '../platform/standin/internet/services/steam-people/state.ts';
import { furnish } from '../platform/standin/pc/furnished.ts';
import { filmRuns, leaveAlone } from './evening.ts';
import { type HubOptions, openHub } from './hub.ts';
import { showing, stored, textOf, typedIn } from './reading.ts';
import { until } from './until.ts';

const LONG_MS = 60_000;

const gameCalled = (key: string) => GAMES.find(game => game.key === key) ?? assert.fail(key);
const [scorchvane, orrery] = [gameCalled('scorchvane'), gameCalled('orrery-drift')];

const STORAGE = {
  'zolvarin-steam-sync-v1': { added: [orrery, scorchvane].map(({ name, appid }) => ({ title: name, appid })) },
  'zolvarin-settings-v1': { bgMotion: false, homeButton: true, sgdbKey: 'made-up', sgdbKeySet: true },
};

/** An uncaught error of the page counts among its faults. */
async function moveIn(options: HubOptions) {
  const hub = await openHub({ screen: { width: 1280, height: 900 }, prepare: ({ pc }) => furnish(pc), ...options });
  hub.page.setDefaultTimeout(LONG_MS);
  hub.page.on('pageerror', error => hub.faults.push(String(error)));
  return hub;
}

test('by mouse: a game is pinned, customized and played, and is all there after a restart without network', async () => {
  const first = await moveIn({ storage: STORAGE });
  const { page, internet } = first;
  const { pc } = first.platform;
  const click = (selector: string) => page.locator(selector).click();
  const comesToFront = (title: string) => until(() => pc.desktop.front()?.title === title, LONG_MS);
  const isEmbedded = (id: string) =>
    until(() => internet.visits.some(({ url }) => url.pathname === `/embed/${id}`), LONG_MS);

  await click('#tab-library');
  await click(`.lib-tile[aria-label^="${scorchvane.name}"]`);
  await page.waitForSelector('#dt-news .news-card', { visible: true });
  await click('#dt-pin');
  await click('#dt-close');
  await click('#tab-home');
  await filmRuns(page);

  await click('#btn-customize');
  await click('#ed-cover-grid .cz-thumb:last-child');
  await showing(page, '#toast', 'Cover art updated');
  await click('#ed-music-search');
  await click('#ed-music-results button:nth-child(2)');
  await showing(page, '#music-track', `${scorchvane.name} – Main Theme`);
  await isEmbedded((await typedIn(page, '#ed-music-yt')).split('=').at(-1) ?? '');
  await click('#ed-trailer-yt');
  await page.keyboard.type(`https://youtu.be/v${orrery.appid}-00\n`);
  await isEmbedded(`v${orrery.appid}-00`);
  await click('[data-ed-default="trailer"]');
  await click('#ed-close');
  await filmRuns(page);

  await leaveAlone(page);
  await page.mouse.move(300, 300);
  await page.waitForSelector('#screensaver:not(.on)');

  await click('#play-btn');
  await comesToFront(scorchvane.name);
  await page.waitForSelector('#launch-overlay', { hidden: true });
  pc.gamepad.pressGuide();
  await comesToFront('Zolvarin');
  await showing(page, '#play-label', 'Playing');
  await page.waitForFunction(`__pinStore.entry('${scorchvane.appid}')?.trailer?.complete`);
  await page.waitForSelector('.gicon img[src^="pinasset:"]');
  await first.close({ keepPc: true });

  // Also on a PC so slow that the page could be done with its first paint before the host has told what it holds.
  const offline = await moveIn({
    pcFolder: first.pcFolder,
    answersLateByMs: 1000,
    prepare(_, internet) {
      internet.offline = true;
    },
  });
  await filmRuns(offline.page);
  await offline.page.waitForFunction(`document.querySelector('.gicon img')?.naturalWidth`);
});

test('by keyboard alone: a pin, the news, a deal, a quest, the friends and the screensaver', async () => {
  const { page, internet, platform } = await moveIn({ storage: STORAGE });
  const { keyboard } = page;
  const hasFocus = (selector: string) => page.waitForSelector(`${selector}:focus`);
  async function tabTo(selector: string) {
    await page.waitForSelector(selector, { visible: true });
    for (let tabs = 0; !(await page.$(`${selector}:focus`)); tabs++) {
      assert.ok(tabs < 150, `Tab does not reach ${selector}`);
      await keyboard.press('Tab');
    }
  }
  async function press(...selectors: string[]) {
    for (const selector of selectors) {
      await tabTo(selector);
      await keyboard.press('Enter');
    }
  }
  async function leadsTo(key: KeyInput, selector: string) {
    await keyboard.press(key);
    await hasFocus(selector);
  }

  await press('#tab-library');
  await tabTo('.lib-tile:first-child');
  await press('.lib-tile:first-child [data-pin-key]');
  await leadsTo('ArrowRight', '.lib-tile:nth-child(2)');
  assert.equal((await stored(page, 'pins')).length, 1);

  await press('#tab-whatsnew', '.wn-card');
  await hasFocus('#news-close');
  await leadsTo('Escape', '.wn-card');
  await press('#btn-shop', '#shop-deals-btn', '.deal-watch');
  await page.waitForSelector('.deal-watch.on');

  await press('#tab-dailies', '#dailies-add-game');
  await keyboard.type(`${orrery.name}\nWind a moon\n`);
  await hasFocus('.dq-add');
  await leadsTo('Enter', '.dq-editor input');
  await leadsTo('Escape', '.dq-add');
  await press('#dailies-edit', '.dq-tick');
  assert.equal(await textOf(page, '#dailies-count'), '1 of 1 done');

  const { accountName, password, guardCode } = PRETEND_LOGIN;
  await press('#btn-settings', '[data-set-tab="steam"]', '#btn-steam-session');
  await keyboard.type(accountName);
  await leadsTo('Tab', '#sl-pass');
  await keyboard.type(`${password}\n`);
  await hasFocus('#sl-code');
  await keyboard.type(`${guardCode}\n`);
  await hasFocus('#btn-steam-session');
  await leadsTo('Escape', '#btn-settings');

  await press('#btn-friends', '#ftab-requests');
  await showing(page, '#requests-badge', '2');
  await until(async () => (await textOf(page, '#requests-status')) === '', LONG_MS);
  await press('.request-row button:last-child');
  await showing(page, '#requests-badge', '1');
  await hasFocus('#ftab-requests');
  assert.ok(!internet.remembered(pretendSteam).friends.some(({ name }) => name === 'Anouk'));
  await press('#ftab-friends', '.friend-row', '#fc-profile');
  await page.waitForFunction(`[...document.querySelectorAll('webview')].some(view => /profiles/.test(view.getURL()))`);
  await keyboard.press('Escape');

  // The key that wakes the screensaver does nothing else.
  await leaveAlone(page);
  await keyboard.press('Enter');
  await page.waitForSelector('#screensaver:not(.on)');
  assert.equal(await page.$('#friends-modal.open'), null);

  await keyboard.type('/orrery');
  assert.equal(await typedIn(page, '#search'), 'orrery');
  await keyboard.press('Escape');

  await press('#btn-friends', '.friend-row', '#fc-play');
  await until(() => platform.pc.desktop.front()?.title === orrery.name, LONG_MS);
});
