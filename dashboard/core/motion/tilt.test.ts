/*
 * Moves the mouse over one tilting tile in an opened page and reads back the angles, the held
 * transform and the set of leaning frames. The tests share the page and its pointer, so each has
 * to end with the tile level and the pointer outside it.
 */
import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { type OpenedPage, openPage } from '../../../tests/page.ts';

const CODE = `
  import { attachTilt, clearAllTilts, tiltFrames } from './dashboard/core/motion/tilt.ts';
  document.body.innerHTML = '<div id="tile"></div>';
  const tile = document.getElementById('tile');
  tile.style.cssText = 'position:absolute;left:100px;top:100px;width:200px;height:300px;transform:perspective(900px) rotateX(var(--tilt-x, 0deg)) rotateY(var(--tilt-y, 0deg))';
  attachTilt(tile, tile, 9, { noTrans: true });
  Object.assign(window, { clearAllTilts, tiltFrames });
`;

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ code: CODE });
});

const pose = async () => {
  // A move only queues its pose for the next animation frame. This callback is asked for after
  // that one, so the pose has been written by the time it runs.
  await opened.page.evaluate(() => new Promise(requestAnimationFrame));
  return opened.page.$eval('#tile', tile => {
    const { style } = tile as HTMLElement;
    const read = (name: string) => style.getPropertyValue(name);
    return {
      turn: [read('--tilt-x'), read('--tilt-y')],
      isHeld: style.transform !== '' && !style.transform.includes('var('),
      leaning: (window as unknown as { tiltFrames: Set<Element> }).tiltFrames.size,
    };
  });
};

test('a tile leans toward the pointer and levels when it has gone', async () => {
  const { mouse } = opened.page;
  await mouse.move(250, 250);
  // The tile spans 100 to 300 across and 100 to 400 down: x is 150 / 200 - 0.5 = 0.25, y is 0, and
  // 0.25 * 2 * 9 gives 4.5 degrees.
  assert.deepEqual((await pose()).turn, ['0deg', '4.50deg']);

  await mouse.move(600, 600);
  assert.deepEqual(await pose(), { turn: ['0deg', '0deg'], isHeld: false, leaning: 0 });
});

test('a pressed tile keeps its pose', async () => {
  const { mouse } = opened.page;
  await mouse.move(250, 250);
  await pose();
  await mouse.down();
  await mouse.move(150, 150);
  assert.deepEqual((await pose()).turn, ['0deg', '4.50deg']);
  await mouse.up();
  await mouse.move(151, 250);
  assert.deepEqual((await pose()).turn, ['0deg', '-4.41deg']);
  await mouse.move(600, 600);
});

test('a tile that turns away under a resting pointer is held until the pointer has really left', async () => {
  const { mouse } = opened.page;
  await mouse.move(200, 390);
  await pose();
  // 3 px below the box is within the 6 px margin, so the tile freezes in its last painted
  // transform; 408 is 8 px below and lets go.
  await mouse.move(200, 403);
  assert.equal((await pose()).isHeld, true);
  await mouse.move(200, 408);
  assert.deepEqual(await pose(), { turn: ['0deg', '0deg'], isHeld: false, leaning: 0 });
});
