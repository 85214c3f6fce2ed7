import assert from 'node:assert/strict';
import { test } from 'node:test';
import { familyPids, planFocusWindow, planShutdown, planTrayRelaunch, type WindowRow } from './planners.ts';

const row = (hwnd: string, changes: Partial<WindowRow> = {}): WindowRow => ({
  hwnd,
  pid: 10,
  visible: true,
  iconic: false,
  title: 12,
  area: 1920 * 1080,
  ...changes,
});

test('the window a user means comes first', () => {
  // From best to worst: each beats all after it, whatever the order of the list.
  const windows = [
    row('game'),
    row('long title', { title: 30, area: 800 * 600 }),
    row('minimised', { iconic: true, area: 160 * 28 }),
    row('in the tray', { visible: false, area: 800 * 600 }),
    row('empty', { title: 0, area: 0 }),
    row('hidden and empty', { visible: false, title: 0, area: 0 }),
  ];
  for (const [index, { hwnd }] of windows.entries()) {
    const rest = windows.slice(index);
    assert.equal(planFocusWindow(rest, [10]), hwnd);
    assert.equal(planFocusWindow(rest.toReversed(), [10]), hwnd);
  }
  assert.equal(planFocusWindow([row('first'), row('second')], [10]), 'first');
  assert.equal(planFocusWindow([row('foreign', { pid: 11 }), row('')], [10]), null);
  assert.equal(planFocusWindow([row('nobody', { pid: 0 })], [0]), null);
});

test('only an app without any window is started again', () => {
  assert.equal(planTrayRelaunch({ exe: 'C:\\a.exe', familyPids: [10], hwnd: null }), true);
  assert.equal(planTrayRelaunch({ exe: 'C:\\a.exe', familyPids: [10], hwnd: '77' }), false);
  assert.equal(planTrayRelaunch({ exe: 'C:\\a.exe', familyPids: [], hwnd: null }), false);
  assert.equal(planTrayRelaunch({ exe: '', familyPids: [10], hwnd: null }), false);
});

test('neither Windows nor the hub is ever ended', () => {
  assert.deepEqual(familyPids([{ pid: 10 }, { pid: 0 }, { pid: 10 }], 12), [10, 12]);
  const matchPids = [4, 1234, 99, 1234];
  assert.deepEqual(planShutdown({ root: 'd:\\a', matchPids, hubPid: 99 }), { gracefulOnly: false, kill: [1234] });
  assert.deepEqual(planShutdown({ root: '', matchPids, hubPid: 99 }), { gracefulOnly: true, kill: [] });
});
