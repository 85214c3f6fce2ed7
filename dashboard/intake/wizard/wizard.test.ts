/*
 * Drives the first-run wizard in a real page and checks what it leaves in storage. One test closes
 * it in three ways and expects the done flag after each. The other walks through the six steps
 * with a fake desktop host, so the Steam library is a single made-up game. Its steps build on each
 * other: the key saved on the third page and the synced game come back in the closing message.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';
import { isSeen, stored, textOf } from '../../library/testing.ts';

const OPTIONS = { firstRun: true, reducedMotion: true, width: 1280, height: 720 };

test('however the wizard is closed, it counts as done', async () => {
  const { page } = await openPage(OPTIONS);
  const ways = [() => page.click('#wiz-skip'), () => page.click('#wiz-close'), () => page.keyboard.press('Escape')];
  for (const close of ways) {
    // An earlier way of closing has stored the flag, and with it the wizard would stay shut after
    // the reload.
    await page.evaluate(() => localStorage.clear());
    await page.reload();
    await page.waitForSelector('#setup-wizard.open');
    await close();
    assert.equal(await isSeen(page, '#setup-wizard'), false);
    assert.equal(await stored(page, 'setup-done'), 1);
  }
});

test('Next saves the key and the profile, Back saves nothing, and a notice stays with its page', async () => {
  const { page } = await openPage({
    ...OPTIONS,
    desktop: () => ({
      fetchSteamLibrary: async () => ({ ok: true, games: [{ appid: 10, name: 'Orbit', playtime_forever: 60 }] }),
      openExternal: async (url: string) => Object.assign(globalThis, { opened: url }),
    }),
  });
  const go = async (...buttons: string[]) => {
    for (const button of buttons) await page.click(`#wiz-${button}`);
  };
  await page.waitForSelector('#setup-wizard.open');
  // The confetti canvas stays hidden because `wizFireConfetti` returns early under reduced motion.
  assert.deepEqual([await isSeen(page, '#wiz-back'), await isSeen(page, '#wiz-confetti')], [false, false]);
  await go('next', 'next');
  assert.equal(await textOf(page, '#wiz-step-label'), 'Step 3 of 6: Steam API key');
  await page.click('#wiz2-apikey-link');
  assert.equal(await page.evaluate('opened'), 'https://steamcommunity.com/dev/apikey');
  await page.click('#wiz2-steam-save');
  assert.equal(await textOf(page, '#wiz2-steam-status'), 'No key yet. You can add one later in Settings.');

  await page.type('#wiz2-steam-key', 'abc');
  // Back drops the typed `abc`, and coming back by Next saves the login page, which has no form.
  await go('back', 'next');
  assert.equal(await textOf(page, '#wiz2-steam-status'), '');
  assert.equal((await stored(page, 'settings')).steamKey, '');
  await go('next', 'next');
  await page.type('#wiz2-profile-name', 'mara');
  assert.equal(await textOf(page, '#wiz2-profile-pic-pv-letter'), 'M');
  await go('next');
  assert.equal(await textOf(page, '#profile-name-display'), 'mara');
  assert.equal(await textOf(page, '#wiz-next'), 'Done');
  // The first click closes the wizard, so the second one lands on what lies beneath.
  await page.click('#wiz-next', { count: 2 });
  assert.match(await textOf(page, '#toast'), /Setup done: Steam library sync is on; 1 game in your library; your data/);
  assert.notEqual(
    await page.evaluate('getSelection().type'),
    'Range',
    'a double click selects nothing on the page beneath',
  );
});
