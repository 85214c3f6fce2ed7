import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { pretendElement } from '../testing.ts';
import { endToast, toast, WHOLE_RUN_MS } from './toast.ts';

const notice = pretendElement();
Object.assign(globalThis, { document: { getElementById: () => notice } });

test('a new notice replaces the old one and gets its full time', () => {
  mock.timers.enable({ apis: ['setTimeout', 'Date'] });

  toast('Saved.');
  mock.timers.tick(3000);
  toast('<b>Orbit</b> pinned.');
  mock.timers.tick(3399);
  assert.deepEqual([notice.textContent, notice.classList.contains('show')], ['<b>Orbit</b> pinned.', true]);
  mock.timers.tick(1);
  assert.equal(notice.classList.contains('show'), false);
});

test('a lasting notice comes back after the others', () => {
  toast('Nothing will be kept.', 20_000);
  mock.timers.tick(1500);
  toast('Synced.');
  assert.deepEqual([notice.textContent, notice.classList.contains('lasting')], ['Synced.', false]);
  mock.timers.tick(3400);
  assert.deepEqual(
    [notice.textContent, notice.classList.contains('show'), notice.classList.contains('lasting')],
    ['Nothing will be kept.', true, true],
  );
  mock.timers.tick(15_100);
  assert.equal(notice.classList.contains('show'), false);

  toast('This run is lost.', WHOLE_RUN_MS);
  toast('Synced.');
  mock.timers.tick(3400 + 5 * 3_600_000);
  assert.deepEqual([notice.textContent, notice.classList.contains('show')], ['This run is lost.', true]);
  endToast('This run is lost.');
  assert.equal(notice.classList.contains('show'), false);
});

test('each of two lasting notices has its time', () => {
  toast('The drive is full.', WHOLE_RUN_MS);
  toast('Some data was damaged.', 20_000);
  assert.equal(notice.textContent, 'Some data was damaged.');
  mock.timers.tick(20_000);
  assert.equal(notice.textContent, 'The drive is full.');
});
