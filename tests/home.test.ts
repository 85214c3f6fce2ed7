// Home as its user meets it: the strip, the hub panel, the backdrop, keys, wheel and drag.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { type OpenedPage, openPage, type PageOptions } from './page.ts';
import { logged } from './reading.ts';
import { until } from './until.ts';

/**
 * Picked by index modulo five, so games five places apart share a colour. B, at index 1, is
 * seagreen, and the first test looks for that word in the backdrop's address.
 */
const COLOURS = ['crimson', 'seagreen', 'royalblue', 'goldenrod', 'purple'];
/**
 * The picture travels inside its own address and needs no network. encodeURIComponent leaves
 * letters as they are, so a colour can still be read in an image's src. The part before the
 * encoded SVG is 19 characters long, which the test of missed pictures relies on when it cuts it
 * off with slice(19).
 */
const pictureOf = (index: number, width: number, height: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${COLOURS[index % COLOURS.length]}"/></svg>`,
  )}`;

/** Games "A", "B", … with pictures of their own, all pinned in that order. */
function strip(count: number, fields: (index: number) => object = () => ({})): Record<string, unknown> {
  // Index 0 gives "A", 25 gives "Z" and 26 gives "G26", so a strip of 30 ends with "G29".
  const names = Array.from({ length: count }, (_, index) =>
    index < 26 ? String.fromCharCode(65 + index) : `G${index}`,
  );
  // The id is made from the letter and not from what `fields` returns, and the pins use the same
  // letter. A test can therefore replace the name or the pictures, since `fields` is spread last,
  // and the pin "custom-A" still finds its game.
  return {
    'zolvarin-setup-done-v1': '1',
    'zolvarin-custom-games-v1': names.map((name, index) => ({
      id: name,
      name,
      coverUrl: pictureOf(index, 60, 90),
      heroUrl: pictureOf(index, 192, 62),
      ...fields(index),
    })),
    'zolvarin-pins-v1': names.map(name => `custom-${name}`),
  };
}

/**
 * The options of a test are spread last, so they win over the defaults: the tests of motion turn
 * reducedMotion off this way. The page is closed whether `look` succeeds or throws.
 */
async function withHome(options: PageOptions, look: (page: Page, opened: OpenedPage) => Promise<void>) {
  const opened = await openPage({ width: 1280, height: 900, reducedMotion: true, ...options });
  try {
    await look(opened.page, opened);
    // Reached only when `look` has passed, so a failed step is reported as itself and not hidden
    // behind the page errors that it may have caused.
    assert.deepEqual(opened.errors, []);
  } finally {
    await opened.close();
  }
}

/**
 * Reads the text also of an element that is hidden. An id that does not exist makes $eval throw,
 * so a renamed element fails the test instead of reading as empty.
 */
const textOf = (page: Page, id: string) => page.$eval(`#${id}`, element => element.textContent);
const hubTitle = (page: Page) => textOf(page, 'hub-title');
/**
 * Joined without a separator, so "ABC" stands for three tiles in the order of the document. This
 * reads clearly only for names of one letter.
 */
const order = (page: Page) =>
  page.$$eval('.gicon', tiles => tiles.map(tile => tile.getAttribute('aria-label')).join(''));
/**
 * Joined with commas on purpose: two selected tiles would read "A,B" and fail a comparison with
 * one name, and none reads as an empty string.
 */
const selected = (page: Page) =>
  page.$$eval('.gicon.sel', tiles => tiles.map(tile => tile.getAttribute('aria-label')).join());
const camera = (page: Page) => page.$eval('#strip-viewport', view => view.scrollLeft);
/**
 * Tells whether the element is rendered, not whether it lies within the window: a part that is
 * scrolled away still counts as shown.
 */
const isShown = (page: Page, id: string) => page.$eval(`#${id}`, element => element.checkVisibility());
/**
 * A key that was never written comes back as null, because the fallback is the text "null", which
 * JSON.parse accepts.
 */
const stored = (page: Page, key: string) =>
  page.evaluate(name => JSON.parse(localStorage.getItem(name) ?? 'null'), key);
/**
 * The name goes into a quoted attribute selector as it is, so this suits names without quotes or
 * backslashes. The test with "Salt" in its names finds its tiles by position instead.
 */
const tile = (name: string) => `.gicon[aria-label="${name}"]`;

/** On the page's own clock: every shorter timer that the next frame finds running has fired by then, however slow the machine. */
const rest = (page: Page, ms: number) =>
  page.evaluate(wait => new Promise(done => requestAnimationFrame(() => setTimeout(done, wait))), ms);

/** Waits until the strip has not moved for a while; answers where it stands. */
async function stillCamera(page: Page) {
  // The first `last` is −1, which the position of this strip cannot equal, so at least two
  // readings 100 ms apart are compared. A strip that reads 0 and 0 is answered after one pause;
  // one still gliding goes round again.
  for (let last = -1, now = await camera(page); ; last = now, now = await camera(page)) {
    if (last === now) return now;
    await rest(page, 100);
  }
}

