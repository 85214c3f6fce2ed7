import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { toast } from './toast.ts';

test('a new notice replaces the old one and gets its full time', () => {
  const classes = new Set<string>();
  const notice = {
    textContent: '',
    classList: { add: (name: string) => classes.add(name), remove: (name: string) => classes.delete(name) },
  };
  Object.assign(globalThis, { document: { getElementById: () => notice } });
  mock.timers.enable({ apis: ['setTimeout'] });

  toast('Saved.');
  mock.timers.tick(3000);
  toast('<b>Orbit</b> pinned.');
  mock.timers.tick(3399);
  assert.deepEqual([notice.textContent, classes.has('show')], ['<b>Orbit</b> pinned.', true]);
  mock.timers.tick(1);
  assert.equal(classes.has('show'), false);
});
