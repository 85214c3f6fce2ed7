/*
 * Pins the numeric rules of the controller layer with literal boxes, times and stick positions, so
 * that it needs no page, clock or gamepad. The functions are reached through the core module,
 * which tests its exports as well; only the target lock is imported directly. The repeat and
 * target-lock tests feed each returned state into the next call, so the order of their steps
 * matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import * as core from './core.ts';
import { nextLock } from './target-lock.ts';

const box = (left: number, top: number, width = 100, height = 100) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});

test('drift is no input, and the device used last has the page', () => {
  // The threshold itself still counts as drift: 0.15 is refused, 0.16 passes.
  assert.deepEqual(
    [{ lmag: 0.15 }, { lmag: 0.16 }, { rmag: 0.2 }, { anyBtn: true }, undefined].map(sample =>
      core.isRealPadInput(sample),
    ),
    [false, true, true, true, false],
  );
  // Touch leaves the mode as it was, and without support even the pad yields the mouse.
  for (const [current, kind, isSupported, next] of [
    ['mouse', 'pad', true, 'pad'],
    ['pad', 'wheel', true, 'mouse'],
    ['pad', 'touch', true, 'pad'],
    ['pad', 'pad', false, 'mouse'],
  ] as const) {
    assert.equal(core.nextInputMode(current, kind, isSupported), next);
  }
});

test('a held direction repeats in its rhythm, and never resumes after a release', () => {
  let state = { dir: 15, since: 1000, next: 0 };
  const stepsAt = (now: number, held = 15) => {
    const due = core.repeatDue(state, held, now);
    state = due.state;
    return due.steps;
  };
  // The first repeat is due at 1000 + 350. After the one at 1480 the next is due at 1610, so the
  // late frame at 2180 gets floor(570 / 130) + 1 = 5 steps, and 1610 + 5 * 130 gives 2260.
  assert.deepEqual(
    [1349, 1350, 1479, 1480, 2180].map(now => stepsAt(now)),
    [0, 1, 0, 1, 5],
  );
  assert.equal(state.next, 2260);
  // The release clears the stored direction, so holding 15 again at 9000 yields nothing.
  assert.deepEqual([stepsAt(2300, 0), stepsAt(9000)], [0, 0]);
});

test('a hop takes the nearest box in its direction, or none', () => {
  const current = { el: 'here', r: box(200, 200) };
  // The current box spans 200 to 300 both ways. A left edge at 290 gives a gap of -10, just
  // allowed; a top at 306 is the last within the band. Gaps of 20 and 20.4 count as equal, so the
  // offset of 10 beats 60. The last column is the winner's index.
  const cases: [string, [number, number], ReturnType<typeof box>[], number | undefined][] = [
    ['overlaps by the tolerance', [1, 0], [box(290, 200)], 0],
    ['overlaps by more', [1, 0], [box(289, 200)], undefined],
    ['beside the row', [1, 0], [box(320, 307)], undefined],
    ['just in the row', [1, 0], [box(320, 306)], 0],
    ['the smaller gap', [-1, 0], [box(0, 200), box(50, 260)], 1],
    ['equal gaps: the straighter', [0, 1], [box(260, 320), box(210, 320.4)], 1],
    ['equal in all: the earlier', [0, -1], [box(150, 50), box(250, 50)], 0],
    ['behind', [0, -1], [box(200, 320)], undefined],
  ];
  for (const [name, [dx, dy], boxes, winner] of cases) {
    assert.equal(
      core.directionalPick(
        current,
        boxes.map((r, el) => ({ el, r })),
        dx,
        dy,
      )?.el,
      winner,
      name,
    );
  }
});

test('a small control is aimed at as a larger one', () => {
  // The centre (110, 60) stays put while each side grows from 20 to 44.
  assert.deepEqual(core.effectiveRect(box(100, 50, 20, 20)), {
    left: 88,
    top: 38,
    right: 132,
    bottom: 82,
    width: 44,
    height: 44,
  });
  assert.equal(core.effectiveRect(box(0, 0, 200, 30)).width, 200);
  assert.deepEqual([core.distToRect(0, 0, box(3, 4)), core.acquisitionDistance(70, 60, box(100, 50, 20, 20))], [5, 18]);
});

test('the cursor travels alike at every frame rate, and is never pulled far', () => {
  assert.deepEqual(core.stickVector(0.1, 0), { x: 0, y: 0, defl: 0, mag: 0.1 });
  assert.deepEqual(core.stickVector(0.6, 0.8), { x: 0.6, y: 0.8, defl: 1, mag: 1 });
  // Two steps of 0.02 s must equal one of 0.04 s; the margin only absorbs rounding.
  const half = core.velocityStep(0, 0, 1500, 0, 14, 0.02);
  assert.ok(
    Math.abs(core.velocityStep(half.x, 0, 1500, 0, 14, 0.02).x - core.velocityStep(0, 0, 1500, 0, 14, 0.04).x) < 1e-9,
  );
  // The goal is 10 px away: a cap of 5 stops halfway, and one of 50 lands on it without
  // overshooting.
  assert.deepEqual(
    [5, 50, 0].map(cap => core.cappedPull(0, 0, 6, 8, cap)),
    [
      { x: 3, y: 4 },
      { x: 6, y: 8 },
      { x: 0, y: 0 },
    ],
  );

  const wanted = { x: 300, y: 40, w: 200, h: 60, rad: 13 };
  let morph = core.morphSeed(50, 50);
  assert.deepEqual(morph, { x: 36, y: 36, w: 28, h: 28, rad: 14 });
  // Exact equality means that the box must arrive, not just come ever closer.
  for (let frame = 0; frame < 30; frame++) morph = core.morphStepRect(morph, wanted);
  assert.deepEqual(morph, wanted);
});

test('a target gives way only to a control that is aimed at for a moment', () => {
  let lock = { target: null as string | null, challenger: null as string | null, challengerSince: 0 };
  // At 110 c replaces b and starts its own wait, so 154 is 1 ms short and 155 takes it. With
  // nothing aimed at, the target survives at 60 because it holds, and is dropped at 170.
  for (const [now, aimedAt, holds, target] of [
    [0, 'a', false, null],
    [45, 'a', false, 'a'],
    [60, null, true, 'a'],
    [80, 'b', false, 'a'],
    [110, 'c', false, 'a'],
    [154, 'c', false, 'a'],
    [155, 'c', false, 'c'],
    [170, null, false, null],
  ] as const) {
    lock = nextLock(lock, { aimedAt, holds, now, dwellMs: 45 });
    assert.equal(lock.target, target, `at ${now}`);
  }
});

test('the bumpers belong to the topmost window with tabs, and a scroll holds off the way back', () => {
  const layer = (id: string, z: number, tabCount = 2, open = true) => ({ id, z, tabCount, open });
  assert.equal(
    core.bumperOwner([layer('a', 5), layer('b', 5), layer('one', 9, 1), layer('shut', 9, 2, false), null]),
    'a',
  );
  assert.equal(core.bumperOwner([layer('a', 5), layer('b', 6)]), 'b');
  // A user scroll 499 ms ago and a movement 199 ms ago still block; 200 ms no longer does, and a
  // hop overrides both.
  assert.deepEqual(
    [
      {},
      { lastUserScrollAt: 501 },
      { lastScrollMoveAt: 801 },
      { lastScrollMoveAt: 800 },
      { viaHop: true, lastUserScrollAt: 990 },
    ].map(stamps => core.ensureVisibleAllowed({ now: 1000, ...stamps })),
    [true, false, false, true, true],
  );
});

test('a pulse is felt on its side, and only in the pad that is in use', () => {
  assert.deepEqual(
    [299, 300, 601].map(x => Object.values(core.rumblePan(x, 900))),
    [
      [0.3, 0.04],
      [0.19, 0.19],
      [0.04, 0.3],
    ],
  );
  assert.equal(core.rumbleEffect({ mode: 'mouse', newTarget: true, centerX: 0, viewW: 900 }), null);
  const own = { index: 2, hasActuator: true };
  // Without an active pad, one with an actuator is found and its own index 2 returned, not its
  // place in the list. Once a pad is active, another's actuator is not used instead.
  for (const [pads, platform, route] of [
    [[], 'Win32', { route: null, reason: 'no-pads' }],
    [[{ id: 'Wheel' }], 'Win32', { route: null, reason: 'no-actuator' }],
    [[{ id: 'Xbox' }, own], 'Win32', { route: 'renderer', index: 2 }],
    [[{ id: 'Xbox', active: true }, own], 'Win32', { route: 'xinput' }],
    [[{ id: 'Xbox', active: true }], 'Linux', { route: null, reason: 'xinput-pad-no-actuator' }],
    [[{ id: 'Xbox Wireless Controller', active: true }], 'Win32', { route: null, reason: 'dualsense-no-actuator' }],
    [[{ id: 'Wheel', active: true }, own], 'Win32', { route: null, reason: 'active-pad-no-actuator' }],
  ] as const) {
    assert.deepEqual(core.rumbleRoute(pads, platform), route);
  }
});
