import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';

const code = `import { paintCover } from './dashboard/core/ui/cover.ts';
const frame = document.body.appendChild(document.createElement('div'));
const standIn = () => Object.assign(document.createElement('span'), { className: 'tile-art' });
window.paint = (...addresses) => (paintCover(frame, {}, addresses, standIn), frame.firstChild.localName);`;

/**
 * The width serves as the picture's identity: `naturalWidth` tells which one is shown, and is 0
 * until it has loaded.
 */
const picture = (width: number) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="3"/>`)}`;

test('a cover that failed is asked for again at a later repaint, not at each', async () => {
  const { page } = await openPage({ code });
  assert.equal(await page.evaluate(`paint('/gone.png')`), 'img');
  await page.waitForSelector('.tile-art');
  // Same address and less than 30 seconds since the failure, so the frame is left alone.
  assert.equal(await page.evaluate(`paint('/gone.png')`), 'span');
  // Moves the page's clock 31 seconds on, just past the retry pause, without waiting.
  await page.evaluate('const then = Date.now(); Date.now = () => then + 31_000');
  assert.equal(await page.evaluate(`paint('/gone.png')`), 'img');
});

test('a cover gives way to the next only when that can be seen, or to its stand-in when it never can', async () => {
  const { page } = await openPage({ code });
  const widths = () => page.$$eval('div > *', covers => covers.map(cover => (cover as HTMLImageElement).naturalWidth));
  await page.evaluate(`paint('${picture(1)}')`);
  await page.waitForFunction('document.images[0].naturalWidth === 1');
  // Picture 1 stays while the others decode. When 2 is ready the frame already wants 3, so 2 is
  // dropped.
  const repaint = `paint('${picture(2)}'), paint('${picture(3)}'), document.images[0].naturalWidth`;
  assert.equal(await page.evaluate(repaint), 1);
  await page.waitForFunction('document.images[0].naturalWidth === 3');
  assert.deepEqual(await widths(), [3]);

  // The first address fails to decode off the page, so a fresh image goes into the frame and walks
  // on to the second address from there.
  await page.evaluate(`paint('/gone.png', '${picture(5)}')`);
  await page.waitForFunction('document.images[0].naturalWidth === 5');
  await page.evaluate(`paint('/gone.png')`);
  // Still `img`, because picture 5 stays until the last address has failed.
  assert.equal(await page.evaluate(`paint('/gone too.png')`), 'img');
  await page.waitForSelector('.tile-art');
});

test('a cover that is far from the window loads no picture, however often that changes', async () => {
  const { page } = await openPage({ code });
  const asked: string[] = [];
  page.on('request', request => asked.push(new URL(request.url()).pathname));
  await page.evaluate(`document.body.style.cssText = 'display: block; height: auto; padding-top: 20000px'`);
  // The first picture never loaded, so its width is 0 and the second replaces it directly, still
  // lazy. Decoding it ahead would have fetched it.
  for (const address of ['/first.png', '/second.png']) await page.evaluate(`paint('${address}')`);
  // Gives an unwanted request time to show up before the list is checked.
  await page.evaluate('new Promise(resolve => setTimeout(resolve, 300))');
  assert.deepEqual(asked, []);
  await page.evaluate('document.images[0].scrollIntoView()');
  await page.waitForSelector('.tile-art');
  assert.deepEqual(asked, ['/second.png']);
});
