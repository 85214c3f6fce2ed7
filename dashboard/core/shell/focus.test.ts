import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';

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
  const afterEvent = (event: 'focus' | 'blur') =>
    page.evaluate(name => {
      const { __snd } = globalThis as unknown as { __snd: { last(): unknown; play(action: string): void } };
      dispatchEvent(new Event(name));
      const before = __snd.last();
      __snd.play('move');
      return {
        still: ['anim-paused', 'idle-settled'].filter(hold => document.documentElement.classList.contains(hold)).length,
        sounded: __snd.last() !== before,
      };
    }, event);

  assert.deepEqual(await afterEvent('blur'), { still: 2, sounded: false });
  assert.deepEqual(await afterEvent('focus'), { still: 0, sounded: true });

  // A click into a frame, and from there to another program.
  await page.evaluate(
    "document.body.appendChild(Object.assign(document.createElement('iframe'), { id: 'film' })).focus()",
  );
  assert.deepEqual(await afterEvent('blur'), { still: 0, sounded: true });
  await page.evaluate('document.hasFocus = () => false');
  await page.waitForSelector('.anim-paused.idle-settled');
  await page.evaluate('delete document.hasFocus');
  await page.waitForSelector(':root:not(.anim-paused, .idle-settled)');
  await close();
});
