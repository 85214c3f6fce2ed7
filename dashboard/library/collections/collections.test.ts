// Collections as their user meets them: made, named, filled, ordered and taken away again.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage } from '../../../tests/page.ts';
import { isSeen, stored, textOf } from '../testing.ts';

/**
 * Their hours fall in this order: Amber 40, Birch 39, Cedar 38, Dune 37.
 */
const GAMES = ['Amber', 'Birch', 'Cedar', 'Dune'];
/**
 * "Evenings" names a game that does not exist, "gone", and stores its games in another order than
 * its sort shows. That tells the stored order from the shown one.
 */
const STORAGE = {
  'zolvarin-setup-done-v1': '1',
  'zolvarin-custom-games-v1': GAMES.map((name, index) => ({ id: name, name, hours: String(40 - index) })),
  'zolvarin-pins-v1': ['custom-Amber'],
  'zolvarin-collections-v1': [
    {
      id: 'coll-a',
      name: 'Evenings',
      games: ['custom-Dune', 'gone', 'custom-Amber', 'custom-Cedar'],
      sort: 'hours-desc',
    },
    { id: 'coll-b', name: 'Backlog', games: ['custom-Birch'], sort: 'name' },
    { id: 'coll-c', name: 'One day', games: [], sort: 'name' },
  ],
};

/**
 * Opens a page with the given storage, goes to the Collections tab and hands the page to the test.
 * Errors collected from the page fail the test even when its own checks pass.
 */
async function inCollections(look: (page: Page) => Promise<void>, storage: object = STORAGE) {
  // Starting a game leaves a mark on the window, by which a test can tell that none was started.
  const desktop = () => ({ launchGame: async () => Object.assign(window, { launched: true }) });
  const opened = await openPage({ reducedMotion: true, storage: storage as typeof STORAGE, desktop });
  try {
    await opened.page.click('#tab-collections');
    await opened.page.waitForSelector('.coll-chip', { visible: true });
    await look(opened.page);
    // Stands inside the `try`, so a failed check in `look` is reported first and not hidden by
    // this one.
    assert.deepEqual(opened.errors, []);
  } finally {
    await opened.close();
  }
}

const toastOf = (page: Page) => textOf(page, '#toast');
const texts = (page: Page, selector: string) =>
  page.$$eval(selector, elements => elements.map(({ textContent }) => textContent).join(', '));
/**
 * Leaves out the first chip, "All collections", which belongs to no collection.
 */
const chips = (page: Page) => texts(page, '.coll-chip:not(:first-child)');
const cards = (page: Page) => texts(page, '.coll-group > b');
/**
 * Reads the keys in the order of the tiles and cuts off their prefix, so "custom-Amber" reads as
 * "Amber".
 */
const tiles = (page: Page) =>
  page.$$eval('.coll-shelf .lib-tile', found =>
    found.map(tile => (tile as HTMLElement).dataset.gameKey?.replace('custom-', '')).join(', '),
  );
/**
 * Selects what the field holds first, so the typed text replaces it, then submits with Enter.
 */
const type = async (page: Page, selector: string, text: string) => {
  await page.$eval(selector, field => (field as HTMLInputElement).select());
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
};

/**
 * Presses the gear only while the menu is closed. A second press would close an open menu, and
 * with it disarm "Delete collection" before it could be confirmed.
 */
async function pick(page: Page, item: string) {
  if (!(await isSeen(page, '.coll-menu'))) await page.click('.coll-settings-btn');
  await page.click(`.coll-menu ::-p-text(${item})`);
}

/**
 * Drags with the real mouse, waiting at each stage for the class that shows the page has followed.
 */
async function drag(page: Page, from: string, to: string, side: 'left' | 'right') {
  const boxOf = async (selector: string) => (await (await page.$(selector))?.boundingBox()) ?? assert.fail(selector);
  const [start, end] = [await boxOf(from), await boxOf(to)];
  await page.mouse.move(start.x + 30, start.y + 40);
  await page.mouse.down();
  // A short move with the button held starts the drag. Only once `.dragging` appears does the
  // pointer head for the target.
  await page.mouse.move(start.x + 50, start.y + 40, { steps: 3 });
  await page.waitForSelector('.dragging');
  // A quarter of the width lies in the target's left half and three quarters in its right half,
  // which decides the side of the drop.
  await page.mouse.move(end.x + end.width * (side === 'left' ? 0.25 : 0.75), end.y + 40, { steps: 5 });
  await page.waitForSelector(`.drag-over-${side}`);
  await page.mouse.up();
  // The drop is done when the marks are gone; checks made earlier could meet the old order.
  await page.waitForFunction(() => !document.querySelector('.drag-over-left, .drag-over-right, .dragging'));
}

test('a new collection needs a name of its own and comes last', () =>
  inCollections(
    async page => {
      assert.ok(await isSeen(page, '#coll-empty'));
      await page.click('#btn-new-collection');
      // Blanks alone count as no name.
      await type(page, '#lib-coll-name', '  ');
      assert.equal(await toastOf(page), 'Give the collection a name first.');
      // The blanks around the name are dropped, as the toast shows.
      await type(page, '#lib-coll-name', '  Cozy ');
      assert.equal(await toastOf(page), 'Collection “Cozy” created. Add games from any game’s details.');
      assert.equal(await isSeen(page, '#lib-coll-new'), false);
      assert.equal(await textOf(page, '#coll-count'), '1 collection · 0 games filed');

      await page.click('#btn-new-collection');
      // Names are compared without regard to case, so "cozy" meets "Cozy".
      await type(page, '#lib-coll-name', 'cozy');
      assert.equal(await toastOf(page), 'A collection with that name already exists.');
      // The refused form stays open, so the next name can be typed without pressing the button
      // again.
      await type(page, '#lib-coll-name', 'Backlog');
      assert.equal(await cards(page), 'Cozy, Backlog');
      assert.equal(await chips(page), 'Cozy, Backlog');
    },
    { ...STORAGE, 'zolvarin-collections-v1': [] },
  ));

