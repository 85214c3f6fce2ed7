// A newcomer's first two evenings with a controller: from the wizard to the update.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { GAMES } from '../platform/standin/catalog.ts';
import { pretendSteam } from '../platform/standin/internet/services/steam-people/state.ts';
import { filmRuns, leaveAlone } from './evening.ts';
import { showing, textOf } from './reading.ts';
import { LONG_MS, openLayers, SOFA_SETTINGS, sitDown } from './sofa.ts';
import { until } from './until.ts';

const { name: GAME, appid } = GAMES.find(({ key }) => key === 'scorchvane') ?? assert.fail();

/** What the strip shows once it has the cover from this PC; its pixels are not the page's to read. */
async function storedCover(page: Page) {
  await page.waitForFunction(`document.querySelector('.gicon img[src^="pinasset:"]')?.naturalWidth`);
  return page.$eval('.gicon img', ({ src }) => src);
}

test('by controller: set up, play and browse; start again without network; take the update', async () => {
  const settings = { ...SOFA_SETTINGS, hoverMusic: true, sgdbKey: 'made-up', sgdbKeySet: true };
  const first = await sitDown({ firstRun: true, installed: true, storage: { 'zolvarin-settings-v1': settings } });
  const { page, pad, press, goTo, use, visit, nextView, internet, platform } = first;
  const comesToFront = (title: string) => until(() => platform.pc.desktop.front()?.title === title, LONG_MS);

  await page.waitForSelector('#setup-wizard.open');
  await use('#wiz-next');
  await press('up', 'cross');
  internet.remembered(pretendSteam).phoneApprovesAfterMs = 0;
  await press('r1');
  await showing(page, '#wiz-autoimport-status', 'Imported 14 games from Steam');
  await page.waitForSelector('#steam-login-modal:not(.open)');
  await press('up', 'down', 'cross');
  await use('#wiz-next');
  await use('#wiz2-btn-import-scan');
  await page.waitForSelector('#wiz2-btn-import-add:enabled');
  await press('down', 'down', 'down', 'down', 'cross');
  assert.ok(await page.$('#wiz2-import-results label:first-of-type input:not(:checked)'));
  await use('#wiz2-btn-import-add');
  await showing(page, '#wiz2-import-status', 'Imported');
  for (let step = 0; step < 3; step++) await use('#wiz-next');
  await page.waitForSelector('#update-modal.open');
  await use('#btn-update-later');
  assert.deepEqual(await openLayers(page), []);

  await visit('#btn-settings', 'settings-modal', async () => {
    await use('[data-set-tab="experimental"]');
    await use('#set-home-toggle');
  });
  await press('r1', 'r1', 'r1');
  await visit(`.lib-tile[aria-label^="${GAME}"]`, 'detail-modal', () => use('#dt-pin'));
  await press('circle');
  await filmRuns(page);
  await until(() => internet.visits.some(({ url }) => url.pathname.startsWith('/embed/')), LONG_MS);

  await use('#trailer-expand');
  await page.waitForFunction('document.fullscreenElement');
  await pad.press('left', 'cross', 'r1');
  assert.equal(await textOf(page, '.tab.active'), 'Home', 'nothing happens behind the trailer');
  await press('circle');
  await page.waitForFunction('!document.fullscreenElement');
  assert.deepEqual(await openLayers(page), []);

  const oldCover = await storedCover(page);
  await visit('#btn-customize', 'editor-modal', () => use('#ed-cover-grid .cz-thumb:last-child'));
  await page.waitForFunction(`__pinStore.entry('${appid}').art.grid.url.includes('steamgriddb')`);
  await until(async () => (await storedCover(page)) !== oldCover, LONG_MS);

  // The second time Play leads back into the game that runs.
  for (let time = 0; time < 2; time++) {
    await use('#play-btn');
    await comesToFront(GAME);
    await page.waitForSelector('#launch-overlay', { hidden: true });
    platform.pc.gamepad.pressGuide();
    await comesToFront('Zolvarin');
    await showing(page, '#play-label', 'Playing');
  }

  await nextView('whatsnew', '.wn-card:not(.wn-skeleton)');
  await visit('.wn-card', 'news-modal');
  await use('#btn-shop');
  await use('#shop-deals-btn');
  await goTo('.deal-row');
  await press('right', 'cross');
  await page.waitForSelector('.deal-watch.on');

  // There are no keys on the screen: the two names are typed.
  await press('circle', 'l1');
  await use('#dailies-add-game');
  await page.keyboard.type(GAME);
  await use('#dailies-new-game .gold-btn');
  await page.keyboard.type('Bank the fire');
  await use('.dq-editor .gold-btn');
  await use('#dailies-edit');
  await use('.dq-tick');
  assert.equal(await textOf(page, '#dailies-count'), '1 of 1 done');

  await leaveAlone(page);
  await page.waitForFunction('!__padDebug().running && !__glowFx().hasTarget');
  assert.equal(await page.$eval('#pad-morph', mark => getComputedStyle(mark).opacity), '0');
  await pad.hold('cross');
  await page.waitForFunction('__padDebug().running');
  await pad.release('cross');
  assert.equal(await textOf(page, '#dailies-count'), '1 of 1 done', 'the waking press does nothing else');

  await page.waitForFunction(`__pinStore.entry('${appid}')?.trailer?.complete`);
  await first.close({ keepPc: true });

  const next = await sitDown({
    pcFolder: first.pcFolder,
    installed: true,
    prepare(_, internet) {
      internet.offline = true;
    },
  });
  await filmRuns(next.page);
  await next.press('circle', 'l1', 'l1', 'l1');
  await until(async () => (await next.log()).some(line => line.includes('update check failed')), LONG_MS);
  next.internet.offline = false;
  await next.goTo('#btn-check-update');
  await next.pad.leaveBy('cross');
  await until(() => next.platform.pc.processes.list().some(({ args }) => args?.includes('--updated')), LONG_MS);
});