// Three games are pinned and taken away one by one: B by choice, then A and C as the selection
// falls to the first that is left. The empty strip that results is the state for the second half
// of the test.
test('Home follows the selected game, and falls silent without one', () =>
  withHome({ storage: strip(3) }, async page => {
    assert.equal(await order(page), 'ABC');
    assert.equal(await hubTitle(page), 'A');

    await page.click(tile('B'));
    assert.equal(await selected(page), 'B');
    assert.equal(await hubTitle(page), 'B');
    // The picture is painted some time after the click, so its log line is waited for before the
    // visible layer is read. Asking for exactly one line also catches a backdrop that is set
    // twice.
    await until(async () => (await logged(page, 'backdrop: B hero from a local image')).length === 1);
    const shown = await page.$eval('.bg-layer.on img', picture => (picture as HTMLImageElement).src);
    assert.match(shown, /seagreen/);

    // Unpinning the selected game goes on to the first one, without moving the camera.
    await page.click('#btn-pin');
    assert.equal(await textOf(page, 'toast'), 'B removed from Home.');
    assert.equal(await selected(page), 'A');
    // Each click unpins whatever is selected at that moment: A first, then C, to which the
    // selection has moved on.
    await page.click('#btn-pin');
    await page.click('#btn-pin');
    assert.equal(await isShown(page, 'empty-strip'), true);
    assert.equal(await isShown(page, 'hub'), false);
    assert.deepEqual(await stored(page, 'zolvarin-pins-v1'), []);

    // The game that was there last neither starts nor comes back with the view.
    await page.$eval('#toast', toast => toast.replaceChildren());
    // The toast was emptied just before, so text found in it after this key could only come from
    // the key.
    await page.keyboard.press('Enter');
    assert.equal(await textOf(page, 'toast'), '');
    const searches = async () => (await logged(page, '[music]')).length;
    const before = await searches();
    await page.click('#tab-library');
    await page.click('#tab-home');
    // Nothing can be waited for when the point is that nothing happens, so a fixed time gives a
    // delayed search the chance to show up in the log before the counts are compared.
    await rest(page, 1500);
    assert.equal(await searches(), before, 'no theme is looked for');
  }));

test('the only game, pinned again, is turned to anew', () =>
  withHome({ storage: strip(1) }, async page => {
    const turns = async () => (await logged(page, 'selection: A ')).length;
    assert.equal(await turns(), 1);
    // Both clicks run in one task, so no frame is drawn and no timer fires between unpinning and
    // pinning. The strip ends with the same game as before, and yet the log has to show a second
    // turn to it.
    await page.evaluate(() => {
      const pin = document.getElementById('btn-pin');
      pin?.click();
      pin?.click();
    });
    assert.equal(await order(page), 'A');
    assert.equal(await turns(), 2);
  }));

test('the camera moves only for a cover that cannot be seen well', () =>
  withHome({ storage: strip(30) }, async page => {
    // C is near the start and in full view, so selecting it has to leave the camera at 0.
    await page.click(tile('C'));
    assert.equal(await stillCamera(page), 0);

    // F reaches into the right edge: it comes in until its side, grown by 12 px, is a tenth of the width away.
    await page.click(tile('F'));
    const position = await stillCamera(page);
    assert.ok(position > 0);
    // The view's own left edge is subtracted, so `right` is measured within the strip and not
    // within the window. In a view 1280 px wide the cover's grown side should come to rest near
    // 0.9 × 1280 = 1152, give or take 20.
    const { right, width } = await page.evaluate(() => {
      const view = document.getElementById('strip-viewport') as HTMLElement;
      const box = document.querySelector('.gicon.sel')?.getBoundingClientRect() as DOMRect;
      return { right: box.right + 12 - view.getBoundingClientRect().left, width: view.clientWidth };
    });
    assert.ok(Math.abs(right - 0.9 * width) < 20, `${right} of ${width}`);

    // Work in the background selects the same game again and leaves the camera where it is.
    await page.evaluate(() => {
      const view = document.getElementById('strip-viewport') as HTMLElement;
      view.scrollLeft = 900;
      dispatchEvent(new Event('online'));
    });
    assert.equal(await stillCamera(page), 900);

    await page.$eval('#strip-viewport', view => view.scrollTo(0, 0));
    // E is in view and needs no scroll, which makes it the starting point for Tab: the next stop
    // is F, the cover that a click has already brought in, so both ways can be held against the
    // same position.
    await page.focus(tile('E'));
    assert.equal(await stillCamera(page), 0);
    await page.keyboard.press('Tab');
    assert.equal(await stillCamera(page), position, 'also for the keyboard, which selects nothing by that');
    // F is still the selection from the click further up. Had focus alone selected a game, E would
    // have taken its place on the way.
    assert.equal(await selected(page), 'F');
  }));

