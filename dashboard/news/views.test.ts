/*
 * Drives the dashboard in a real browser page and checks What's New, Deals and Quests as a user
 * meets them. Each test opens its own page with prepared storage and a pretend desktop object,
 * whose functions run inside the page and answer with made-up news, prices and sign-ins. The tests
 * then click, type and drag, wait until a text appears, and compare what is shown or stored. Most
 * steps build on the state that the step before has left, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { libraryOf } from '../../tests/library.ts';
import { openPage } from '../../tests/page.ts';
import { isSeen, stored, textOf, typedIn } from '../../tests/reading.ts';
import { until } from '../../tests/until.ts';
import type { DailyGame } from './quests/store.ts';

/**
 * Clicks through the DOM, not the mouse: it works on elements out of sight and, unlike a real
 * click, does not move the focus. It throws when nothing matches.
 */
const press = (page: Page, selector: string) => page.$eval(selector, found => (found as HTMLElement).click());

const textsOf = (page: Page, selector: string) => page.$$eval(selector, all => all.map(found => found.textContent));

/**
 * Looks at the first match every 50 ms until it contains the text, and fails the test when the
 * wait times out.
 */
const reads = (page: Page, selector: string, text: string) =>
  page.waitForFunction(
    (where, what) => document.querySelector(where)?.textContent?.includes(what),
    { polling: 50 },
    selector,
    text,
  );

/** Its network is down while page storage holds "offline". */
function host() {
  const canvas = new OffscreenCanvas(460, 215);
  const context = canvas.getContext('2d');
  context?.fillRect(0, 0, 1, 1);
  if (context) context.fillStyle = 'red';
  context?.fillRect(0, 0, 200, 215);
  const picture = canvas.convertToBlob().then(URL.createObjectURL);
  // Storage is read at each call, so a test can cut or restore the network in the middle of a
  // page's life, and the cut outlasts a reload.
  const online = (fields: object) =>
    localStorage.offline ? { ok: false, error: 'no network' } : { ok: true, ...fields };
  const sale = (appid: string, discount: number) => ({
    appid,
    name: `<i>${appid}`,
    discount,
    initial: 1000,
    final: 500,
    header: '',
  });
  return {
    isDesktop: true,
    // Title, address and body carry markup and a script address on purpose: the page must show
    // them as plain text and make no link of them. The number of the game serves as the date too,
    // so a higher number is newer. Game 1004 gets an address that cannot load.
    fetchNews: async (appid: number) =>
      online({
        items: [
          {
            t: `<b>${appid}</b>`,
            u: `javascript:${appid}`,
            d: appid,
            s: '',
            c: '[p]Hi<script>x()</script>[/p]',
            img: appid === 1004 ? 'https://dead.invalid/a.jpg' : await picture,
          },
        ],
      }),
    // Game 1000 is in the library, and the Deals test expects only the other two to be listed.
    fetchStoreSearch: async () => online({ items: [sale('1', 50), sale('2', 20), sale('1000', 70)] }),
    fetchStoreSpecials: async () => online({ items: [] }),
    fetchFeatured: async () => online({ daily: null, spotlights: [] }),
  };
}

/**
 * The test's own keys are spread last, so they win over those of the library.
 */
const open = (storage: Record<string, unknown>) =>
  openPage({ storage: { ...libraryOf(6), ...storage }, desktop: host, reducedMotion: true, width: 1280, height: 720 });

