/*
 * Runs the list builder without a browser, with numbers as nodes and a queue in place of animation
 * frames. A test decides when a frame runs by taking it from the queue, and reads the order of
 * appended items from `built`. The queue is shared, so each test drains it before it ends.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { buildChunked } from './chunked.ts';

const frames: (() => void)[] = [];
Object.assign(globalThis, { requestAnimationFrame: (frame: () => void) => frames.push(frame) });

const container = () => {
  const built: number[] = [];
  return { built, element: { append: (...nodes: number[]) => built.push(...nodes) } as unknown as Element };
};
const items = Array.from({ length: 500 }, (_, index) => index);
const asNode = (item: number) => item as unknown as Node;

test('the head of a list stands at once, the rest follows in order', () => {
  const { built, element } = container();
  buildChunked(element, items, asNode);
  assert.equal(built.length, 48);
  while (frames.length) frames.shift()?.();
  assert.deepEqual(built, items);
});

test('a slow list grows by at least one item a frame, and a newer build ends it', () => {
  const { built, element } = container();
  const slow = (item: number) => {
    // Busy for 9 ms, longer than the 8 ms slice, so each frame has time for one item.
    for (const end = performance.now() + 9; performance.now() < end; );
    return asNode(item);
  };
  buildChunked(element, items, slow, 1);
  frames.shift()?.();
  assert.deepEqual(built, [0, 1]);

  // The same element is the owner, so the old run's waiting frame finds itself outdated and adds
  // nothing.
  buildChunked(element, [7], asNode);
  while (frames.length) frames.shift()?.();
  assert.deepEqual(built, [0, 1, 7]);
});
