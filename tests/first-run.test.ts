// A newcomer's first minutes on the furnished PC: from the wizard's first page to games on Home.
import assert from 'node:assert/strict';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { stored, textOf } from '../dashboard/library/testing.ts';
import { furnish } from '../platform/standin/pc/furnished.ts';
import { openHub } from './hub.ts';
import { showing } from './reading.ts';
import { until } from './until.ts';

async function openAsNewcomer({ offline = false } = {}) {
  const hub = await openHub({
    // With a given folder the host also looks for an older version's library, as at a real first start.
    pcFolder: mkdtempSync(join(tmpdir(), 'zolvarin-pc-')),
    screen: { width: 1280, height: 720 },
    prepare({ pc }, internet) {
      furnish(pc);
      internet.offline = offline;
    },
  });
  hub.page.setDefaultTimeout(60_000);
  await hub.page.waitForSelector('#setup-wizard.open');
  return hub;
}

/** Scans and imports on each of the wizard's three cards. */
async function importEverything(page: Page, press: (selector: string) => Promise<void>) {
  for (const card of ['import', 'app-import', 'launcher-import']) {
    await press(`#wiz2-btn-${card}-scan`);
    await page.waitForSelector(`#wiz2-btn-${card}-add:enabled`);
    await press(`#wiz2-btn-${card}-add`);
    await showing(page, `#wiz2-${card}-status`, 'Imported');
  }
}

test('by mouse and online, games come in with their art, and a second scan finds nothing new', async () => {
  const { page, platform } = await openAsNewcomer();
  const click = (selector: string) => page.click(selector);
  for (let step = 0; step < 2; step++) await click('#wiz-next');
  // The sync that the page starts by itself after 4 s must be past: with the key it would report a second import.
  await page.evaluate(() => new Promise(past => setTimeout(past, 4000)));
  await page.type('#wiz2-steam-key', 'made-up');
  await click('#wiz2-steam-save');
  await showing(page, '#wiz-autoimport-status', 'Imported 14 games from Steam (14 new to your library).');
  await click('#wiz-next');
  await importEverything(page, click);
  for (let step = 0; step < 3; step++) await click('#wiz-next');
  assert.match(await textOf(page, '#toast'), /Steam library sync is on; 27 games in your library;/);
  const imported: { name: string; coverUrl: string }[] = await stored(page, 'custom-games');
  assert.match(imported.find(({ name }) => name === 'Duneglass')?.coverUrl ?? '', /\/\d+\/library_600x900\.jpg$/);

  await page.reload();
  await click('#btn-settings');
  await click('[data-set-tab="import"]');
  const notices = { import: 'Scan finished. Everything', 'app-import': 'App scan finished. Everything' };
  for (const [card, notice] of Object.entries(notices)) {
    await click(`#btn-${card}-scan`);
    await showing(page, '#toast', notice);
  }

  platform.pc.picks.push('D:\\SteamLibrary');
  await click('#btn-import-add-manual');
  await click('#manual-choice-scan');
  await showing(page, '#import-status', 'Folder scan found 4 games in SteamLibrary.');
  assert.equal((await textOf(page, '#import-results')).match(/already in library/g)?.length, 4);

  // The PC's folder picker answers with a game that no launcher knows.
  await click('#btn-import-add-manual');
  await click('#manual-choice-scan');
  await showing(page, '#import-status', 'Folder scan found 1 game in The Ninth Suit.');
  await click('#btn-import-add');
  await showing(page, '#import-status', 'Imported 1 new game');
  assert.match((await stored(page, 'custom-games')).at(-1).exe, /^D:\\Downloads\\The Ninth Suit\\.+\.exe$/);

  await page.keyboard.press('Escape');
  await click('#tab-apps');
  await page.$$eval('.app-tile', tiles =>
    (tiles.find(tile => /Xbox app/.test(tile.textContent)) as HTMLElement).click(),
  );
  await until(() => platform.pc.opened.some(link => link.startsWith('shell:AppsFolder\\')));
});

test('by keyboard alone and offline, the installed games come in and one stands on Home', async () => {
  const { page } = await openAsNewcomer({ offline: true });
  async function press(selector: string) {
    for (let tabs = 0; !(await page.$(`${selector}:focus`)); tabs++) {
      assert.ok(tabs < 60, `Tab does not reach ${selector}`);
      await page.keyboard.press('Tab');
    }
    await page.keyboard.press('Space');
  }

  // Each page takes the keyboard to its first control.
  const goOnFrom = async (control: string) => {
    await page.waitForSelector(`${control}:focus`);
    await press('#wiz-next');
  };
  for (const control of ['#wiz-next', '#wiz2-btn-steam-session', '#wiz2-steam-key']) await goOnFrom(control);
  await page.waitForSelector('#wiz2-btn-import-scan:focus');
  await importEverything(page, press);
  await press('#wiz-next');
  for (const control of ['#wiz2-profile-name', '#wiz-next']) await goOnFrom(control);
  assert.match(await textOf(page, '#toast'), /; 24 games in your library;/);

  await press('#tab-library');
  await press('#view-library [data-pin-key]');
  await page.keyboard.down('Shift');
  await press('#tab-home');
  await page.waitForSelector('.gicon', { visible: true });
});
