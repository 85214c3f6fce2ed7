import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';

const code = `import { paintCover } from './dashboard/core/ui/cover.ts';
const frame = document.body.appendChild(document.createElement('div'));
const standIn = () => Object.assign(document.createElement('span'), { className: 'tile-art' });
window.paint = () => (paintCover(frame, {}, ['/gone.png'], standIn), frame.firstChild.localName);`;

test('a cover that failed is asked for again at a later repaint, not at each', async () => {
  const { page } = await openPage({ code });
  assert.equal(await page.evaluate('paint()'), 'img');
  await page.waitForSelector('.tile-art');
  assert.equal(await page.evaluate('paint()'), 'span');
  await page.evaluate('const then = Date.now(); Date.now = () => then + 31_000');
  assert.equal(await page.evaluate('paint()'), 'img');
});
