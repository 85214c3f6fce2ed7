/*
 * Checks the background in two ways: the flake positions as plain computation, and the finished
 * look in a real browser page. The page tests open the dashboard with chosen storage, then read
 * back body attributes, inline style values and canvas pixels. Painting happens after loading, so
 * those tests wait for a visible sign of it before they assert. Each test closes the pages it
 * opened.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { goldFlakes } from '../../../common/flakes.ts';
import { openPage } from '../../../tests/page.ts';
import { until } from '../../../tests/until.ts';

test('the flakes stand where they always stood, and more of them move none', () => {
  const [first, second] = goldFlakes(230);
  assert.deepEqual([first?.tier, first?.drift, first?.shape, first?.glimmers], [1, 0, 2, false]);
  assert.deepEqual([first?.x.toFixed(4), first?.y.toFixed(4)], ['0.7205', '0.5161']);
  assert.deepEqual(
    [first?.size.toFixed(2), first?.opacity.toFixed(3), first?.driftCycle.toFixed(1)],
    ['4.45', '0.427', '57.5'],
  );
  assert.deepEqual([second?.tier, second?.drift, second?.glimmers], [2, 1, true]);
  // A shorter field must be the exact beginning of a longer one, so a changed count only adds or
  // removes flakes at the end.
  assert.deepEqual(goldFlakes(190), goldFlakes(230).slice(0, 190));

  // Liveliness may change other traits, but not place, size or turn.
  const places = (lively: boolean) => goldFlakes(50, lively).map(({ x, y, size, turn }) => [x, y, size, turn]);
  assert.deepEqual(places(true), places(false));
});

/** What the settings have done to the page. */
const look = () => {
  // Reads the inline style of the root element only, so a value that comes from a style sheet
  // would show as "".
  const read = (name: string) => document.documentElement.style.getPropertyValue(name);
  const { classList, dataset } = document.body;
  return {
    theme: dataset.aurora,
    cards: dataset.cardtheme,
    classes: [...classList].sort(),
    glass: [read('--glass-rgb'), read('--glass-a'), read('--glass-clear-a'), read('--bg-blur')],
  };
};

test('a saved look stands before the first picture, an unknown theme falls back to the first one', async () => {
  const saved = { auroraTheme: 'sky', cardTheme: 'midnight', textSize: 'large', bgMotion: false, bgBlur: 9 };
  const chosen = await openPage({ storage: { 'zolvarin-settings-v1': saved } });
  // No glass strength was saved, and 0.440 and 0.000 are the clear ends of their ranges, as at
  // full strength.
  assert.deepEqual(await chosen.page.evaluate(look), {
    theme: 'sky',
    cards: 'midnight',
    classes: ['bg-still', 'text-large'],
    glass: ['255,255,255', '0.440', '0.000', '9px'],
  });
  // on a dark card of a light page
  assert.equal(await chosen.page.$eval('#hub-ach-h', words => getComputedStyle(words).color), 'rgb(255, 255, 255)');
  await chosen.close();

  const odd = await openPage({
    storage: { 'zolvarin-settings-v1': { auroraTheme: 'plaid', cardTheme: 'plaid', glassStrength: 0 } },
  });
  // Strength 0 gives the solid ends, 0.970 for both. Theme and cards are absent because undefined
  // fields are lost on the way out of the page.
  assert.deepEqual(await odd.page.evaluate(look), {
    classes: [],
    glass: ['22,24,36', '0.970', '0.970', '12px'],
  });
  await odd.close();
});

const hasFlakes = (page: Page) =>
  page.$eval('#goldflakes', canvas => {
    const { width, height } = canvas as HTMLCanvasElement;
    const pixels = (canvas as HTMLCanvasElement).getContext('2d')?.getImageData(0, 0, width, height).data ?? [];
    // An untouched canvas is all zeros, so one byte above zero proves that something was drawn.
    return pixels.some(value => value > 0);
  });

test('the aurora’s lights are painted once, five times three layers, and gold lies over them', async () => {
  const { page, errors, close } = await openPage({ reducedMotion: true });
  // Five lights with three pictures each make 15.
  await page.waitForFunction(() => document.querySelectorAll('#aurora .orb > img').length === 15);
  assert.ok(await hasFlakes(page));
  assert.deepEqual(errors, []);
  await close();
});

test('with background motion off the flakes still lie there, also after the window has changed its size', async () => {
  const { page, close } = await openPage({ storage: { 'zolvarin-settings-v1': { bgMotion: false } } });
  await until(() => hasFlakes(page));
  await page.setViewport({ width: 1280, height: 720 });
  // Setting a canvas's width empties it, so pixels found after this point were drawn anew for the
  // new size.
  await page.waitForFunction(() => (document.getElementById('goldflakes') as HTMLCanvasElement).width === 1280);
  assert.ok(await hasFlakes(page));
  await close();
});
