import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';

const storage = {
  'zolvarin-custom-games-v1': [{ id: 'orbit', name: 'Quiet Orbit' }],
  'zolvarin-apps-v1': ['Atlas', 'Lantern'].map(title => ({ title, exe: `C:\\${title}.exe` })),
};

const launching = () => ({
  async launchApp() {
    document.body.classList.add('launched');
    return { ok: true };
  },
});

test('a finger opens the card that it taps; the buttons that come up under it count from its next tap on', async () => {
  const { page } = await openPage({ storage, desktop: launching, reducedMotion: true });
  const has = async (selector: string) => (await page.$(selector)) !== null;
  const centreOf = (selector: string) =>
    page.$eval(selector, control => {
      const { x, y, width, height } = control.getBoundingClientRect();
      return [x + width / 2, y + height / 2] as const;
    });

  await page.click('#tab-library');
  await page.hover('#lib-grid .lib-tile');
  const pin = await centreOf('#lib-grid [data-pin-key]');
  await page.mouse.move(1, 1);
  await page.touchscreen.tap(...pin);
  assert.deepEqual([await has('#detail-modal.open'), await has('.gicon')], [true, false]);
  await page.keyboard.press('Escape');
  await page.touchscreen.tap(...pin);
  assert.deepEqual([await has('#detail-modal.open'), await has('.gicon')], [false, true]);

  await page.click('#tab-apps');
  const edit = await centreOf('[aria-label="Edit Lantern"]');
  await page.touchscreen.tap(...edit);
  assert.deepEqual([await has('.launched'), await has('#app-modal.open')], [true, false]);
  await page.touchscreen.tap(...edit);
  assert.ok(await has('#app-modal.open'));
});
