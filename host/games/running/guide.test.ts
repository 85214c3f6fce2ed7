import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { hubWindowHandle } from './guide.ts';
import { createHomeFocusToggle, DEBOUNCE_MS, type HomeFocusDeps } from './home-button.ts';
import { pretendHub } from './testing.ts';

const target = (hwnd: string) => ({ hwnd, pid: 7 });

/** A toggle over a made-up desktop with the hub and one game. */
function toggle(changes: Partial<HomeFocusDeps> = {}) {
  const desktop = { front: 'game', time: 1_000_000 };
  const deps: HomeFocusDeps = {
    isEnabled: () => true,
    hubFocused: async () => desktop.front === 'hub',
    foreground: async () => target(desktop.front),
    async focusHub() {
      desktop.front = 'hub';
      return true;
    },
    async focusWindow({ hwnd }) {
      desktop.front = hwnd;
      return true;
    },
    previousExternal: () => null,
    now: () => desktop.time,
    ...changes,
  };
  const { press, ...rest } = createHomeFocusToggle(deps);
  return {
    desktop,
    ...rest,
    press: (laterMs = DEBOUNCE_MS) => {
      desktop.time += laterMs;
      return press();
    },
  };
}

test('the logo button goes to the hub and back', async () => {
  const { press, desktop, state, forget } = toggle();
  assert.equal(await press(), 'raised');
  assert.deepEqual(state(), { remembered: target('game'), lastAcceptedAt: desktop.time });
  assert.equal(await press(DEBOUNCE_MS - 1), 'debounced');
  assert.equal(await press(1), 'restored');
  assert.equal(desktop.front, 'game');
  assert.equal(await press(), 'raised');
  forget();
  assert.equal(await press(), 'no-memory');
});

test('reports of one press that arrive together act once', async () => {
  const { press } = toggle();
  assert.deepEqual(await Promise.all([press(), press(10), press(DEBOUNCE_MS)]), ['raised', 'busy', 'busy']);
});

test('a press that fails leaves the next one a way', async () => {
  const fails = () => Promise.reject(new Error('refused'));
  const refused = toggle({ focusHub: async () => false });
  assert.deepEqual([await refused.press(), await refused.press(0)], ['raise-failed', 'raise-failed']);
  assert.equal(await toggle({ foreground: fails }).press(), 'no-foreground');
  assert.equal(await toggle({ isEnabled: () => false }).press(), 'disabled');

  const closed = toggle({ focusWindow: fails, previousExternal: () => target('other') });
  assert.equal(await closed.press(), 'raised');
  assert.equal(await closed.press(), 'restore-failed');
  assert.equal(closed.state().remembered, null);
});

/** A hub with a game in front of it, and the button switched on. */
function playing(t: TestContext) {
  t.mock.timers.enable({ apis: ['setInterval'] });
  const hub = pretendHub(t);
  const game = hub.install('C:\\Orbit\\Orbit.exe');
  hub.pc.processes.start(game);
  hub.setHomeButtonEnabled({ enabled: true });
  return {
    ...hub,
    async press() {
      hub.time.now += 1000;
      hub.pc.gamepad.pressGuide();
      // The helper answers each question one turn later.
      for (let turn = 0; turn < 8; turn++) await settled();
    },
    async track() {
      t.mock.timers.tick(1000);
      await settled();
    },
  };
}

test('the button works through the controller helper, also where Windows refuses a plain request', async t => {
  const { press, track, hubInFront, showHub, setHomeButtonEnabled, windows } = playing(t);
  await press();
  assert.equal(hubInFront(), true);
  await press();
  assert.equal(hubInFront(), false);

  // The user comes to the hub by mouse: the last window seen in front is the way back.
  await track();
  showHub();
  await press();
  assert.equal(hubInFront(), false);

  const poller = windows.at(-1);
  assert.deepEqual([poller?.options.pageApi, poller?.options.focusable], ['guidePress', false]);
  setHomeButtonEnabled({ enabled: false });
  assert.equal(poller?.isDestroyed(), true);
  await press();
  assert.equal(hubInFront(), false);

  setHomeButtonEnabled({ enabled: true });
  showHub();
  await press();
  assert.equal(hubInFront(), true, 'switched off, it forgets where the user came from');
  windows[0]?.emit('closed');
  assert.equal(windows.at(-1)?.isDestroyed(), true, 'the hidden page never keeps the hub alive');
});

test('a window handle is read in both of its widths', () => {
  const cases: [bytes: number[], handle: number][] = [
    [[0x28, 0x01, 0x01, 0, 0, 0, 0, 0], 65_832],
    [[0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff], -1],
    [[0x28, 0x01, 0x01, 0], 65_832],
    [[1, 2], 0],
  ];
  for (const [bytes, handle] of cases) {
    assert.equal(hubWindowHandle({ nativeHandle: () => new Uint8Array(bytes) }), handle);
  }
});
