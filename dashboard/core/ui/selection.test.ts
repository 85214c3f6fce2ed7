import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';

test('Ctrl+A marks what a field holds but never the whole page, and takes no marked text away', async () => {
  const { page } = await openPage({ reducedMotion: true });
  const marked = async () => {
    await page.keyboard.down('Control');
    await page.keyboard.press('a');
    await page.keyboard.up('Control');
    return page.evaluate(() => String(getSelection()));
  };
  await page.click('#tab-library');
  assert.equal(await marked(), '');
  await page.click('#view-library h1', { count: 2, offset: { x: 9, y: 20 } });
  assert.equal((await marked()).trim(), 'All');
  await page.type('#lib-search', 'Quiet Orbit');
  assert.equal(await marked(), 'Quiet Orbit');
});
