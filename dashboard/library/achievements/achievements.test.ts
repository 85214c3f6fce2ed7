/*
 * Checks that late, repeated and failed answers about achievements never show under the wrong
 * game. The fake host keeps each question open until a test settles it, so the tests choose the
 * order in which answers arrive. `asked` records the appids in the order of the questions, which
 * shows when a stored answer was used instead of a new one. The first test covers the detail
 * window and its pages, the second the panel on Home.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage } from '../../../tests/page.ts';

const storage = {
  'zolvarin-steam-sync-v1': {
    hours: { 70: '3 hrs' },
    added: [
      { appid: 70, title: 'Orbit', hours: '' },
      { appid: 80, title: 'Salt Road', hours: '' },
    ],
  },
  'zolvarin-settings-v1': { steamKey: 'made-up', steamProfile: 'someone' },
  'zolvarin-setup-done-v1': '1',
};

/** A host that answers for each game when the test says so: the last question by `answer(appid, count)`, the first by `fail(appid)`. */
const slowSteam = () => {
  const waiting: { appid: number; resolve(answer: unknown): void }[] = [];
  // The first three feats are unlocked, in step with the `unlocked: 3` of the answer.
  const achievement = (_: unknown, index: number) => ({
    name: `Feat ${index + 1}`,
    desc: 'Done',
    icon: 'https://shared.steamstatic.com/community_assets/images/apps/70/feat.jpg',
    gray: '',
    achieved: index < 3,
  });
  Object.assign(globalThis, {
    asked: [],
    fail: (appid: number) => waiting.find(question => question.appid === appid)?.resolve({ ok: false }),
    answer: (appid: number, count: number) =>
      waiting
        .findLast(question => question.appid === appid)
        ?.resolve({
          ok: true,
          total: count,
          unlocked: 3,
          achievements: Array.from({ length: count }, achievement),
        }),
  });
  return {
    isDesktop: true,
    fetchAchievements: ({ appid }: { appid: number }) => {
      (globalThis as unknown as { asked: number[] }).asked.push(appid);
      // The promise stays pending until `answer` or `fail` finds its entry. Entries are never
      // removed, so a game asked for twice has two of them.
      return new Promise(resolve => waiting.push({ appid, resolve }));
    },
  };
};

const textOf = (page: Page, part: string) => page.$eval(`#dt-ach-${part}`, element => element.textContent);
const openGame = (page: Page, title: string) => page.evaluate(`__wiki.openGame('${title}')`);
const answer = (page: Page, appid: number, count: number) => page.evaluate(`answer(${appid}, ${count})`);

test('achievements show page by page, and only those of the game in the window', async () => {
  const { page, close, errors } = await openPage({ reducedMotion: true, storage, desktop: slowSteam });
  await openGame(page, 'Orbit');
  await page.keyboard.press('Escape');
  await openGame(page, 'Salt Road');
  await page.waitForFunction('asked.length === 2');
  // Coming back online forgets the questions under way, so Salt Road is asked for a second time
  // while its first question is still open.
  await page.evaluate("dispatchEvent(new Event('online'))");
  await page.waitForFunction('asked.length === 3');
  await answer(page, 80, 25);
  await page.waitForSelector('#dt-ach-grid .ach-tile');
  // Orbit is no longer in the window, so its answer must not be painted, yet it is kept for when
  // the game is opened again below.
  await answer(page, 70, 4);
  // This settles the older question for Salt Road, whose failure must not replace the list already
  // shown.
  await page.evaluate('fail(80)');

  assert.equal(await textOf(page, 'count'), '3 of 25 unlocked');
  // With 24 to a page, 25 achievements make two pages, and the second holds just number 25.
  assert.equal(await textOf(page, 'note'), 'Showing 1–24 of 25 achievements.');
  await page.focus('#dt-ach-next');
  await page.keyboard.press('Enter');
  assert.equal(await textOf(page, 'note'), 'Showing 25–25 of 25 achievements.');
  assert.match((await textOf(page, 'grid')) ?? '', /Feat 25$/);
  // The next arrow is hidden on the last page, so the focus has to pass to the other arrow or the
  // keyboard user would lose it.
  assert.equal(await page.evaluate(() => document.activeElement?.id), 'dt-ach-prev');

  // asked for a moment ago, so Steam is left alone
  await page.keyboard.press('Escape');
  await openGame(page, 'Orbit');
  await page.waitForFunction(() => document.querySelectorAll('#dt-ach-grid .ach-tile').length === 4);
  // Four achievements fit on one page, so there is nothing to turn.
  assert.equal(await page.$eval('#dt-ach-pager', pager => pager.checkVisibility()), false);
  assert.equal(await page.evaluate('asked.length'), 3);

  // no server has the icon: after the last one the trophy stands in
  await page.waitForFunction(() => document.querySelectorAll('#dt-ach-grid .ach-none').length === 4);
  assert.deepEqual(errors, []);
  await close();
});

test('on Home only the game that the selection rests on is asked for, and a known one shows at once', async () => {
  // Six games make five steps from the first to the last, which is how far `walk` goes.
  const appids = [1, 2, 3, 4, 5, 6];
  const added = appids.map(appid => ({ appid, title: `Game ${appid}`, hours: '' }));
  const { page, close } = await openPage({
    reducedMotion: true,
    storage: { ...storage, 'zolvarin-steam-sync-v1': { hours: {}, added }, 'zolvarin-pins-v1': appids.map(String) },
    desktop: slowSteam,
  });
  const tiles = () => page.$$eval('#hub-ach-grid .ach-tile', found => found.length);
  /** In one go, however slow the machine is. */
  const walk = (key: string) =>
    page.evaluate(pressed => {
      const press = () => new KeyboardEvent('keydown', { key: pressed, bubbles: true });
      for (let step = 0; step < 5; step++) document.body.dispatchEvent(press());
    }, key);

  await page.waitForFunction('asked.length === 1');
  await answer(page, 1, 4);
  await page.waitForSelector('#hub-ach-grid .ach-tile');
  await walk('ArrowRight');
  // The old tiles go as soon as the selection moves, before anything is known of the new game.
  assert.equal(await tiles(), 0);
  await page.waitForFunction('asked.length > 1');
  // Games 2 to 5 were each left before the 500 ms wait had passed, so no question went out for
  // them.
  assert.deepEqual(await page.evaluate('asked'), [1, 6]);
  await walk('ArrowLeft');
  // Game 1 has a known answer, so the wait is skipped and its four tiles are back without a new
  // question.
  assert.equal(await tiles(), 4);
  await close();
});