test('a scroll of the user selects where it rests; the wheel and the page itself never do', () =>
  withHome({ storage: strip(30) }, async page => {
    const [x, y] = [600, 300];
    // The wheel acts on what is under the pointer, so the mouse has to be over the strip before it
    // turns.
    await page.mouse.move(x, y);
    await page.mouse.wheel({ deltaY: 700 });
    await until(async () => (await camera(page)) === 700);
    // Leaves time for a selection that would follow once the strip has come to rest; A must
    // outlast it.
    await rest(page, 250);
    assert.equal(await selected(page), 'A');

    // As Windows sends it when set to "One screen at a time".
    const screen = await page.$eval('#strip-viewport', view => {
      // In this mode a deltaY of 1 means one page and not one pixel, so the strip should travel by
      // its own visible width, from 700 to 700 + clientWidth.
      const { DOM_DELTA_PAGE: deltaMode } = WheelEvent;
      view.dispatchEvent(new WheelEvent('wheel', { deltaY: 1, deltaMode, clientY: 300 }));
      return view.clientWidth;
    });
    await until(async () => (await camera(page)) === 700 + screen);

    // Stands in for a hand on the strip: the press comes first, and the change of position right
    // after it is then taken for the user's own. The same change without a press would be the
    // page's.
    const drag = (to: number) =>
      page.$eval(
        '#strip-viewport',
        (view, left) => {
          view.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
          view.scrollLeft = left;
        },
        to,
      );
    await drag(1000);
    await until(async () => (await selected(page)) !== 'A');
    const landed = await selected(page);
    // The cover chosen is the one near a point at 0.3 of the window, not at its middle: 0.3 × 1280
    // = 384, so a centre from about 234 to 534 passes.
    const middle = await page.$eval('.gicon.sel', box => box.getBoundingClientRect().left + box.clientWidth / 2);
    assert.ok(Math.abs(middle - 0.3 * 1280) < 150, `${landed} at ${middle}`);

    // A shorter row moves the position by itself. The press before it must not make that a choice of the user.
    await drag(99_999);
    // The drag to the far end makes a selection of its own once it rests. It has to be over before
    // the next step, or it could be mistaken for a result of the rebuild.
    await rest(page, 250);
    // One task holds the press, the selection of the last game and its unpinning. The strip stands
    // at its far end, so losing a tile forces the browser to pull the position back, and that
    // scroll follows a press just as a real drag would.
    await page.evaluate(() => {
      document.getElementById('strip-viewport')?.dispatchEvent(new PointerEvent('pointerdown'));
      document.querySelector<HTMLElement>('.gicon:last-child')?.click();
      document.getElementById('btn-pin')?.click();
    });
    await rest(page, 250);
    // Unpinning the selected game goes on to the first one, so A is what the rebuild itself picks.
    // Another name would mean that the forced scroll had been read as a choice.
    assert.equal(await selected(page), 'A', 'only the rebuild chose');

    // Nor does the row that a dragged cover moved along: the cover itself is selected where it is dropped.
    const { x: left = 0 } = (await (await page.$(tile('Z')))?.boundingBox()) ?? {};
    await page.mouse.move(left + 90, 350);
    await page.mouse.down();
    await page.mouse.move(left + 100, 350, { steps: 3 });
    await page.waitForSelector('.gicon.dragging');
    // Moves the row by 500 px under a drag that is already going on, so that the place of the drop
    // and the resting place of the strip point to other covers than Z.
    await page.$eval('#strip-viewport', view => {
      view.scrollLeft -= 500;
    });
    await page.mouse.move(left + 120, 360, { steps: 4 });
    await page.waitForSelector('.gicon:is(.drag-over-left, .drag-over-right)');
    await page.mouse.up();
    await rest(page, 250);
    assert.equal(await selected(page), 'Z');
  }));

