// The Library as its user meets it: finding games, and what a tile offers.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { libraryOf } from '../../tests/library.ts';
import { type OpenedPage, openPage, type PageOptions } from '../../tests/page.ts';
import { stored, textOf } from './testing.ts';

/**
 * The hours are texts as Steam writes them, with a comma for thousands. The second title has a
 * trademark sign and a curly apostrophe, which the search has to see past. Two games share 12.5
 * hours.
 */
const steam = [
  { appid: 1, title: 'Star Harbor', hours: '1,204.5 hrs' },
  { appid: 2, title: 'Lone Starfield™ Run’s', hours: '12.5 hrs' },
  { appid: 3, title: 'Quiet Orbit', hours: '12.5 hrs' },
];
/**
 * The last game has only blanks for a name and does not say whether it is installed; the cases
 * below count it as installed.
 */
const elsewhere = [
  { id: 'gog', name: 'Salt Road', platform: 'gog', hours: '3' },
  { id: 'epic', name: 'Amber Stars', platform: 'epic', installed: false },
  { id: 'blank', name: '  ', platform: 'other' },
];
/**
 * Games from outside Steam go by "custom-" and their id. The blank one has no first-seen entry,
 * and the order by newest puts it first.
 */
const SMALL = {
  'zolvarin-setup-done-v1': '1',
  'zolvarin-steam-sync-v1': { hours: {}, added: steam },
  'zolvarin-custom-games-v1': elsewhere,
  'zolvarin-installed-v1': { 1: true, 2: false, 3: true },
  'zolvarin-ratings-v1': { 1: 4, 2: 4, 3: 2, 'custom-gog': 5 },
  'zolvarin-pins-v1': ['3', 'custom-epic'],
  'zolvarin-firstseen-v1': { 1: 100, 2: 300, 3: 200, 'custom-gog': 400, 'custom-epic': 50 },
  'zolvarin-collections-v1': [{ id: 'coll-a', name: 'Evenings', games: ['custom-gog', '1'], sort: 'name' }],
};

/**
 * Given options replace the defaults whole, so a test with its own `storage` has to spread SMALL
 * to keep these games. The page must also have met no errors by the end, and it is closed even
 * when a check fails.
 */
async function inLibrary(options: PageOptions, look: (page: Page, opened: OpenedPage) => Promise<void>) {
  const opened = await openPage({ reducedMotion: true, storage: SMALL, ...options });
  try {
    await opened.page.click('#tab-library');
    await opened.page.waitForSelector('.lib-tile, #lib-empty:not(.hidden)', { visible: true });
    await look(opened.page, opened);
    assert.deepEqual(opened.errors, []);
  } finally {
    await opened.close();
  }
}

/**
 * The keys come in the order of the page, so one comparison checks both the choice of games and
 * their order.
 */
const keys = (page: Page) =>
  page.$$eval('#lib-grid .lib-tile', tiles => tiles.map(tile => (tile as HTMLElement).dataset.gameKey).join(' '));
const tile = (key: string) => `#lib-grid [data-game-key="${key}"]`;

/** As the lists tell it when the user has chosen. */
const choose = (page: Page, choices: Record<string, string>) =>
  page.evaluate(wanted => {
    // Setting a value from code fires no event, so the one the filters listen to is sent by hand.
    for (const [id, value] of Object.entries(wanted)) {
      const control = document.getElementById(id) as HTMLSelectElement;
      control.value = value;
      control.dispatchEvent(new Event(id === 'lib-search' ? 'input' : 'change'));
    }
  }, choices);

/**
 * Each case is laid over these, so none inherits a choice from the case before it.
 */
const NOTHING_CHOSEN = {
  'lib-search': '',
  'lib-f-status': 'all',
  'lib-f-pinned': 'all',
  'lib-f-rating': '0',
  'lib-f-platform': 'all',
  'lib-f-collection': 'all',
  'lib-sort': 'hours-desc',
};

