/*
 * Tests the saved window mode and the window controls together on a made-up platform, with real
 * files in its profile folder. The first two tests cover reading, saving and a save that fails.
 * The last drives the drag by moving the platform's shared `cursor` object and reading the
 * window's bounds back.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { createWindowControls } from './controls.ts';
import { createWindowMode } from './mode.ts';

test('the hub opens fullscreen unless the file clearly says otherwise', t => {
  const { platform } = makeUpPlatform(t);
  const mode = createWindowMode(platform);
  const file = join(platform.app.profileDir(), 'window-mode.json');
  // Nothing has been saved yet, so the read throws inside and fullscreen is the answer.
  assert.equal(mode.readFullscreenPref(), true);

  mode.writeFullscreenPref(false);
  assert.equal(createWindowMode(platform).readFullscreenPref(), false);

  // Empties the path it is given before failing. The earlier choice survives only if that path is
  // not the mode file itself, since an empty file would read as true.
  function write(path: string) {
    writeFileSync(path, '');
    throw new Error('the disk is full');
  }
  t.mock.method(console, 'warn', () => {});
  createWindowMode({ ...platform, blockingFiles: { ...platform.blockingFiles, write } }).writeFullscreenPref(false);
  assert.equal(mode.readFullscreenPref(), false, 'a write that fails leaves the earlier choice');

  // The first two fail to parse, null cannot be destructured, and the last two hold no boolean
  // under `fullscreen`.
  for (const broken of ['', '{', 'null', '{"fullscreen":"false"}', '[false]']) {
    writeFileSync(file, broken);
    assert.equal(mode.readFullscreenPref(), true, broken);
  }
});

test('a window mode that cannot be saved still applies now', t => {
  const { platform, root } = makeUpPlatform(t);
  const window = platform.windows.open({ title: '', width: 1, height: 1, fullscreen: true });
  writeFileSync(join(root, 'a file'), '');
  // A folder beneath a plain file cannot exist, so the save has to fail.
  platform.app.setProfileDir(join(root, 'a file', 'folder'));
  const controls = createWindowControls({ platform, getWindow: () => window }, createWindowMode(platform));
  assert.deepEqual(controls.setFullscreen(false), { ok: true, fullscreen: false });
  // The answer comes from the window; the unreadable file would have said true.
  assert.equal(controls.isFullscreen({}), false);
});

test('the window follows the pointer from where it was taken', t => {
  const { platform, cursor } = makeUpPlatform(t);
  mkdirSync(platform.app.profileDir());
  const window = platform.windows.open({ title: '', width: 800, height: 600 });
  const controls = createWindowControls({ platform, getWindow: () => window }, createWindowMode(platform));
  const moveTo = (x: number, y: number) => {
    Object.assign(cursor, { x, y });
    controls.winDragMove();
    const { width, height, ...place } = window.bounds();
    assert.ok(width <= 801 && height <= 601, 'it must not grow with each move');
    return place;
  };

  // No drag has begun, so the window stays where it opened.
  assert.deepEqual(moveTo(5, 5), { x: 100, y: 100 });
  Object.assign(cursor, { x: 210, y: 230 });
  // The missing y is taken from the cursor, so the hold is at 200, 230.
  assert.equal(controls.winDragStart({ x: 200, y: Number.NaN }), true);
  // 100 + 240 - 200 is 140, and 100 + 240 - 230 is 110.
  assert.deepEqual(moveTo(240, 240), { x: 140, y: 110 });
  controls.winDragEnd();
  assert.deepEqual(moveTo(0, 0), { x: 140, y: 110 });

  for (const held of [() => window.maximize(), () => window.setFullscreen(true)]) {
    // Ends the state of the round before, so each state is tried by itself.
    window.restore();
    held();
    assert.equal(controls.winDragStart({ x: 0, y: 0 }), false);
    assert.deepEqual(moveTo(50, 50), { x: 140, y: 110 });
  }
});