test('a cover dropped beside another one stands there from then on', () =>
  withHome({ storage: strip(5) }, async page => {
    // The drop reaches the page after the mouse button is released, so a class on the body marks
    // its arrival. The listener sits on the window, and the event bubbles up to it after the
    // handlers of the strip's own elements.
    await page.evaluate(() => {
      addEventListener('drop', () => document.body.classList.add('dropped'));
    });
    // Measures the frame within the tile. assert.fail never returns, so the callers get a box and
    // need no check for null.
    const placeOf = async (name: string) =>
      (await (await page.$(`${tile(name)} .frame`))?.boundingBox()) ?? assert.fail(`no cover of ${name}`);
    const drop = async (name: string, side: 'left' | 'right', of: string) => {
      // Both places are read before the button goes down, while no tile is being dragged.
      const [from, to] = [await placeOf(name), await placeOf(of)];
      await page.mouse.move(from.x + 40, from.y + 100);
      await page.mouse.down();
      await page.mouse.move(from.x + 60, from.y + 100, { steps: 3 });
      await page.waitForSelector('.gicon.dragging');
      // The side is decided by where in the target the pointer ends: on a cover 200 px wide, 40 px
      // from its left edge means "left" and 160 px means "right".
      await page.mouse.move(to.x + to.width * (side === 'left' ? 0.2 : 0.8), to.y + 100, { steps: 5 });
      // Releasing only after the mark has appeared makes sure that the page has taken in the last
      // move and the side it stands for.
      await page.waitForSelector(`.gicon.drag-over-${side}`);
      await page.mouse.up();
      await page.waitForSelector('body.dropped');
      // Without this the next call would find the mark of the previous drop and read the order too
      // early.
      await page.evaluate(() => document.body.classList.remove('dropped'));
      return order(page);
    };
    const turns = async () => (await logged(page, 'selection:')).length;

    // Beside a neighbour, on its near side, a game already stands.
    assert.equal(await drop('C', 'left', 'D'), 'ABCDE');
    assert.equal(await drop('C', 'right', 'B'), 'ABCDE');
    assert.equal(await textOf(page, 'toast'), '');

    assert.equal(await drop('C', 'right', 'D'), 'ABDCE');
    assert.equal(await textOf(page, 'toast'), 'Moved “C” after “D”.');
    assert.equal(await selected(page), 'C');
    // One turn was for A at the start and one for C when it was dropped. The two drops that
    // changed nothing added none.
    assert.equal(await turns(), 2);

    // The selected game takes its selection along and is not turned to again.
    assert.equal(await drop('C', 'left', 'A'), 'CABDE');
    assert.equal(await selected(page), 'C');
    assert.equal(await turns(), 2);
    assert.deepEqual(
      await stored(page, 'zolvarin-pins-v1'),
      [...'CABDE'].map(name => `custom-${name}`),
    );
    // Classes left over from a drag would keep a tile looking dragged or aimed at, so none may
    // remain after the drops.
    assert.equal(await page.$('.gicon:is(.dragging, .drag-over-left, .drag-over-right)'), null);

    // 1e12 ms lies in the year 2001, so a time taken from Date.now earlier on is now in the
    // future, and the span since then is negative. A click that is ignored for a while after a
    // drag must not be ignored until the clock catches up.
    await page.evaluate('Date.now = () => 1e12');
    await page.click(tile('E'));
    assert.equal(await selected(page), 'E', 'a click counts, also when the PC’s clock has been put back');
  }));

test('covers lean again after a drag during which the strip was built anew', () =>
  withHome({ storage: strip(5) }, async page => {
    await page.mouse.move(300, 400);
    await page.mouse.down();
    await page.mouse.move(320, 400, { steps: 3 });
    await page.waitForSelector('.gicon.dragging');
    // Unpinning and pinning the selected game again in one task builds the strip anew while the
    // mouse button is still down.
    await page.evaluate(() => {
      const pin = document.getElementById('btn-pin');
      pin?.click();
      pin?.click();
    });
    await page.mouse.up();
    await page.mouse.move(330, 420, { steps: 3 });
    // The tilt is written into a tile's style as the pointer moves over it, so its presence shows
    // that the end of the drag was noticed in spite of the new tiles.
    await until(() => page.evaluate(() => document.querySelector('.gicon[style*="--tilt-x"]') !== null));
  }));

