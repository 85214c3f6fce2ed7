/*
 * Takes the focus away from an opened page and gives it back, and checks that the animation
 * classes and the sounds follow. It covers a plain blur and then a focus that moves into a frame,
 * where no event tells the page of the later changes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';

const HOLDS = '.anim-paused.idle-settled';
/**
 * Matches only when both classes are gone, so a half-lifted hold keeps the test waiting.
 */
const NO_HOLD = ':root:not(.anim-paused, .idle-settled)';

test('away from the window the page is still and silent, and comes back by itself', async () => {
  const { page, close } = await openPage({
    storage: {
      'zolvarin-settings-v1': {
        focusOnlyAudio: true,
        pauseAnimsUnfocused: true,
        lowCpuUnfocused: true,
        expReset052: true,
      },
    },
  });
  // A sound that was let through replaces what `last()` returns; a silenced one leaves the same
  // value there.
  const sounds = () =>
    page.evaluate(() => {
      const { __snd } = globalThis as unknown as { __snd: { last(): unknown; play(action: string): void } };
      const before = __snd.last();
      __snd.play('move');
      return __snd.last() !== before;
    });
  // The function set on `document` hides the browser's own `hasFocus`, and deleting it brings that
  // one back.
  const leave = "document.hasFocus = () => false; dispatchEvent(new Event('blur'))";

  await page.evaluate(leave);
  await page.waitForSelector(HOLDS);
  assert.equal(await sounds(), false);
  await page.evaluate("delete document.hasFocus; dispatchEvent(new Event('focus'))");
  await page.waitForSelector(NO_HOLD);
  assert.equal(await sounds(), true);

  // A click into a trailer: the focus has left the page before it is in the frame. Then only a look can tell,
  // and the trailer may go with the focus in it.
  await page.evaluate(`{
    left = 0;
    new MutationObserver(changes => left += changes.filter(({ oldValue }) => oldValue.includes('anim-paused')).length)
      .observe(document.documentElement, { attributeFilter: ['class'], attributeOldValue: true });
    film = document.body.appendChild(document.createElement('iframe'));
    ${leave};
    delete document.hasFocus;
    film.focus();
  }`);
  await page.evaluate('new Promise(resolve => setTimeout(resolve, 700))');
  // `left` counts class changes away from a paused state, so even a hold that came and went during
  // the wait would show.
  assert.equal(await page.evaluate('left'), 0);
  // No blur is sent this time: the page has to find out by asking `hasFocus`.
  await page.evaluate('document.hasFocus = () => false');
  await page.waitForSelector(HOLDS);
  await page.evaluate('delete document.hasFocus');
  await page.waitForSelector(NO_HOLD);
  await page.evaluate('film.remove()');
  // The frame took the focus with it when it was removed, so the page has to get it back.
  await page.waitForFunction('document.hasFocus()');
  await close();
});
