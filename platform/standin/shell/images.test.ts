import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CDPSession } from 'puppeteer-core';
import { createImageDecoder } from './images.ts';

test('the page stays for a slow picture, however long ago another one was done', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const answers: (() => void)[] = [];
  let isClosed = false;
  const send = (method: string) => {
    isClosed ||= method === 'Page.close';
    return new Promise(resolve => answers.push(() => resolve({ result: { value: { pixels: '' } } })));
  };
  const decode = createImageDecoder(async () => ({ send }) as unknown as CDPSession);
  const isClosedAfterIdling = async (decoded: Promise<unknown>) => {
    await new Promise(setImmediate);
    answers.shift()?.();
    await decoded;
    t.mock.timers.tick(60_000);
    await new Promise(setImmediate);
    return isClosed;
  };
  const [quick, slow] = [decode(Uint8Array.of(1)), decode(Uint8Array.of(2))];
  assert.deepEqual([await isClosedAfterIdling(quick), await isClosedAfterIdling(slow)], [false, true]);
});
