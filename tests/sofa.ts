// The whole hub in the hands of someone who has only a controller. Every stop of the D-pad is looked at.
import assert from 'node:assert/strict';
import type { Page } from 'puppeteer-core';
import { furnish } from '../platform/standin/pc/furnished.ts';
import { type ButtonName, hopTo, plugGamepad } from './gamepad.ts';
import { type HubOptions, openHub } from './hub.ts';
import { until } from './until.ts';

export const LONG_MS = 60_000;

declare const __padTest: { focus(): HTMLElement | null };

/** Large text on a small screen leaves the least room. Music and drifting gold only cost time here. */
export const SOFA_SETTINGS = { textSize: 'large', bgMotion: false, hoverMusic: false, expReset052: true };

/** Hundreds of hops each wait for frames, and without graphics hardware glass and light are most of a frame. */
const PLAIN =
  '*, ::before, ::after { backdrop-filter: none !important; filter: none !important; box-shadow: none !important; mask: none !important } .orb, canvas, video { display: none !important }';

/** What is wrong with the place of the focus; "" when it can be seen and nothing lies over it. */
function focusFault() {
  const focus = __padTest.focus();
  if (!focus) return '';
  const name = focus.id || focus.className;
  if (!focus.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return `${name} is hidden`;
  const { left, top, width, height } = focus.getBoundingClientRect();
  if (width < 2 || height < 2) return `${name} has no size`;
  // What is taller than its list shows from its top.
  const over = document.elementFromPoint(left + width / 2, top + Math.min(height / 2, 60));
  return focus.contains(over) ? '' : `${name} lies under ${over?.id || over?.className || 'the window’s edge'}`;
}

export const openLayers = (page: Page) =>
  page.$$eval('[role="dialog"].open, .shop-menu.open, .friend-menu:not(.hidden)', layers => layers.map(({ id }) => id));

export async function sitDown(options: HubOptions) {
  const hub = await openHub({
    screen: { width: 1280, height: 720 },
    prepare: ({ pc }) => furnish(pc),
    ...options,
  });
  const { page } = hub;
  page.setDefaultTimeout(LONG_MS);
  page.on('pageerror', error => hub.faults.push(String(error)));
  await page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'reduce' }]);
  await page.addStyleTag({ content: PLAIN });
  const pad = await plugGamepad(page, 1, { isMappedBySteam: true });
  const check = async () => assert.equal(await page.evaluate(focusFault), '');

  async function press(...buttons: ButtonName[]) {
    for (const button of buttons) {
      await pad.press(button);
      await check();
    }
  }

  const isAt = (control: string) => page.evaluate(wanted => __padTest.focus()?.matches(wanted), control);

  const goTo = (control: string) => hopTo(page, pad, control, check);

  async function use(control: string) {
    await goTo(control);
    await pad.press('cross');
  }

  /** Opens a layer from a control, moves about in it, and goes back to that control with Circle. */
  async function visit(control: string, layer: string, inside = () => press('down', 'right', 'down', 'up')) {
    const below = await openLayers(page);
    await use(control);
    await until(async () => (await openLayers(page)).includes(layer), LONG_MS);
    await inside();
    await press('circle');
    assert.deepEqual(await openLayers(page), below, `Circle leaves ${layer}, and only that`);
    assert.ok(await isAt(control), `${layer} leads back to ${control}`);
  }

  async function nextView(name: string, shown: string) {
    await press('r1');
    await page.waitForSelector(`#view-${name} ${shown}`, { visible: true });
  }

  return { ...hub, pad, press, isAt, goTo, use, visit, nextView };
}
