import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';

/** Notes what the page asks of its window. */
const window = () => {
  const asked: unknown[] = [];
  Object.assign(globalThis, { asked });
  return {
    isDesktop: true,
    isFullscreen: () => false,
    winDragStart: (x: number, y: number) => {
      asked.push([x, y]);
      return true;
    },
    winDragMove: () => asked.push('move'),
    winDragEnd: () => asked.push('end'),
  };
};

test('a press on the top bar that travels drags the window and presses nothing', async () => {
  const { page, close } = await openPage({ reducedMotion: true, desktop: window });
  const tab = await (await page.waitForSelector('#tab-library'))?.boundingBox();
  assert.ok(tab);
  const press = async (travel: number) => {
    await page.mouse.move(tab.x + 20, tab.y + 20);
    await page.mouse.down();
    await page.mouse.move(tab.x + 20 + travel, tab.y + 20);
    await page.mouse.up();
    return page.$eval('#tab-library', element => element.getAttribute('aria-selected'));
  };
  // Six pixels is the least travel that becomes a drag: `decide` gives up only below 6.
  assert.equal(await press(6), 'false');
  const asked = (await page.evaluate('asked')) as unknown[];
  assert.deepEqual([(asked[0] as number[]).length, asked[1], asked.at(-1)], [2, 'move', 'end']);

  await page.evaluate('asked.length = 0');
  // Five pixels falls short, so the click passes.
  assert.equal(await press(5), 'true');
  assert.deepEqual(await page.evaluate('asked'), []);
  await close();
});
