import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../tests/page.ts';

/** A Steam that fails at first, then knows two games. */
const steam = () => {
  let asked = 0;
  Object.assign(globalThis, { timesAsked: () => asked });
  return {
    isDesktop: true,
    fetchSteamLibrary: async () => {
      asked += 1;
      if (asked === 1) return { ok: false, error: 'Steam returned 500.' };
      const games = [
        { appid: 70, name: 'Orbit', playtime_forever: 72_090 },
        { appid: 80, name: 'Salt Road', playtime_forever: 0 },
      ];
      return { ok: true, games };
    },
  };
};

test('a return to the window brings Steam’s hours, at most every five minutes', async () => {
  const { page, close, errors } = await openPage({
    reducedMotion: true,
    desktop: steam,
    storage: {
      'zolvarin-settings-v1': { steamKey: 'made-up' },
      'zolvarin-steam-sync-v1': {
        hours: { 70: '3 hrs', 80: '5 hrs' },
        added: [
          { appid: 70, title: 'Orbit', hours: '' },
          { appid: 80, title: 'Salt Road', hours: '' },
        ],
      },
    },
  });
  const hoursOf = async (title: string) => {
    await page.evaluate(`__wiki.openGame('${title}')`);
    return page.$eval('#dt-hours', hours => hours.textContent);
  };
  const returnToWindow = () => page.evaluate(() => dispatchEvent(new Event('focus')));

  // the page asks by itself soon after its start
  await page.waitForFunction('timesAsked() === 1');
  assert.equal(await hoursOf('Orbit'), '3 hours');
  await returnToWindow();
  await page.waitForFunction('timesAsked() === 2');
  assert.equal(await hoursOf('Orbit'), '1,201.5 hours');
  assert.equal(await hoursOf('Salt Road'), 'Not tracked');
  await returnToWindow();
  assert.equal(await page.evaluate('timesAsked()'), 2);
  assert.deepEqual(errors, []);
  await close();
});
