import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { type OpenedPage, openPage } from '../../../tests/page.ts';

// The small helpers of the mouse, on a page of their own.
const CODE = `
  import { glowFx, startGlow } from './dashboard/core/motion/glow.ts';
  import { dismissOnScrim, watchPresses } from './dashboard/core/ui/scrim.ts';
  import { startScrollbar } from './dashboard/core/shell/scrollbar.ts';
  import { startTooltip } from './dashboard/core/ui/tooltip.ts';

  document.head.append(Object.assign(document.createElement('style'), { textContent:
    'body { margin: 0 } #hub-tip, #scrim, #page-scroll, #glow-fx { position: fixed } #glow-fx { pointer-events: none } #scrim { inset: 100px } #panel { width: 50%; height: 50% }' +
    '#page-scroll { right: 0; top: 0; width: 12px } #page-scroll-track { position: relative; height: 400px } #page-scroll-thumb { position: absolute; width: 12px }' }));
  document.body.innerHTML =
    '<button id="corner" data-tip="A longer text than there is room for" style="position:fixed;right:20px;top:0;width:20px;height:20px"></button>' +
    '<div id="scrim"><div id="panel"></div></div>' +
    '<div id="page-scroll"><button id="page-scroll-up"></button><div id="page-scroll-track"><div id="page-scroll-thumb"></div></div><button id="page-scroll-down"></button></div>' +
    '<div id="long"></div>';
  window.closings = 0;
  watchPresses();
  dismissOnScrim(document.getElementById('scrim'), () => window.closings++);
  startTooltip();
  startScrollbar();
  startGlow();
`;

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ code: CODE, width: 800, height: 600 });
});

test('the tooltip stays inside the window, below an anchor at its top', async () => {
  const { page } = opened;
  await page.mouse.move(770, 10);
  const tip = await page.$eval('#hub-tip', element => element.getBoundingClientRect().toJSON());
  assert.equal(Math.round(tip.right), 792);
  assert.equal(tip.top, 30);
  await page.mouse.move(400, 590);
  assert.equal(await page.$eval('#hub-tip', element => element.classList.contains('show')), false);
});

test('only a press that begins and ends beside the panel closes its window', async () => {
  const { page } = opened;
  const drag = async (from: [number, number], to: [number, number]) => {
    await page.mouse.move(...from);
    await page.mouse.down();
    await page.mouse.move(...to);
    await page.mouse.up();
    return page.evaluate(() => (window as unknown as { closings: number }).closings);
  };
  const [inside, beside]: [number, number][] = [
    [150, 150],
    [650, 450],
  ];
  assert.equal(await drag(inside as [number, number], beside as [number, number]), 0);
  assert.equal(await drag(beside as [number, number], inside as [number, number]), 0);
  assert.equal(await drag(beside as [number, number], beside as [number, number]), 1);
  await page.$eval('#scrim', scrim => (scrim as HTMLElement).click());
  assert.equal(await page.evaluate(() => (window as unknown as { closings: number }).closings), 1);
});

test('the scrollbar shows only on a page that scrolls, and its thumb carries the page', async () => {
  const { page } = opened;
  const barShows = () => page.$eval('#page-scroll', bar => getComputedStyle(bar).display !== 'none');
  const setHeight = (px: number) =>
    page.evaluate(height => {
      const long = document.getElementById('long');
      if (long) long.style.height = `${height}px`;
      dispatchEvent(new Event('resize'));
    }, px);
  await setHeight(604);
  assert.equal(await barShows(), false);
  await setHeight(60_000);
  assert.equal(await barShows(), true);

  const thumb = await page.$eval('#page-scroll-thumb', element => element.getBoundingClientRect().toJSON());
  assert.equal(thumb.height, 40);
  await page.mouse.move(thumb.x + 5, thumb.y + 5);
  await page.mouse.down();
  await page.mouse.move(300, thumb.y + 5 + 360);
  await page.mouse.up();
  assert.equal(await page.evaluate(() => Math.round(scrollY)), 59_400);
});

test('particles leave the control under the mouse, and rest when it has gone', async () => {
  const { page } = opened;
  const glow = () =>
    page.evaluate(() => (window as unknown as { __glowFx(): { particles: number; running: boolean } }).__glowFx());
  await page.mouse.move(770, 10);
  await page.waitForFunction('__glowFx().particles > 4');
  await page.mouse.move(400, 590);
  await page.waitForFunction('!__glowFx().running');
  assert.equal((await glow()).particles, 0);

  for (const rest of ['anim-paused', 'idle-settled']) {
    const toggle = () => page.evaluate(name => document.documentElement.classList.toggle(name), rest);
    await page.mouse.move(770, 10);
    await page.waitForFunction('__glowFx().particles > 4');
    await toggle();
    await page.waitForFunction('!__glowFx().running');
    await toggle();
    await page.mouse.move(400, 590);
  }
});

test('particles keep their place on a scaled screen when the graphics driver restarts', async () => {
  const { page } = opened;
  await page.mouse.move(770, 10);
  const scale = await page.waitForSelector('#glow-fx').then(canvas =>
    canvas?.evaluate(element => {
      Object.defineProperty(window, 'devicePixelRatio', { value: 1.5, configurable: true });
      const context = (element as HTMLCanvasElement).getContext('2d');
      // The engine hands it back as a new one.
      context?.reset();
      element.dispatchEvent(new Event('contextrestored'));
      return context?.getTransform().a;
    }),
  );
  assert.equal(scale, 1.5);
});