test('the arrows and Enter act on Home, and stand aside for whatever lies over it', () =>
  withHome({ storage: strip(4) }, async page => {
    // Keys go one after the other, each awaited. The cast only satisfies the type, which accepts
    // known key names and not any string.
    const press = async (...keys: string[]) => {
      for (const key of keys) await page.keyboard.press(key as 'Enter');
    };
    // A is the first game, so the left arrow has to do nothing; the two right arrows then lead
    // over B to C. If the strip wrapped round, the same keys would end on B.
    await press('ArrowLeft', 'ArrowRight', 'ArrowRight');
    assert.equal(await selected(page), 'C');

    // Down leads from the strip to the play button, where left and right no longer change the
    // game, and a second Down leads on to the apps. The two Ups further on go back the same way to
    // the strip.
    await press('ArrowDown');
    assert.equal(await page.$eval('#play-btn', button => button.classList.contains('focused')), true);
    await press('ArrowRight');
    assert.equal(await selected(page), 'C');
    await press('ArrowDown');
    assert.equal(await isShown(page, 'view-apps'), true);
    await press('ArrowUp', 'ArrowUp', 'ArrowRight');
    assert.equal(await selected(page), 'D');

    await press('/');
    await until(() => page.evaluate(() => document.activeElement?.id === 'search'));
    // In the search field the arrow belongs to the text, and Enter closes the overlay. The strip
    // must have heard neither, so D stays selected.
    await press('ArrowLeft', 'Enter');
    assert.equal(await page.$('#overlay.open'), null);
    assert.equal(await selected(page), 'D');

    // A window's own button takes Enter; the game behind it does not start.
    await page.evaluate(() => {
      document.getElementById('wiki-modal')?.classList.add('open');
      document.getElementById('wiki-modal-ok')?.focus();
    });
    await press('ArrowLeft', 'Enter');
    assert.equal(await page.$('#wiki-modal.open'), null);
    assert.equal(await selected(page), 'D');
    assert.equal(await textOf(page, 'toast'), '');

    // One that opens by itself over the search takes Enter from it.
    await press('/');
    await page.evaluate(() => document.getElementById('update-modal')?.classList.add('open'));
    // Taking the focus out of the search field leaves the key to the page itself, which then has
    // to decide by what is open on top.
    await page.evaluate(() => (document.activeElement as HTMLElement).blur());
    await press('Enter');
    assert.notEqual(await page.$('#overlay.open'), null);
    // Two layers are open, the window and the search under it, so it takes one Escape for each.
    await press('Escape', 'Escape');

    // Nothing of Home shows behind a fullscreen trailer.
    await page.evaluate(() => document.getElementById('toast')?.requestFullscreen());
    // The toast serves as the fullscreen element here, and any reaction of Home to the three keys
    // would show in the selection, the toast or the overlay.
    await press('ArrowLeft', 'Enter', '/');
    assert.equal(await page.$('#overlay.open'), null);
    assert.equal(await selected(page), 'D');
    assert.equal(await textOf(page, 'toast'), '');
    await page.evaluate(() => document.exitFullscreen());

    // Down at the news, a key first brings back what it would act on.
    await page.evaluate(() => {
      // The padding makes the page tall enough to be scrolled by 1500 px; the jump is instant so
      // that no glide is under way when the key arrives.
      (document.getElementById('view-home') as HTMLElement).style.paddingBottom = '2000px';
      scrollTo({ top: 1500, behavior: 'instant' });
    });
    // Each key is spent on the way back to the top: the game stays D and nothing starts. The loop
    // then scrolls down again, which also sets up the ArrowDown after it.
    for (const key of ['ArrowLeft', 'Enter']) {
      await press(key);
      await until(() => page.evaluate(() => scrollY === 0));
      assert.deepEqual([await selected(page), await textOf(page, 'toast')], ['D', ''], key);
      await page.evaluate(() => scrollTo({ top: 1500, behavior: 'instant' }));
    }
    // Down is left to the browser here, so the page moves on from 1500 and does not switch to the
    // apps.
    await press('ArrowDown');
    await until(() => page.evaluate(() => scrollY > 1500));
    assert.equal(await isShown(page, 'view-home'), true);

    // Elsewhere Home cannot be seen, and only "/" is taken.
    for (const view of ['whatsnew', 'collections', 'library', 'dailies']) {
      await page.evaluate(name => document.getElementById(`tab-${name}`)?.click(), view);
      // On Home these keys would change the game, open the apps or start something. In the other
      // views the view has to stay and the toast has to remain empty.
      await press('ArrowLeft', 'ArrowDown', 'ArrowDown', 'Enter');
      assert.deepEqual([await isShown(page, `view-${view}`), await textOf(page, 'toast')], [true, ''], view);
      await press('/', 'Escape');
      assert.equal(await isShown(page, `view-${view}`), true, `${view}: Escape closes the search that "/" has opened`);
    }
    assert.equal(await selected(page), 'D');
  }));

test('a screen reader hears the game that the arrows come to rest on, and then finds its name once', () =>
  withHome({ storage: strip(6) }, async page => {
    // The game selected at the start may be announced too. Waiting here keeps that out of the
    // list, since the observer is attached only afterwards.
    await rest(page, 800);
    // Collects each text that the region receives. The region is emptied again after an
    // announcement, and that change is skipped because its text is empty.
    await page.$eval('#hub-spoken', region => {
      const spoken: string[] = [];
      new MutationObserver(() => region.textContent && spoken.push(region.textContent)).observe(region, {
        childList: true,
      });
      Object.assign(window, { spoken });
    });
    for (let hop = 0; hop < 3; hop++) await page.keyboard.press('ArrowRight');
    // Waits for both halves of the behaviour: something was spoken, and the region is empty again,
    // so that a reader moving through the page does not meet the name there a second time.
    await page.waitForFunction('spoken.length && !document.getElementById("hub-spoken").textContent');
    // Three hops lead from A over B and C to D; only the last one is heard.
    assert.deepEqual(await page.evaluate('spoken'), ['D']);
  }));

