import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { LAUNCH_BIG_MIN_H, LAUNCH_BIG_MIN_W } from './launch-overlay.ts';
import { pretendHub } from './testing.ts';

const DISMISSED = { onLaunchOverlayDismiss: { reason: 'focus' } };

/** A hub whose launch transition has just begun. */
function launching(t: TestContext) {
  t.mock.timers.enable({ apis: ['setInterval'] });
  const hub = pretendHub(t);
  hub.showHub();
  hub.launchOverlayOpen();
  return {
    ...hub,
    /** Lets the watch look at the foreground a number of times. */
    async look(times = 1) {
      for (let count = 0; count < times; count++) {
        hub.time.now += 600;
        t.mock.timers.tick(600);
        await settled();
      }
      return hub.pushes.splice(0);
    },
    show: (width: number, height: number) =>
      hub.pc.processes.start(hub.install(`C:\\${width}x${height}.exe`, { width, height })),
  };
}

test('the transition ends when the game has the screen', async t => {
  const { look, show, launchOverlayOpen, launchOverlayClose } = launching(t);
  assert.deepEqual(await look(), []);
  show(LAUNCH_BIG_MIN_W, LAUNCH_BIG_MIN_H);
  launchOverlayOpen();
  assert.deepEqual(await look(), [DISMISSED], 'two requests to open it make one watch');
  assert.deepEqual(await look(2), [DISMISSED, DISMISSED], 'the page may have missed it');
  launchOverlayClose();
  assert.deepEqual(await look(20), []);
});

test('a small window in front ends it only when it stays', async t => {
  const { look, show, showHub } = launching(t);
  show(LAUNCH_BIG_MIN_W - 1, 2000);
  assert.deepEqual(await look(8), []);
  showHub();
  assert.deepEqual(await look(), []);
  show(2000, LAUNCH_BIG_MIN_H - 1);
  assert.deepEqual(await look(9), []);
  assert.deepEqual(await look(), [DISMISSED]);
});

test('Escape is taken from everybody only while the transition runs', async t => {
  const { look, pc, pushes, windows, launchOverlayOpen, launchOverlayClose } = launching(t);
  const ends = {
    'the page closes it': launchOverlayClose,
    'the page reloads or dies': () => windows[0]?.emit('pageGone'),
    'the window closes': () => windows[0]?.emit('closed'),
  };
  for (const [reason, end] of Object.entries(ends)) {
    launchOverlayOpen();
    assert.equal(pc.pressKey('Escape'), true);
    assert.deepEqual(pushes.splice(0), [{ onLaunchOverlayDismiss: { reason: 'esc' } }]);
    end();
    assert.equal(pc.pressKey('Escape'), false, reason);
    assert.deepEqual(await look(20), [], reason);
  }
});