test('a collection is renamed, moved, and deleted at the second press only', () =>
  inCollections(async page => {
    await page.click('.coll-group');
    await page.waitForSelector('.coll-shelf');
    await pick(page, 'Rename');
    // Refused because of "Backlog", and the field stays open with the text in it.
    await type(page, '.coll-rename', 'backlog');
    assert.equal(await toastOf(page), 'A collection called “backlog” already exists.');
    // What is being typed outlives a render that another feature asks for.
    await page.evaluate(() => document.getElementById('lib-search')?.dispatchEvent(new Event('input')));
    // Differs from its own old name in case only, which is allowed: a collection is not compared
    // with itself.
    await type(page, '.coll-rename', 'EVENINGS');
    assert.equal(await textOf(page, '.coll-shelf h2'), 'EVENINGS');
    await pick(page, 'Rename');
    // Typed without a click, which works only if "Rename" has moved the focus into the field.
    await page.keyboard.type('Never');
    await page.keyboard.press('Escape');
    assert.equal(await textOf(page, '.coll-shelf h2'), 'EVENINGS');
    assert.ok(await isSeen(page, '.coll-shelf h2'));

    await pick(page, 'Move down');
    assert.equal(await toastOf(page), 'Moved “EVENINGS” down.');
    assert.equal(await chips(page), 'Backlog, EVENINGS, One day');

    await pick(page, 'Delete collection');
    assert.equal(await textOf(page, '.coll-menu .danger'), 'Sure? Delete');
    // The first press has only armed the button: all three are still stored.
    assert.equal((await stored(page, 'collections')).length, 3);
    await pick(page, 'Sure? Delete');
    assert.equal(await toastOf(page), 'Collection “EVENINGS” deleted. Your games stay in the Library.');
    // The open collection is gone, so the view falls back to the cards.
    assert.equal(await cards(page), 'Backlog, One day');
    assert.equal((await stored(page, 'collections')).length, 2);
  }));

test('cards change places by drag and by keys, and a drop opens nothing', () =>
  inCollections(async page => {
    // The drop on the right half of "Backlog" puts "Evenings" behind it.
    await drag(page, '[data-coll="coll-a"].coll-group', '[data-coll="coll-b"].coll-group', 'right');
    assert.equal(await toastOf(page), 'Moved “Evenings” after “Backlog”.');
    assert.equal(await cards(page), 'Backlog, Evenings, One day');
    // The click that ends the drag must not open the card.
    assert.equal(await page.$('.coll-shelf'), null);

    await page.focus('[data-coll="coll-c"].coll-group');
    await page.keyboard.down('Control');
    // Two presses take "One day" from the third place to the first. The second works only if the
    // focus is still on the moved card after the first.
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.up('Control');
    assert.equal(await cards(page), 'One day, Backlog, Evenings');
    // Enter opens the card that has the focus; it does not start the game that Home shows.
    // A press right after a drop counts as its leftover.
    while (!(await page.$('.coll-shelf'))) await page.keyboard.press('Enter');
    assert.equal(await textOf(page, '.coll-shelf h2'), 'One day');
    assert.equal(await page.evaluate(() => 'launched' in window), false);
  }));

test('a shelf keeps the order that its tiles are given, and lets a game go', () =>
  inCollections(async page => {
    await page.click('.coll-group');
    await page.waitForSelector('.coll-shelf .lib-tile');
    // Sorted by hours, 40, 38 and 37, with "gone" left out.
    assert.equal(await tiles(page), 'Amber, Cedar, Dune');
    const tile = (name: string) => `.coll-shelf [data-game-key="custom-${name}"]`;

    // A drop among sorted tiles takes over the order as shown, then moves Dune in it, and the sort
    // becomes "Your order".
    await drag(page, tile('Dune'), tile('Amber'), 'left');
    assert.equal(await toastOf(page), 'Moved “Dune” in “Evenings”. Sort is now Your order.');
    assert.equal(await tiles(page), 'Dune, Amber, Cedar');
    assert.equal(await textOf(page, '.coll-shelf .dd-label'), 'Your order');

    await page.focus(tile('Dune'));
    await page.keyboard.down('Control');
    await page.keyboard.press('ArrowRight');
    await page.keyboard.up('Control');
    assert.equal(await tiles(page), 'Amber, Dune, Cedar');
    // The missing game is kept, behind those that show, so it has a place if it comes back.
    const kept = ['custom-Amber', 'custom-Dune', 'custom-Cedar', 'gone'];
    assert.deepEqual((await stored(page, 'collections'))[0]?.games, kept);

    await page.hover(tile('Dune'));
    await page.click(`${tile('Dune')} [aria-label="Remove Dune from this collection"]`);
    assert.equal(await toastOf(page), 'Dune removed from Evenings.');
    assert.equal(await tiles(page), 'Amber, Cedar');
    // Two games are left in "Evenings" and one in "Backlog"; "gone" is not counted.
    assert.equal(await textOf(page, '#coll-count'), '3 collections · 3 games filed');

    await page.focus(tile('Amber'));
    // Enter on a tile opens the detail window. The rating given there must show on the tile behind
    // it once the window closes.
    await page.keyboard.press('Enter');
    await page.click('#dt-stars [aria-label="Rate 4 stars"]');
    await page.keyboard.press('Escape');
    assert.equal((await page.$$(`${tile('Amber')} .stars .on`)).length, 4);
  }));