test('Enter presses the control that Tab led to; after an arrow or a click it plays again', () =>
  withHome({ storage: strip(2) }, async page => {
    const { keyboard } = page;
    // Asks for the focus before each Tab, so it may end without pressing one. It has no limit and
    // relies on the control being reachable by Tab.
    const tabTo = async (selector: string) => {
      while (!(await page.$(`${selector}:focus`))) await keyboard.press('Tab');
    };
    const enter = async () => {
      // Within the time of a double click, a game starts only once.
      await rest(page, 500);
      await page.$eval('#toast', toast => toast.replaceChildren());
      await keyboard.press('Enter');
    };
    // `enter` empties the toast first, so the text waited for here belongs to this Enter and not
    // to an earlier action.
    const toastOfEnter = async () => {
      await enter();
      await until(() => textOf(page, 'toast'));
      return textOf(page, 'toast');
    };
    // What Enter says when it plays A is kept as the measure: the later Enters have to give the
    // same text to count as playing.
    const played = await toastOfEnter();

    await tabTo('#btn-sound');
    assert.equal(await toastOfEnter(), 'UI sounds off.');
    // A is the first game, so the arrow changes no selection. Its effect is that Enter belongs to
    // the game again and not to the sound button.
    await keyboard.press('ArrowLeft');
    assert.equal(await toastOfEnter(), played);
    // The click puts the sound button to use as Tab did, but Enter afterwards has to play and not
    // switch the sound once more.
    await page.click('#btn-sound');
    assert.equal(await toastOfEnter(), played);

    await tabTo('.gicon:last-child');
    // The first Enter on a cover that Tab has reached only selects it, hence the empty toast. The
    // second one plays it, which for B ends in a message, because the stored game has nothing to
    // launch.
    await enter();
    await until(async () => (await selected(page)) === 'B');
    assert.equal(await textOf(page, 'toast'), '');
    assert.match(await toastOfEnter(), /^B has no launch target/, 'the selected cover plays');
  }));

test('the arrows keep the app that they are on in the window', () =>
  withHome(
    { storage: { 'zolvarin-apps-v1': Array.from({ length: 40 }, (_, index) => ({ title: `App ${index}` })) } },
    async page => {
      await page.click('#tab-apps');
      // Thirty steps from the first tile, "App 0", end at "App 30", far enough down to need
      // scrolling.
      for (let step = 0; step < 30; step++) await page.keyboard.press('ArrowRight');
      const isInWindow = () =>
        page.$eval('.app-tile.sel', tile => {
          const { top, bottom } = tile.getBoundingClientRect();
          return tile.textContent === 'App 30' && top > 0 && bottom <= innerHeight;
        });
      await until(isInWindow);
    },
  ));

test('a game without art keeps its name on a gradient, whatever the name holds', () =>
  withHome(
    {
      storage: strip(2, index => ({
        name: `<b>"Salt" & ${index}`,
        coverUrl: 'data:image/png,broken',
        heroUrl: ['', 'data:image/png,broken'][index],
      })),
    },
    async page => {
      await until(async () => (await page.$$('.gicon .tile-art')).length === 2);
      // Put in as markup, the name would lose its "<b>" and the text would not match. Reading it
      // back unchanged shows that it was treated as plain text.
      assert.equal(await page.$eval('.gicon .tile-art b', name => name.textContent), '<b>"Salt" & 0');
      assert.equal((await logged(page, 'grid art failed to paint')).length, 2);
      assert.equal(await page.$eval('.bg-layer.on .bg-gradient', layer => layer.checkVisibility()), true);

      // This event makes the page go over its pictures again. The backdrop already shows what it
      // should, so the log must not gain a second line.
      await page.evaluate(() => dispatchEvent(new Event('online')));
      assert.equal((await logged(page, 'backdrop:')).length, 1, 'the gradient on show does not fade in again');

      // The second game has the broken hero address, so only selecting it brings the failure that
      // is counted here.
      await page.click('.gicon:nth-child(2)');
      await rest(page, 300);
      assert.equal((await logged(page, 'hero art failed to paint')).length, 1, 'a broken picture is tried once');
    },
  ));

/** Like the host's resolver, it takes back a picture that failed to paint and offers it again at the next pass. */
function withResolver() {
  const slots = { grid: { url: '' }, hero: { url: '' }, logo: { url: '' } };
  // Does nothing until the page registers its listener, so `tell` can be called before that
  // without an error.
  let push = (_state: unknown) => {};
  // Each message carries a copy. The slots change later, and handing out the objects themselves
  // would alter what the page already holds without its being told.
  const tell = () => push({ games: { 70: structuredClone(slots) } });
  return {
    onArtUpdated(listener: typeof push) {
      push = listener;
    },
    // Fills all three slots again, including those cleared after a failure. This is what makes a
    // new attempt possible at the next pass.
    async artEnsure() {
      for (const [name, slot] of Object.entries(slots)) slot.url = `https://art.example/${name}.svg`;
      tell();
    },
    // Clears only the slot that failed and tells the page at once, so the other pictures keep
    // their addresses.
    async artPaintError({ slot }: { slot: keyof typeof slots }) {
      slots[slot].url = '';
      tell();
    },
  };
}

