/*
 * Drives the screensaver in a browser page and judges it by its health line, its log and the
 * classes on its layer. Each test opens its own page with a small library, then moves the page's
 * clock on in place of waiting. Only Date.now jumps, so the idle check still has to come round on
 * its real timer before anything shows. Where a test expects that nothing happens, it first lets
 * several checks go by.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { openPage } from '../../../tests/page.ts';
import { logged } from '../../../tests/reading.ts';
import { until } from '../../../tests/until.ts';
import { isShown, openTab, passTime, press, SET_UP } from '../testing.ts';

/**
 * The tests store no wait of their own, so this has to reach the default one.
 */
const IDLE_MS = 15 * 60_000;

/**
 * Loads without a network and has a width, which is what canShow asks for. BROKEN calls itself a
 * PNG but cannot be decoded, so its width stays 0 and the game is skipped.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="3"/>')}`;
const BROKEN = 'data:image/png;base64,AAAA';

/** A page with one game for each hero address, named by its place. */
async function open(heroes: string[], settings = {}) {
  const games = heroes.map((heroUrl, index) => ({ id: `game-${index}`, name: `Game ${index}`, heroUrl }));
  const storage = { ...SET_UP, 'zolvarin-custom-games-v1': games, 'zolvarin-settings-v1': settings };
  return (await openPage({ desktop: () => ({}), storage, reducedMotion: true, width: 1280, height: 720 })).page;
}

const health = (page: Page) => page.evaluate('__ssHealth()') as Promise<string>;

/**
 * Counts from the last input. It waits for the layer and for a picture on it, so the tests go on
 * only when the start is complete.
 */
async function leaveAlone(page: Page) {
  await passTime(page, IDLE_MS);
  await page.waitForSelector('#screensaver.on .ss-art.on');
}

test('the input that wakes it does nothing else, and the next one acts', async () => {
  // This device has an empty mapping and holds a button and an axis down throughout. If pollPads
  // took it for a pad in use, the idle time would restart at each poll and the screensaver would
  // never come up.
  const page = await open([PICTURE]);
  await page.evaluate(`joystick = { mapping: '', buttons: [{ pressed: true }], axes: [1] };
    navigator.getGamepads = () => [joystick]`);
  await openTab(page, 'app');
  const toggle = '#set-launch-anim-toggle';
  const isOn = () => page.$eval(toggle, face => face.classList.contains('on'));
  const { x, y } = await page.$eval(toggle, face => {
    face.scrollIntoView({ block: 'center' });
    const { left, top } = face.getBoundingClientRect();
    return { x: left + 20, y: top + 20 };
  });
  // Pointer and focus both rest on the switch, so a click or a Space that got through would flip
  // it.
  await page.mouse.move(x, y);
  await page.focus(toggle);

  // The second press without a release arrives as a repeat. By then the screensaver is down, so
  // only the remembered wakingKey keeps the repeat from acting.
  const hold = async (key: 'Escape' | 'Space') => {
    await page.keyboard.down(key);
    await page.keyboard.down(key);
    await page.keyboard.up(key);
  };
  const wakers = {
    'a held Escape': () => hold('Escape'),
    'a held Space': () => hold('Space'),
    'a click': () => page.mouse.down().then(() => page.mouse.up()),
    'a tap': () => page.touchscreen.tap(x, y),
    'a button of the pad': async () => {
      // The second pad is taken away again once the layer fades. Left in place, its held button
      // would count as input at every poll and the next round could not start.
      await page.evaluate('navigator.getGamepads = () => [joystick, { buttons: [{ pressed: true }], axes: [] }]');
      await page.waitForSelector('#screensaver.bye');
      await page.evaluate('navigator.getGamepads = () => [joystick]');
    },
  };
  for (const [input, wake] of Object.entries(wakers)) {
    await leaveAlone(page);
    await wake();
    assert.equal(await health(page), 'off; 1 games can show', input);
    assert.deepEqual([await isShown(page, '#settings-modal'), await isOn()], [true, true], input);
  }

  await leaveAlone(page);
  // An event sent by script is not real input, so the screensaver stays up.
  await page.evaluate("dispatchEvent(new KeyboardEvent('keydown', { key: 'x' }))");
  assert.equal(await health(page), 'on, showing Game 0');
  // The move wakes it, so the press that follows finds it down and goes through to the switch.
  await page.mouse.move(x + 1, y);
  await page.mouse.down().then(() => page.mouse.up());
  assert.equal(await isOn(), false);
});

