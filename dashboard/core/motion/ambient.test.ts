/*
 * Checks the pace, the choice of animations and the standstill of the background clock in an
 * opened page. The page code turns requestAnimationFrame into a queue and setTimeout into a direct
 * call, so the gate's loop goes on only when `frame` hands the queued callbacks a new time. The
 * tests share one gate and must keep their order: the first counts its steps from zero.
 */
import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { type OpenedPage, openPage } from '../../../tests/page.ts';

// The gate is driven with frames of our own, so that no test waits for a clock.
const CODE = `
  import { createAmbientGate } from './dashboard/core/motion/ambient.ts';

  document.head.append(Object.assign(document.createElement('style'), { textContent:
    '@keyframes brandShine { to { opacity: 0 } } @keyframes heroDrift { to { opacity: 0 } } @keyframes other { to { opacity: 0 } }' +
    'i { animation: 100s linear infinite } #small { animation-name: brandShine } #large { animation-name: heroDrift } #not { animation-name: other }' }));
  document.body.innerHTML = '<i id="small"></i><i id="large"></i><i id="not"></i>';

  const frames = [];
  window.requestAnimationFrame = callback => frames.push(callback);
  window.setTimeout = callback => callback();
  const gate = createAmbientGate();
  gate.start();
  gate.start();
  let now = 1000;
  window.gate = gate;
  window.frame = ms => { now += ms; for (const callback of frames.splice(0)) callback(now); return gate.steps(); };
`;

interface Driven {
  gate: {
    advance(ms: number): number;
    setFrozen(on: boolean): boolean;
    heldNames(): string[];
    steps(): number;
    stepsPerSec(): number;
    registered(): number;
  };
  frame(ms: number): number;
}

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ code: CODE });
  // The gate's first frame only sets its starting time. Without it the 5000 ms of the first test
  // would count as nothing.
  await opened.page.evaluate(() => (window as unknown as Driven).frame(0));
});

/**
 * The job travels as source text, so it can use its parameter and the page's globals, but nothing
 * from this file.
 */
const run = <Answer>(job: (driven: Driven) => Answer) =>
  opened.page.evaluate(`(${job})(window)`) as Promise<Awaited<Answer>>;

test('the background moves on 30 times a second, and by a beat after a stall', async () => {
  // One frame counts for 250 ms at most: 250 / 33.3 is 7.5, so 7 steps, and half a step stays
  // owed.
  assert.equal(await run(({ frame }) => frame(5000)), 7);
  // 240 frames of a 240 Hz display are one second
  const steps = await run(({ gate, frame }) => {
    const before = gate.steps();
    for (let count = 0; count < 240; count++) frame(1000 / 240);
    return gate.steps() - before;
  });
  assert.ok(Math.abs(steps - 30) <= 1, `${steps} steps`);
  assert.equal(await run(({ gate, frame }) => frame(-50) - gate.steps()), 0);
});

test('only the small animations are held on a strong machine, and let go with their element', async () => {
  assert.deepEqual(await run(({ gate }) => gate.heldNames()), ['brandShine']);
  const moved = await run(({ gate }) => {
    const [shine] = document.getElementById('small')?.getAnimations() ?? [];
    const from = Number(shine?.currentTime);
    gate.advance(100);
    return Number(shine?.currentTime) - from;
  });
  assert.equal(Math.round(moved), 100);
  const left = await run(({ gate }) => {
    document.getElementById('small')?.remove();
    // 40 ms make one step, and it is the step that drops an animation whose element has left the
    // page.
    gate.advance(40);
    return gate.registered();
  });
  assert.equal(left, 0);
});

test('nothing moves while the background is frozen, switched off, paused or settled', async () => {
  const still = await run(({ gate, frame }) => {
    const stepsWhile = (set: (on: boolean) => void) => {
      set(true);
      const before = gate.steps();
      // These 2500 ms outlast two rate windows of a second, so the rate read next comes from a
      // window wholly within the standstill.
      for (let count = 0; count < 50; count++) frame(50);
      const rate = gate.stepsPerSec();
      set(false);
      return [gate.steps() - before, rate];
    };
    const { documentElement: root, body } = document;
    return [
      stepsWhile(on => gate.setFrozen(on)),
      stepsWhile(on => body.classList.toggle('bg-still', on)),
      stepsWhile(on => root.classList.toggle('anim-paused', on)),
      stepsWhile(on => root.classList.toggle('idle-settled', on)),
    ];
  });
  assert.deepEqual(still, Array(4).fill([0, 0]));
  // 100 ms give 3 steps and the time spent still gives none, since a still frame also moves the
  // gate's clock on and clears what is owed.
  assert.equal(await run(({ gate, frame }) => -gate.steps() + frame(100)), 3);
});