test('news show on Home and in What’s New as text, and come back offline', async () => {
  const { page, errors } = await open({});
  await reads(page, '#news-row b', '<b>1000</b>');
  await press(page, '#tab-whatsnew');
  await reads(page, '#wn-count', '3 announcements from 3 games');
  await page.waitForSelector('#wn-status.hidden');
  await reads(page, '#wn-hero-title', '1002');
  // Three announcements make only two dots, because the picture of one cannot load.
  assert.equal((await textsOf(page, '#wn-dots button')).length, 2, 'the slide without a picture is dropped');
  // Choosing a slide by its dot must not open its article; Enter on the hero does, and it opens
  // the slide just chosen.
  await press(page, '#wn-dots button:last-child');
  assert.equal(await isSeen(page, '#news-modal'), false);
  await page.focus('#wn-hero');
  await page.keyboard.press('Enter');
  assert.deepEqual(await textsOf(page, '#news-title, #news-body p'), ['<b>1000</b>', 'Hi x()']);
  assert.equal(await page.$('#news-link[href]'), null);
  await page.keyboard.press('Escape');
  // Escape closes the article and leaves the feed behind it in view.
  assert.deepEqual([await isSeen(page, '#news-modal'), await isSeen(page, '#wn-feed')], [false, true]);

  // The flag survives the reload, so nothing can be fetched. What's New still counts its three
  // announcements from what was saved, while Home admits that it could not load.
  await page.evaluate(() => localStorage.setItem('offline', '1'));
  await page.reload();
  await press(page, '#tab-whatsnew');
  await reads(page, '#wn-count', '3 announcements');
  await reads(page, '#news-empty', 'could not be loaded just now');
  assert.equal(await page.$('#news-row *'), null, 'nobody knows whether there is news');
  // The flag goes before the event is sent, since the retries that the event sets off ask the host
  // again.
  await page.evaluate(() => {
    localStorage.removeItem('offline');
    dispatchEvent(new Event('online'));
  });
  await reads(page, '#news-row b', '<b>1000</b>');
  assert.equal(await textOf(page, '#news-empty'), '');

  // A picture server that refused has calmed down.
  await until(async () => (await page.$$('#wn-dots button')).length === 2);
  // From here the dead address answers with a picture 460 wide. Leaving the view and coming back
  // must bring it to both the hero and a card, which the natural width proves.
  await page.setRequestInterception(true);
  const body = '<svg xmlns="http://www.w3.org/2000/svg" width="460" height="215"/>';
  page.on('request', request =>
    request.url().includes('dead.invalid')
      ? request.respond({ contentType: 'image/svg+xml', body })
      : request.continue(),
  );
  await press(page, '#tab-library');
  await press(page, '#tab-whatsnew');
  for (const place of ['#wn-hero .on', '.wn-card']) {
    await until(() =>
      page.$$eval(`${place} img[src*=dead]`, all =>
        all.some(image => (image as HTMLImageElement).naturalWidth === 460),
      ),
    );
  }
  assert.deepEqual(errors, []);
});