test('it changes to another game in turn, over a settled page, until it is switched off', async () => {
  // The middle game has no hero address and is never picked, hence 2 games in the health line and
  // only Game 0 or 2 on show. The added space gives the same picture a second address.
  const page = await open([PICTURE, '', `${PICTURE}%20`], { idleSettle: true });
  // Catches the job of the 12-second rotation and leaves an empty one on the timer, so pictures
  // change only when the test calls rotate. It has to be in place before the screensaver comes up,
  // because raise sets the interval.
  await page.evaluate(`{
    const every = setInterval;
    window.setInterval = (job, ms) => every(ms === 12000 ? (window.rotate = job) && (() => {}) : job, ms);
  }`);
  await leaveAlone(page);
  await page.waitForSelector('html.idle-settled');
  for (let turn = 0; turn < 3; turn++) {
    const before = await health(page);
    await page.evaluate('rotate()');
    // The next picture is decoded before the swap, so the change comes some time after the tick.
    // With two games and the current one avoided, every turn must bring the other.
    await until(async () => (await health(page)) !== before);
    assert.match(await health(page), /^on, showing Game [02]$/);
  }
  await page.$eval('#set-screensaver-toggle', face => (face as HTMLElement).click());
  assert.equal(await health(page), 'off; 2 games can show');
  assert.ok(await page.$('#set-screensaver-minutes:disabled'));

  await page.mouse.move(5, 5);
  assert.equal(await page.$('html.idle-settled'), null);
  assert.deepEqual(await logged(page, 'idle CPU settle'), [
    '[app] idle CPU settle on after 90 seconds without input',
    '[app] idle CPU settle off (input received)',
  ]);
});

test('it greets nobody who comes back from a game, and behind it the hub does not ask what runs', async () => {
  const page = await open([PICTURE]);
  // Counts the questions about running games; the comparison is true each time and is there for
  // the increment. The job of the 4-second interval is kept as poll and never scheduled, so the
  // test decides when it runs.
  await page.evaluate(`{
    asked = 0;
    desktop.getRunningState = async () => ({ ok: asked++ >= 0, matches: [], steamAppid: 0 });
    const every = setInterval;
    window.setInterval = (job, ms) => (ms === 4000 ? (window.poll = job) && 0 : every(job, ms));
  }`);
  // An own property hides the browser's value. It must be configurable, since the second call
  // defines it again.
  const show = (isHidden: boolean) =>
    page.evaluate(hidden => {
      Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, isHidden);
  await show(true);
  await passTime(page, IDLE_MS);
  await show(false);
  // An idle check reads the pads, then the clock.
  await page.evaluate('looks = 0; navigator.getGamepads = () => (looks++, [])');
  // Without this wait the assertion could pass merely because no check had run since the return.
  await page.waitForFunction('looks > 4');
  assert.equal(await health(page), 'off; 1 games can show');

  await leaveAlone(page);
  // While the screensaver is up, the poll asks nothing. Waking it asks once, through pollRunning
  // in ssDismiss, and so the count below goes from 0 to 1.
  await page.evaluate('asked = 0; poll()');
  assert.equal(await page.evaluate('asked'), 0);
  await page.mouse.move(9, 9);
  assert.deepEqual(await page.evaluate('[asked, __ssHealth()]'), [1, 'off; 1 games can show']);
});

test('over a shop it waits for an hour after the last page was turned', async () => {
  const page = await open([PICTURE]);
  await press(page, '#shop-menu .shop-item');
  await passTime(page, 3 * IDLE_MS);
  await page.$eval('#shop-webview', view => view.dispatchEvent(new Event('did-navigate')));
  // 90 minutes have now passed since the last input but only 45 since the page was turned, which
  // is short of the 60 for an outside page. The 15 added by leaveAlone at the end make it exactly
  // 60, and that is enough.
  await passTime(page, 3 * IDLE_MS);
  // An idle check reads the pads, then the clock.
  await page.evaluate('looks = 0; navigator.getGamepads = () => (looks++, [])');
  await page.waitForFunction('looks > 6');
  assert.equal(await health(page), 'off; 1 games can show');
  await leaveAlone(page);
});

test('without a picture it never covers the page, and says why', async () => {
  const bare = await open([''], { idleSettle: true });
  await passTime(bare, IDLE_MS);
  await until(async () => (await logged(bare, 'no games with resolved hero art yet (1 games')).length);
  assert.equal(await bare.$('#screensaver.on'), null);

  const broken = await open([BROKEN]);
  // Notes even a brief change of class, which a look at the layer afterwards could miss.
  await broken.evaluate(`raised = false; new MutationObserver(() => (raised = true))
    .observe(document.getElementById('screensaver'), { attributeFilter: ['class'] })`);
  await passTime(broken, IDLE_MS);
  const skipped = '[screensaver] could not load the hero art for Game 0 (a local image); skipped it';
  // One game gives two attempts, as ssShow counts from 1 down to 0 and ssPick returns the only
  // game even when told to avoid it. So the skip is logged twice before the start is given up.
  const round = [skipped, skipped, '[screensaver] screensaver could not start: none of its pictures could be loaded'];
  await until(async () => (await logged(broken, '[screensaver]')).length >= 3);
  // An idle check reads the pads, then the clock.
  await broken.evaluate('looks = 0; navigator.getGamepads = () => (looks++, [])');
  await broken.waitForFunction('looks > 4');
  // Still three lines after more idle checks: restsUntil turns them away before any picture is
  // tried.
  assert.deepEqual(await logged(broken, '[screensaver]'), round, 'it rests');
  // As long as the rest lasts, so the next check tries again and logs the same three lines.
  await passTime(broken, 5 * 60_000);
  await until(async () => (await logged(broken, '[screensaver]')).length >= 6);
  assert.deepEqual(
    [await logged(broken, '[screensaver]'), await broken.evaluate('raised')],
    [[...round, ...round], false],
  );
});