test('search, filters and sort narrow and order the games together', () =>
  inLibrary({}, async page => {
    // Each expected text can be worked out from SMALL. In the fourth case games 1, gog and blank
    // are installed and not pinned; with 1,204.5, 3 and no hours, the ascending order is blank,
    // gog, 1.
    const cases: [Partial<typeof NOTHING_CHOSEN>, string][] = [
      [{}, '1 2 3 custom-gog custom-blank custom-epic'],
      [{ 'lib-search': '  STAR ' }, '1 2 custom-epic'],
      [{ 'lib-search': 'star', 'lib-f-status': 'not' }, '2 custom-epic'],
      [
        { 'lib-f-pinned': 'unpinned', 'lib-f-status': 'installed', 'lib-sort': 'hours-asc' },
        'custom-blank custom-gog 1',
      ],
      [{ 'lib-f-rating': '4', 'lib-sort': 'rating' }, 'custom-gog 1 2'],
      [{ 'lib-f-rating': '5' }, 'custom-gog'],
      [{ 'lib-f-platform': 'steam', 'lib-sort': 'newest' }, '2 3 1'],
      // Only "All" shows a game of a launcher without an entry of its own.
      [{ 'lib-f-platform': 'other' }, 'custom-blank'],
      [{ 'lib-f-collection': 'coll-a', 'lib-sort': 'name' }, 'custom-gog 1'],
      [{ 'lib-f-collection': 'none', 'lib-sort': 'newest' }, 'custom-blank 2 3 custom-epic'],
      [{ 'lib-search': "starfield run's" }, '2'],
      [{ 'lib-search': 'zebra' }, ''],
    ];
    for (const [choices, shown] of cases) {
      await choose(page, { ...NOTHING_CHOSEN, ...choices });
      assert.equal(await keys(page), shown, JSON.stringify(choices));
    }
    // Relies on the last case, whose search finds nothing. The total and the pins are counted
    // without regard to the filters.
    assert.equal(await textOf(page, '#lib-count'), '0 games shown · 6 total · 2 pinned');
    assert.ok(await page.$eval('#lib-empty', note => note.checkVisibility()));
  }));

test('choices and tile size survive a restart; what no list offers is left out', () =>
  inLibrary({}, async page => {
    await choose(page, { 'lib-f-collection': 'coll-a', 'lib-f-status': 'installed', 'lib-search': 'salt' });
    await page.click('#btn-lib-size');
    await page.reload();
    await page.waitForSelector('.lib-tile');
    // The search for "salt" is gone after the reload, or game 1 would be missing. Game 2 is not in
    // the collection.
    assert.equal(await keys(page), '1 custom-gog');
    assert.equal(await textOf(page, '#lib-f-collection + .dd-wrap .dd-label'), 'Evenings');
    assert.equal(await textOf(page, '#lib-size-label'), 'Extra large');
    assert.ok(await page.$('#lib-grid.tile-xl'));

    await page.evaluate(() => {
      // Only the status is a value its list offers: the rating is a number instead of a text, and
      // the other two name no option. Had the rating counted, game 3 with its two stars would be
      // missing below.
      const damaged = { status: 'installed', rating: 3, sort: 'custom', collection: 'coll-gone' };
      localStorage.setItem('zolvarin-lib-filters-v1', JSON.stringify(damaged));
    });
    await page.reload();
    await page.waitForSelector('.lib-tile');
    assert.equal(await keys(page), '1 3 custom-gog custom-blank');
  }));

