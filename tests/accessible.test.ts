// axe-core finds nothing serious in any view, window, menu or Settings tab, nor in the Setup.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import axe from 'axe-core';
import type { Page } from 'puppeteer-core';
import { type HubOptions, openHub } from './hub.ts';
import { openSetup } from './setup.ts';
import { FIRST_TOUR, goTo, livedInLibrary, prepareTour, type Stop, TOUR } from './tour.ts';

/** Colours are judged when nothing fades any more. */
async function prepare(page: Page) {
  await page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'reduce' }]);
  await page.evaluate(axe.source);
}

/** In the window on top, or else in the whole page. */
const findings = (page: Page) =>
  page.evaluate(async () => {
    for (const motion of document.getAnimations()) {
      if (motion.effect?.getTiming().iterations === 1 && motion.timeline === document.timeline) motion.finish();
    }
    const place = [...document.querySelectorAll('[role="dialog"].open')].at(-1) ?? document;
    const checker = (globalThis as unknown as { axe: typeof axe }).axe;
    const { violations } = await checker.run(place, { iframes: false, resultTypes: ['violations'] });
    return (
      violations
        .filter(({ impact }) => impact === 'serious' || impact === 'critical')
        .flatMap(({ id, nodes }) => nodes.map(({ target }) => `${id} at ${target}`))
        // The clock's name says what it does; the time is its description.
        .filter(fault => fault !== 'label-content-name-mismatch at #clock')
    );
  });

async function walk(tour: Stop[], options: HubOptions) {
  const { page } = await openHub({ screen: { width: 1280, height: 720 }, prepare: prepareTour, ...options });
  await prepare(page);
  const found: string[] = [];
  for (const stop of tour) {
    await goTo(page, stop);
    found.push(...(await findings(page)).map(finding => `${stop[0]}: ${finding}`));
  }
  assert.deepEqual(found, []);
}

/** With them Customize offers pictures and game night finds games. */
const KEYS = { 'zolvarin-settings-v1': { sgdbKey: 'art', steamKey: 'A'.repeat(32) } };

test('a hub that is lived in', () => walk(TOUR, { storage: { ...livedInLibrary(), ...KEYS } }));

test('covers without their pictures', () =>
  walk(
    [
      ['home', [], '.gicon .tile-art'],
      ['library', ['#tab-library'], '.lib-tile .tile-art'],
    ],
    {
      storage: livedInLibrary(),
      prepare(_platform, internet) {
        internet.offline = true;
      },
    },
  ));

test('an empty hub and its wizard, in a light theme', () =>
  walk(FIRST_TOUR, { firstRun: true, storage: { 'zolvarin-settings-v1': { auroraTheme: 'white' } } }));

for (const face of ['install', 'uninstall', 'uninstalled'] as const) {
  test(`the Setup's page "${face}"`, async t => {
    const { page, close } = await openSetup({ face });
    t.after(close);
    await prepare(page);
    assert.deepEqual(await findings(page), []);
  });
}