test('pictures that were missed without a network come back with it', () =>
  withHome(
    {
      storage: {
        'zolvarin-steam-sync-v1': { added: [{ title: 'Orbit', appid: 70 }] },
        'zolvarin-pins-v1': ['70'],
        'zolvarin-apps-v1': [{ title: 'Quill', heroPick: 'https://art.example/quill.svg' }],
      },
      desktop: withResolver,
    },
    async page => {
      // Names under .example lead to no server, so the pictures fail at first. The three waits
      // cover the fallback tile, the logged failure and the logo's address being taken back.
      await until(async () => (await page.$('.gicon .tile-art')) !== null);
      await until(async () => (await logged(page, 'logo art failed to paint')).length > 0);
      await until(async () => (await page.$('#hub-logo[src]')) === null);
      await page.setRequestInterception(true);
      // From here on the requests of the page are answered with the same SVG. Cutting off the 19
      // characters of "data:image/svg+xml," and decoding the rest gives the bare markup.
      page.on('request', request =>
        request.respond({ contentType: 'image/svg+xml', body: decodeURIComponent(pictureOf(0, 60, 90).slice(19)) }),
      );
      await page.evaluate(() => dispatchEvent(new Event('online')));
      // The answer is 60 px wide, so this width proves that the picture was loaded and decoded,
      // not merely that an element with an address exists.
      const isLoaded = (selector: string) =>
        page.evaluate(of => (document.querySelector(of) as HTMLImageElement | null)?.naturalWidth === 60, selector);
      for (const picture of ['.gicon img', '#hub-logo:not(.hidden)', '.bg-layer.on img', '.app-tile.art .hero']) {
        await until(() => isLoaded(picture));
      }

      await page.click('#tab-apps');
      await page.focus('.app-tile');
      // The app's picture is already there at this second pass. Replacing the focused tile would
      // drop the focus to the body, and its text would no longer be "Quill".
      await page.evaluate(() => dispatchEvent(new Event('online')));
      assert.equal(await page.evaluate(() => document.activeElement?.textContent), 'Quill', 'the keyboard stays');
    },
  ));

/** Runs before the page's scripts. The tests' own browser draws with the processor, where most motion is left out. */
function withGraphicsHardware() {
  // Taken before the prototype is changed, so that the replacement can still reach the browser's
  // own method and does not call itself. The looser type lets any kind of context be passed on.
  const getContext = HTMLCanvasElement.prototype.getContext as (
    this: unknown,
    kind: string,
    ...more: unknown[]
  ) => unknown;
  Object.assign(HTMLCanvasElement.prototype, {
    getContext(kind: string, ...more: unknown[]) {
      // Null is the standard answer when a context cannot be had. The test by `includes` covers
      // "webgl2" as well; other kinds, such as "2d", go to the browser with the right canvas as
      // `this`.
      return kind.includes('webgl') ? null : getContext.call(this, kind, ...more);
    },
  });
  return { isDesktop: true };
}

test('with graphics hardware the covers spring aside, and the picture behind them drifts', () =>
  withHome({ storage: strip(4), desktop: withGraphicsHardware, reducedMotion: false }, async page => {
    // All readings are taken inside the page. With a round trip between the click and the second
    // reading, the animation would already have moved the tile.
    const way = await page.evaluate(async () => {
      const tile = document.querySelectorAll<HTMLElement>('.gicon')[1];
      const lefts = [tile?.getBoundingClientRect().left ?? 0];
      tile?.click();
      // The box includes the animation's transform, so although the tile's new place in the layout
      // is set, it must still measure where it stood before the click.
      lefts.push(tile?.getBoundingClientRect().left ?? 0);
      await Promise.all(tile?.getAnimations().map(animation => animation.finished) ?? []);
      lefts.push(tile?.getBoundingClientRect().left ?? 0);
      return lefts.map(Math.round);
    });
    const [before, first, last] = way;
    assert.equal(first, before, 'it sets out from where it stood');
    // A tile that stood at 300 has to end at 286 once its animations have finished.
    assert.equal(last, (before ?? 0) - 14);
    const drifts = () =>
      page.$eval('.bg-layer.on img', picture => getComputedStyle(picture).animationName === 'heroDrift');
    await until(drifts);
    assert.ok(await page.$('#bg-drift-keyframes'));
  }));

test('the hub panel keeps what the user says of a game', () =>
  withHome({ storage: strip(2, () => ({ hours: '12.5', platform: 'gog' })) }, async page => {
    assert.equal(await textOf(page, 'card-hours'), '12.5 hours');
    assert.equal(await textOf(page, 'card-platform'), 'GOG');
    assert.equal(await isShown(page, 'hub-community'), false);
    // nth-of-type counts from 1, so the value is both the rating and the place of the button.
    const star = (value: number) => page.click(`#hub-stars button:nth-of-type(${value})`);
    const lit = async () => (await page.$$('#hub-stars button.on')).length;

    await star(3);
    assert.equal(await lit(), 3);
    assert.deepEqual(await stored(page, 'zolvarin-ratings-v1'), { 'custom-A': 3 });
    // Choosing the rating that is already set takes it back, so the lit stars go from three to
    // none.
    await star(3);
    assert.equal(await textOf(page, 'toast'), 'Rating cleared for A.');
    assert.equal(await lit(), 0);

    await page.click('#inst-toggle');
    assert.equal(await textOf(page, 'toast'), 'A marked as not installed.');
    // The choice is stored as an explicit false, which differs from a game about which nothing was
    // said.
    assert.equal((await stored(page, 'zolvarin-installed-v1'))['custom-A'], false);
  }));