test('an article repeats no picture that its header shows, and keeps the one that the header passed over', async () => {
  const { page } = await openPage({
    storage: libraryOf(1),
    reducedMotion: true,
    desktop: () => {
      const picture = (name: string) => `[img]https://pictures.invalid/${name}.svg[/img]`;
      const item = { t: 'Trains', u: 'https://x', d: 1, s: '', c: `${picture('400x800')}Words${picture('800x400')}` };
      return { isDesktop: true, fetchNews: async () => ({ ok: true, items: [item] }) };
    },
  });
  await page.setRequestInterception(true);
  page.on('request', request => {
    // The size is read from the file name: "400x800.svg" is answered with a drawing 400 wide and
    // 800 high. Requests without a size in their name go through untouched.
    const [, width, height] = /(\d+)x(\d+)\.svg$/.exec(request.url()) ?? [];
    const body = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`;
    void (width ? request.respond({ contentType: 'image/svg+xml', body }) : request.continue());
  });
  // Interception was set up only after the page had opened, so the page is loaded again for its
  // pictures to pass through it.
  await page.reload();
  await reads(page, '#news-row b', 'Trains');
  await press(page, '#news-row button');
  const sources = () =>
    page.$$eval('#news-hero, #news-body img', all => all.map(image => (image as HTMLImageElement).src.slice(-11)));
  // The hero comes first in the list. It takes the wide picture although the tall one stands first
  // in the post; the body then keeps the tall one and leaves out the wide.
  await until(async () => (await sources()).join() === '800x400.svg,400x800.svg');
});

test('offline both views say why they are empty; Deals then refreshes, filters and watches', async () => {
  const { page, errors } = await open({ offline: '1' });
  await press(page, '#tab-whatsnew');
  await reads(page, '#wn-empty:not(.hidden)', 'Steam could not be reached');
  await press(page, '#shop-deals-btn');
  await reads(page, '#deals-empty:not(.hidden)', 'Steam could not be reached');

  await page.evaluate(() => localStorage.removeItem('offline'));
  await press(page, '#deals-refresh');
  await reads(page, '#deals-count', '2 on sale right now');
  // The names hold an unclosed tag, which has to appear as text.
  assert.deepEqual(await textsOf(page, '.d-title, .d-off'), ['<i>2', '-20%', '<i>1', '-50%']);
  assert.match(await textOf(page, '#deals-status'), /^Sign in to Steam/);
  await page.waitForSelector('.deal-art-ph');
  await page.focus('.deal-watch');
  await page.$eval('#deals-sort', sort => sort.dispatchEvent(new Event('change')));
  assert.ok(await page.$('.deal-watch:focus'), 'the keyboard keeps its place while the rows are built anew');
  await press(page, '.deal-watch');
  assert.ok(await page.$('#btn-shop.has-deals'));
  await press(page, '[data-deals-filter=watched]');
  assert.deepEqual(await textsOf(page, '.d-title'), ['<i>2']);
  // With the watched filter still on, giving up the only watched game empties the list and takes
  // the mark off the shop button.
  await press(page, '.deal-watch');
  assert.deepEqual([await textsOf(page, '.d-title'), await page.$('.has-deals'), errors], [[], null, []]);
});

/** Its store answers once the test has signed in. */
function slowStore() {
  let push = (_: object) => {};
  let release = () => {};
  // The store search hangs on this promise until signIn settles it, which keeps the load of Deals
  // open for as long as the test needs.
  const released = new Promise<void>(resolve => {
    release = resolve;
  });
  return {
    isDesktop: true,
    steamLoginStatus: async () => ({ ok: false }),
    onSteamStatus(listener: typeof push) {
      push = listener;
    },
    signIn() {
      // The sign-in is announced before the search is let go, so it arrives while the load is
      // still running. The search then fails, and the one game can only come from the wishlist.
      push({ loggedIn: true, state: 'logged-in' });
      release();
    },
    fetchStoreSearch: () => released.then(() => ({ ok: false })),
    fetchWishlist: async () => ({ ok: true, appids: [{ appid: '5', name: 'Wished' }] }),
  };
}

test('a sign-in during a load of Deals still brings the wishlist', async () => {
  const { page } = await openPage({ desktop: slowStore, reducedMotion: true, width: 1280, height: 720 });
  await press(page, '#shop-deals-btn');
  // Waiting for this text makes sure that the load has begun before the sign-in.
  await reads(page, '#deals-status', 'Checking Steam prices');
  await page.evaluate('desktop.signIn()');
  await reads(page, '#deals-count', '1 game on your wishlist');
});

const drag = (page: Page, from: string, to: string) =>
  page.evaluate(
    steps => {
      // One DataTransfer serves both events, as in a real drag, so what dragstart writes can be
      // read at the drop. The steps run in the order of their keys.
      const dataTransfer = new DataTransfer();
      for (const [type, selector] of Object.entries(steps)) {
        document.querySelector(selector)?.dispatchEvent(new DragEvent(type, { bubbles: true, dataTransfer }));
      }
    },
    { dragstart: from, drop: to },
  );

test('quests are added, moved, ticked and reset', async () => {
  const { page, errors } = await open({
    'zolvarin-dailies-custom-v1': [{ game: 'Old', quests: [{ t: 'a', n: '', w: true }] }],
  });
  await press(page, '#tab-dailies');
  await reads(page, '#dailies-count', '0 of 1 done');
  // The view is drawn again a moment after its tab is pressed; a form opened before that stays.
  await page.evaluate(async () => {
    // Both clicks fall into one task, so the form is open before the tab's delayed drawing comes.
    for (const id of ['tab-dailies', 'dailies-add-game']) document.getElementById(id)?.click();
    await new Promise(requestAnimationFrame);
  });
  // Enter accepts the game's name and the typing goes on in the editor of its first quest, whose
  // title becomes "b".
  await page.keyboard.type('New\nb');
  await press(page, '.dq-editor .gold-btn');
  await press(page, '.dq-add');
  await press(page, '.dq-editor button:last-child');
  // The game is dropped on a row inside the other card and still lands before that whole game. The
  // quest dragged next changes games, and "Old" stays with an empty list.
  await drag(page, '[data-game=New] .daily-head', '[data-game=Old] .dq-row');
  await drag(page, '[data-key="Old||a"]', '[data-key="New||b"]');
  assert.deepEqual(await stored(page, 'dailies-custom'), [
    {
      game: 'New',
      quests: [
        { t: 'a', n: '', w: true },
        { t: 'b', n: '', w: false },
      ],
    },
    { game: 'Old', quests: [] },
  ]);

  await press(page, '#dailies-edit');
  await page.focus('.dq-tick');
  // Tab reaches the second tick only if the first one kept the focus through the redraw that its
  // tick caused.
  for (const pressed of ['Space', 'Tab', 'Space'] as const) await page.keyboard.press(pressed);
  // The first press only asks for confirmation, so both ticks still count; the second clears the
  // weekly and the daily one.
  await press(page, '#dailies-reset');
  assert.equal(await textOf(page, '#dailies-count'), '2 of 2 done');
  await press(page, '#dailies-reset');
  assert.deepEqual([await textOf(page, '#dailies-count'), errors], ['0 of 2 done', []]);
});

test('a typed quest stays however its editor is left, and one without a name never comes to be', async () => {
  // The second stored quest has neither title nor note, so it is dropped on loading and the count
  // starts at one.
  const { page, errors } = await open({ 'zolvarin-dailies-custom-v1': [{ game: 'Old', quests: [{ t: 'a' }, {}] }] });
  const titles = async () => {
    const lists: DailyGame[] = await stored(page, 'dailies-custom');
    return lists.map(({ quests }) => quests.map(quest => quest.t));
  };
  await press(page, '#tab-dailies');
  await reads(page, '#dailies-count', '0 of 1 done');
  await press(page, '[data-dailies-filter=done]');
  await press(page, '#dailies-add-game');
  await page.keyboard.type('New\nb');
  // Drawing the view anew neither stores the quest nor closes its editor.
  await press(page, '[data-dailies-filter=done]');
  assert.deepEqual([await typedIn(page, '.dq-editor input'), await titles()], ['b', [['a'], []]]);
  // Opening another quest's editor stores the one that was open. Its count shows under the "done"
  // filter too, since the filter does not touch the totals.
  await press(page, '[data-game=New] .dq-add');
  assert.deepEqual(await titles(), [['a'], ['b']]);
  assert.equal(await textOf(page, '#dailies-count'), '0 of 2 done');
  await page.keyboard.type('c');
  // Leaving the view stores "c" as well, without any button of the editor.
  await press(page, '#tab-library');
  await press(page, '#tab-dailies');
  await press(page, '[data-dailies-filter=all]');
  assert.deepEqual(await titles(), [['a'], ['b', 'c']]);

  await press(page, '[data-key="Old||a"] .dq-edit');
  // The typed text replaces the old title, so "a" becomes "aa" and not "aaa".
  await page.keyboard.type('aa');
  await press(page, '[data-key="New||b"] .dq-edit');
  // An emptied title is not taken over: when editing ends the quest is still called "b".
  await page.keyboard.press('Delete');
  await press(page, '#dailies-edit');
  assert.deepEqual([await titles(), errors], [[['aa'], ['b', 'c']], []]);
});
