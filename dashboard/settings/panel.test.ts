/*
 * Drives the Settings panel in a real page and checks what is shown, what is saved and what
 * survives a reload. Three of the tests share one page, opened once beforehand, and depend on
 * their order: the first leaves the panel closed, the theme test opens it, and the processor
 * switch test goes on from there. The others open a page of their own, because they need different
 * stored settings, sizes or media features.
 */
import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { type OpenedPage, openPage } from '../../tests/page.ts';
import { logged, textOf } from '../../tests/reading.ts';
import { openTab, press, SET_UP } from './testing.ts';

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ storage: SET_UP, reducedMotion: true });
});

/**
 * Reads the page's storage directly, so it shows what was really written and not what the page
 * holds in memory. Nothing saved reads as an empty object.
 */
const saved = () => opened.page.evaluate(() => JSON.parse(localStorage.getItem('zolvarin-settings-v1') ?? '{}'));
const isOpen = () => opened.page.$eval('#settings-modal', panel => panel.checkVisibility());

test('Escape on Home opens Settings, and closes it again', async () => {
  await opened.page.keyboard.press('Escape');
  assert.equal(await isOpen(), true);
  await opened.page.keyboard.press('Escape');
  assert.equal(await isOpen(), false);
});

// Leaves the panel open, which the processor switch test relies on when it clicks a tab straight
// away.
test('a theme is chosen with the keyboard alone, applies at once and stays', async () => {
  const { page } = opened;
  await page.click('#btn-settings');
  await page.focus('[data-set-tab="appearance"]');
  await page.keyboard.press('Enter');
  // The visible dropdown is a sibling placed right after the select, hence the + in the selector.
  // One step down from the current theme must land on "white".
  await page.focus('#set-theme + .dd-wrap .dd-btn');
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.waitForFunction(() => document.body.dataset.aurora === 'white');
  assert.equal((await saved()).auroraTheme, 'white');

  await page.click('#set-text-large');
  assert.ok(await page.$eval('body', body => body.classList.contains('text-large')));
  // Puts the text size back, because later tests go on using this page.
  await page.click('#set-text-standard');
});

test('a switch shows whether it is on, also under one of Windows’ contrast themes', async () => {
  const { page } = await openPage({ reducedMotion: true });
  // The contrast theme is emulated through a protocol session, so the test does not depend on the
  // system it runs on.
  const session = await page.createCDPSession();
  await session.send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value: 'active' }] });
  const fillOf = (selector: string) => page.$eval(selector, part => getComputedStyle(part).backgroundImage);
  assert.notEqual(await fillOf('.switch.on'), await fillOf('.switch:not(.on)'));
});

test('a processor switch saves, shows its new face and says what it does', async () => {
  const { page } = opened;
  await page.click('[data-set-tab="experimental"]');
  await page.click('#set-idle-toggle');
  assert.equal((await saved()).idleSettle, true);
  assert.equal(await page.$eval('#set-idle-toggle', face => face.getAttribute('aria-pressed')), 'true');
  assert.match(await page.$eval('#toast', notice => notice.textContent ?? ''), /^Idle CPU settle on\./);
  assert.deepEqual(opened.errors, []);
});

test('head and tabs stay in place from tab to tab, and the cards fill the width without running out of it', async () => {
  // Large text is paired with the small window, the combination with the least room to spare.
  for (const [width, height, textSize] of [
    [1920, 1080, 'standard'],
    [1280, 720, 'large'],
  ] as const) {
    // The text size is stored before the page opens, so the layout is measured as it would be
    // after a start with that setting.
    const storage = { ...SET_UP, 'zolvarin-settings-v1': { textSize } };
    const { page } = await openPage({ storage, width, height, reducedMotion: true });
    await press(page, '#btn-settings');
    const layouts = await page.$$eval('.set-tab', tabs =>
      tabs.map(tab => {
        // Measuring right after the click needs no wait, since asking for a box makes the browser
        // update the layout first. It does require the tab to switch within the click itself.
        (tab as HTMLElement).click();
        const box = (selector: string) => document.querySelector(selector)?.getBoundingClientRect() as DOMRect;
        // Takes the right edges of the visible cards. The gap between the furthest one and the
        // container is the spare width: positive when the cards leave room, negative when they
        // stick out. A container ending at 1200 with cards up to 1180 gives 20.
        const rights = [...document.querySelectorAll('#set-cards > :not(.hidden)')].map(
          card => card.getBoundingClientRect().right,
        );
        return {
          tab: tab.textContent,
          place: [box('#set-h').y, box('#set-tab-about').x, box('#set-tab-about').y],
          spare: rights.length ? Math.round(box('#set-cards').right - Math.max(...rights)) : 0,
          isInside: box('#set-quit').top >= 0 && box('.set-panel').bottom <= innerHeight,
        };
      }),
    );
    // Pins the number of tabs, so that a selector that matches nothing cannot let the loop below
    // pass without checking anything.
    assert.equal(layouts.length, 11);
    for (const { tab, place, spare, isInside } of layouts) {
      // Places are compared with those of the first tab. Math.abs matters for more than the sign:
      // rounding -0.3 gives -0, which the strict comparison tells apart from 0.
      assert.deepEqual([place, Math.abs(spare), isInside], [layouts[0]?.place, 0, true], `${tab} at ${width}`);
    }
  }
});

test('every switch and choice is there after a restart, but for the freeze', async () => {
  const { page } = await openPage({ storage: SET_UP, reducedMotion: true });
  // Maps each switch's id to whether it is on. Fullscreen is kept out of the round.
  const faces = () =>
    page.$$eval('#set-cards .set-switch:not(#set-fullscreen-toggle)', switches =>
      Object.fromEntries(switches.map(face => [face.id, face.classList.contains('on')])),
    );
  await page.select('#set-screensaver-minutes', '60');
  // Turning every switch to the opposite of its starting state means that one which is not saved
  // falls back after the reload and is noticed.
  const flipped = Object.fromEntries(Object.entries(await faces()).map(([id, isOn]) => [id, !isOn]));
  for (const id of Object.keys(flipped)) await press(page, `#${id}`);
  assert.deepEqual(await faces(), flipped);
  assert.equal((await logged(page, 'ambient backdrop FROZEN')).length, 1);

  await page.reload();
  // The freeze is expected to be off again after the reload, while all the others keep their
  // flipped state.
  assert.deepEqual(await faces(), { ...flipped, 'set-freeze-toggle': false });
  // The first round switched the screensaver off, so this press turns it on. The hour in the
  // notice shows that the 60 minutes chosen before the reload were kept.
  await press(page, '#set-screensaver-toggle');
  assert.equal(await textOf(page, '#toast'), 'Screensaver on. It starts after 1 hour idle.');
});

// The stored "gong" matches no voice on offer. The first entry is already marked as chosen, so the
// test makes sure that clicking it still counts as a choice and plays its sound.
test('an unknown voice shows as the first one, and picking that one saves and plays it', async () => {
  const { page } = await openPage({
    storage: { ...SET_UP, 'zolvarin-settings-v1': { uiSound: 'gong' } },
    reducedMotion: true,
  });
  await openTab(page, 'sound');
  await page.click('#set-uisound + .dd-wrap .dd-btn');
  assert.equal(await textOf(page, '.dd-menu:not(.hidden) .on'), 'Aurora Droplet');
  await page.click('.dd-menu:not(.hidden) .on');
  assert.deepEqual(await page.evaluate('__snd.last()'), { pack: 'droplet', action: 'focus' });
});