/**
 * Stored under the pin's key before the page starts. It has to outlast a search that failed for
 * lack of a network and give way to the wiki once that is found.
 */
const ARTICLE_OF_A = { 'custom-A': 'https://en.wikipedia.org/wiki/Hades' };

test('a wiki looked for without a network is looked for again, and an article serves only until the next start', () =>
  withHome(
    {
      storage: { ...strip(1, () => ({ name: 'Hades II' })), 'zolvarin-wiki-v3': ARTICLE_OF_A },
      desktop: () => {
        const offline = { ok: false, status: 0, url: '', text: '', error: 'net::ERR_INTERNET_DISCONNECTED' };
        const asked: string[] = [];
        return {
          isDesktop: true,
          asked,
          fetchText: async ({ url }: { url: string }) => {
            asked.push(url);
            // Read at each request, so the test can switch the network on by setting this
            // attribute, without a reload.
            if (!document.body.dataset.online) return offline;
            // Only this one address has a wiki; other requests get a 404. That is an answer,
            // unlike the status 0 given while offline.
            const isWiki = url.startsWith('https://hadesii.wiki.gg/api.php?');
            const text = '{"query":{"general":{"sitename":"Hades II Wiki"}}}';
            return { ok: isWiki, status: isWiki ? 200 : 404, url, text };
          },
        };
      },
    },
    async page => {
      const cached = () => stored(page, 'zolvarin-wiki-v3');
      await page.click('#btn-wiki');
      await page.waitForSelector('#wiki-modal.open');
      assert.equal(await page.evaluate(() => document.activeElement?.id), 'wiki-modal', 'Enter does not ask again');
      assert.deepEqual(await cached(), ARTICLE_OF_A);

      await page.evaluate(() => {
        document.body.dataset.online = 'yes';
      });
      await page.click('#wiki-modal-ok');
      // Both clicks happen in one task, so the user has already gone to the library before any
      // answer to the search can come in.
      await page.evaluate(() => {
        for (const id of ['btn-wiki', 'tab-library']) document.getElementById(id)?.click();
      });
      await until(async () => (await cached())['custom-A'] === 'https://hadesii.wiki.gg');
      assert.equal(await page.$eval('.tab.active', tab => tab.id), 'tab-library', 'a late find takes nobody away');
    },
  ));

test('the clock keeps the form that the user chose', () =>
  withHome({}, async page => {
    // The hour may have one digit in the form with AM or PM, as in 9:05 AM, while the other form
    // needs two, as in 09:05. The reload shows that the choice is kept and not just displayed.
    assert.match((await textOf(page, 'clock')) ?? '', /^\d{1,2}:\d\d [AP]M$/);
    await page.click('#clock');
    assert.match((await textOf(page, 'clock')) ?? '', /^\d\d:\d\d$/);
    await page.reload();
    assert.match((await textOf(page, 'clock')) ?? '', /^\d\d:\d\d$/);
  }));

test('coming back to Home changes neither the selection nor the truth of the edge fade', () =>
  withHome({ storage: strip(20) }, async page => {
    // The whole scroll width is more than can be scrolled, so the browser stops at the end of the
    // strip.
    await page.$eval('#strip-viewport', view => view.scrollTo(view.scrollWidth, 0));
    await page.click(tile('S'));
    await page.click('#tab-apps');
    // The window changes its width while another view is open, so the strip has to cope with a new
    // size when it comes back.
    await page.setViewport({ width: 1300, height: 900 });
    await page.click('#tab-home');
    // Longer than the strip takes to come to rest.
    await rest(page, 500);
    assert.equal(await selected(page), 'S');
    assert.equal(await page.$eval('#strip-viewport', view => view.classList.contains('at-start')), false);
  }));

test('both layers of the backdrop drift by one clock', () =>
  withHome({ storage: strip(2), desktop: withGraphicsHardware, reducedMotion: false }, async page => {
    // A picture without an animation gives NaN, which passes neither comparison below, so a
    // missing drift cannot count as a match.
    const clocks = () =>
      page.$$eval('.bg-layer img', pictures =>
        pictures.map(picture => Number(picture.getAnimations()[0]?.currentTime)),
      );
    // The first drift must be well under way. If the second layer began a clock of its own, it
    // would start near 0 against more than 300 ms, far beyond the 40 that are allowed.
    await until(async () => (await clocks()).some(ms => ms > 300));
    await page.click(tile('B'));
    await until(async () => (await logged(page, 'backdrop: B')).length > 0);
    const [one = 0, other = 0] = await clocks();
    assert.ok(Math.abs(one - other) < 40, `${one} and ${other}`);
  }));