test('a tile pins, rates and plays its game, and opens only when pressed itself', () =>
  inLibrary(
    {
      desktop: () => ({
        launchGame: async (request: object) => {
          Object.assign(window, { launched: request });
          return { ok: true };
        },
      }),
    },
    async page => {
      await page.hover(tile('1'));
      await page.click(`${tile('1')} [data-pin-key]`);
      // A new pin goes to the end, after those already there.
      assert.deepEqual(await stored(page, 'pins'), ['3', 'custom-epic', '1']);
      assert.equal(await textOf(page, '#toast'), 'Star Harbor pinned to Home.');
      assert.equal(await textOf(page, '#lib-count'), '6 games shown · 6 total · 3 pinned');
      assert.equal(await textOf(page, `${tile('1')} [data-pin-key]`), 'Pinned ✓');

      await page.click(`${tile('1')} [aria-label="Rate 2 stars"]`);
      assert.equal((await stored(page, 'ratings'))['1'], 2);
      assert.equal((await page.$$(`${tile('1')} .stars .on`)).length, 2);

      await choose(page, { 'lib-f-pinned': 'pinned' });
      await page.hover(tile('1'));
      await page.click(`${tile('1')} [aria-label="Unpin Star Harbor from Home"]`);
      // Game 1 was shown under this filter until it was unpinned. A change of pins has to render
      // the list again while the filter is on, not just repaint the buttons.
      assert.equal(await keys(page), '3 custom-epic');

      // None of the presses on pin, star or unpin may have reached the tile. The next click lands
      // near the tile's top left corner, away from its buttons, and does open the game.
      assert.equal(await page.$eval('#detail-modal', dialog => dialog.checkVisibility()), false);
      await page.click(tile('3'), { offset: { x: 20, y: 20 } });
      assert.equal(await textOf(page, '#dt-title'), 'Quiet Orbit');
      await page.keyboard.press('Escape');

      await page.hover(tile('custom-epic'));
      assert.equal(await page.$(`${tile('custom-epic')} .gold-btn`), null, 'what is not installed cannot be played');
      await page.hover(tile('3'));
      await page.click(`${tile('3')} [aria-label="Play Quiet Orbit"]`);
      // The call arrives some time after the click, so its trace is waited for.
      await page.waitForFunction(() => 'launched' in window);
      assert.equal(await page.evaluate('launched.appid'), 3);
    },
  ));

test('a game without a picture shows its name in gold, and a picture that fails is told once', () =>
  inLibrary(
    { storage: { ...SMALL, 'zolvarin-overrides-v1': { 1: { cover: 'data:image/png,broken' } } } },
    async page => {
      // Six is every game, including the first, whose broken cover has to fail before its name is
      // drawn instead.
      await page.waitForFunction(() => document.querySelectorAll('#lib-grid .gold-art').length === 6);
      // The initial and the launcher are not text in the page but drawn by the style sheet. The
      // computed content keeps its quotation marks, hence the doubled quotes in the expected
      // values.
      const drawn = await page.$$eval(`${tile('custom-gog')} .gold-art > *`, parts =>
        parts.map(part => part.textContent || getComputedStyle(part, '::before').content),
      );
      assert.deepEqual(drawn, ['"S"', '"GOG"', 'Salt Road']);
      assert.equal(
        await page.$eval(`${tile('custom-blank')} i`, initial => initial.getAttribute('data-ornament')),
        '?',
      );
      assert.equal(await textOf(page, `${tile('1')} .hours`), '1,204.5 hours');
      const told = await page.evaluate(() =>
        (globalThis as unknown as { __playbackDiag(): string[] })
          .__playbackDiag()
          .filter(line => line.includes('Star Harbor: grid art failed')),
      );
      assert.equal(told.length, 1);
    },
  ));

test('among thousands, a rating by keyboard moves neither the page nor the focus', () =>
  inLibrary({ storage: libraryOf(1500) }, async page => {
    // The grid grows in steps, so the test waits until the last tile has been added.
    await page.waitForFunction(() => document.querySelectorAll('#lib-grid .lib-tile').length === 1500);
    // The page is as long as all of its tiles, though the browser lays out only those that come near.
    const isLaidOut = (index: number) =>
      page.$eval('#lib-grid', (grid, at) => grid.children[at]?.checkVisibility(), index);
    // Tile 1401 is far below the window and has no box yet. Once the page is scrolled to its end,
    // the tile has one.
    assert.equal(await isLaidOut(1401), false);
    await page.evaluate(() => scrollTo(0, document.documentElement.scrollHeight));
    await page.waitForFunction(() => document.querySelector('#lib-grid > :last-child')?.childElementCount);
    assert.ok(await isLaidOut(1401));
    // The focus starts on tile 1401, but the key returned is that of its left neighbour, where the
    // arrow key takes it. Tab then enters that tile and reaches its first star.
    const key = await page.$eval('#lib-grid', grid => {
      (grid.children[1401] as HTMLElement).focus();
      return (grid.children[1400] as HTMLElement).dataset.gameKey ?? '';
    });
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.press('Tab');
    const place = () => page.evaluate(() => Math.round(scrollY));
    const before = await place();
    // A page still at its top could not show that the rating leaves the scroll position alone.
    assert.ok(before > 5000);

    await page.keyboard.press('Enter');
    const focused = () =>
      page.evaluate(() => {
        const { activeElement: star } = document;
        return [star?.closest<HTMLElement>('.lib-tile')?.dataset.gameKey, star?.getAttribute('aria-label')];
      });
    // Rating renders the library again, so the same star of the same tile must still hold the
    // focus afterwards.
    assert.deepEqual(await focused(), [key, 'Rate 1 star']);
    assert.equal(await place(), before);

    // A list that narrows while it still grows ends with what was typed last.
    await choose(page, { 'lib-search': 'orbit' });
    // Sent without waiting for the first search to finish drawing.
    await choose(page, { 'lib-search': 'orbit northern 1' });
    await page.waitForFunction(() => document.querySelectorAll('#lib-grid .lib-tile').length < 100);
    const names = await page.$$eval('#lib-grid .lib-tile', tiles => tiles.map(found => found.ariaLabel ?? ''));
    // The length is checked as well, since `every` also holds for an empty list.
    assert.ok(names.length > 0 && names.every(name => name.startsWith('Orbit Northern 1')), names.join());
  }));

test('tiles that have scrolled away are emptied, but the keys go on from the one with the focus', () =>
  inLibrary({ storage: libraryOf(1500) }, async page => {
    // `nth-child` counts from one and the indexes from zero. A tile counts as filled once it has
    // content.
    const untilFilled = (index: number) => page.waitForSelector(`#lib-grid > :nth-child(${index + 1}):not(:empty)`);
    const filledOf = (...indexes: number[]) =>
      page.$eval('#lib-grid', (grid, at) => at.filter(index => grid.children[index]?.childElementCount), indexes);
    await page.waitForSelector('#lib-grid > :nth-child(1500)');
    await page.evaluate(() => scrollTo({ top: document.documentElement.scrollHeight, behavior: 'instant' }));
    await untilFilled(1499);
    // With the window at the end of the page, the first tile and one from the middle are both far
    // enough away to be empty.
    assert.deepEqual(await filledOf(0, 700), []);

    // This is index 1480. After the jump to the top it alone keeps its content, while its
    // neighbour 1479 and the last tile are emptied.
    await page.focus('#lib-grid > :nth-child(1481)');
    await page.evaluate(() => scrollTo({ top: 0, behavior: 'instant' }));
    await untilFilled(0);
    assert.deepEqual(await filledOf(1479, 1480, 1499), [1480]);
    await page.keyboard.press('ArrowDown');
    // The right neighbour would be child 1482, so a match from 1483 on proves a move to a lower
    // row. That row can take the focus because `fill` keeps one row below the focused tile laid
    // out.
    await page.waitForSelector('#lib-grid > :nth-child(n + 1483):focus .over');

    await page.click('#tab-home');
    // Out of sight the grid is cut to its first 240 tiles; coming back brings all of them again.
    assert.ok(await page.$eval('#lib-grid', grid => grid.childElementCount < 300));
    await page.click('#tab-library');
    await page.waitForSelector('#lib-grid > :nth-child(1500)');
  }));

test('the arrow keys go from tile to tile as they stand', () =>
  inLibrary({ width: 1000 }, async page => {
    await page.focus(tile('1'));
    const columns = await page.$eval('#lib-grid', grid => getComputedStyle(grid).gridTemplateColumns.split(' ').length);
    // The steps below hold for four columns only: 1, 2, 3 and gog stand in the first row, blank
    // and epic in the second.
    assert.equal(columns, 4);
    const walk = async (...pressed: ('ArrowRight' | 'ArrowDown' | 'ArrowUp' | 'ArrowLeft')[]) => {
      for (const key of pressed) await page.keyboard.press(key);
      return page.evaluate(() => (document.activeElement as HTMLElement).dataset.gameKey);
    };
    assert.equal(await walk('ArrowRight', 'ArrowRight'), '3');
    // Nothing stands right below the third of four, so the last tile takes the focus.
    assert.equal(await walk('ArrowDown'), 'custom-epic');
    // Nothing is below the last row, so the first key leaves the focus on epic. Up from the second
    // column leads to 2, and left from there to 1.
    assert.equal(await walk('ArrowDown', 'ArrowUp', 'ArrowLeft'), '1');
  }));
